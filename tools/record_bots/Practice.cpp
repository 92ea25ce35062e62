#include "tools/record_bots/Practice.h"

namespace Tools
{

using Game::Frame;
using Game::PlayerInput;
using Game::SubFrame;
using InputType = PlayerInput::InputType;

namespace
{
constexpr int Slots = Game::Level::StartCount;
constexpr Rollback::Substeps SubstepsOfFrame = 6;
} // namespace

Practice::Practice(
    const Game::MatchContent& content, const Game::IGameModeRules& rules, const Game::Level& level, int slot)
    : m_slot(std::size_t(slot)),
      m_match(content, rules, Slots, SubstepsOfFrame)
{
    Game::GameState& state = m_match.State();
    state.m_currentLevelName = level.m_id;
    state.m_currentNode = level.m_node;
    m_match.ChangeLevel();

    Game::PlayerState& bot = state.m_players.Bots()[m_slot];
    bot.SetBotPlayer(Game::PlayerId(slot), {}, 1, 0, 0);
    bot.m_currentState = Game::PlayState::Playing;
    Game::Ball& ball = m_match.Balls()[m_slot];
    ball.m_orvaneId = Game::PlayerId(slot);
    ball.m_isBot = true;
    ball.m_lastHitPosition = level.m_startPositions[m_slot];
    ball.PlaceAt(ball.m_lastHitPosition);
    m_match.BeginSubFrame(SubFrame(0));
    m_controller.EnterPhase(Game::GamePhase::Toy, SubFrame(0));
}

bool Practice::CanShoot() const
{
    const Game::Ball& ball = GetBall();
    return ball.IsVisible() && !ball.HasPendingHit() && ball.IsBallAtRest();
}

PlayerInput Practice::PlayFrame(const std::optional<Engine::Vector3>& shot)
{
    const PlayerInput input = Act(shot);
    ++m_frame;
    m_match.Balls()[m_slot].ApplyPlayerInput(input);
    const SubFrame end = m_match.Time().ToSubFrames(m_frame + Frame(1));
    for (SubFrame subFrame = m_match.Time().ToSubFrames(m_frame); subFrame < end; ++subFrame)
    {
        m_match.BeginSubFrame(subFrame);
        m_controller.AdvanceFrame(subFrame);
        m_match.Step();
    }
    return input;
}

PlayerInput Practice::Act(const std::optional<Engine::Vector3>& shot)
{
    Game::Ball& ball = m_match.Balls()[m_slot];
    if (shot)
    {
        PlayerInput hit = PlayerInput::Of(InputType::Hit, m_match.CurrentSubFrame(), ball.Body());
        hit.m_velocity = *shot;
        return hit;
    }
    if (ball.m_entry != InputType::Idle)
        return PlayerInput::Of(ball.m_entry, ball.m_entrySubFrame, ball.Body());
    if (std::exchange(ball.m_shouldSendPhysicsCorrection, false))
        return PlayerInput::Of(InputType::Correction, SubFrame::None, ball.Body());
    return {};
}

bool Practice::IsFree(const Engine::Vector3& way) const
{
    const float length = Engine::Length(way) + Engine::PhysicsWorld::BallRadius;
    return !m_match.CurrentLevel().m_collision->RayCast(GetBall().Body().m_position, way, length);
}

void Practice::StepAside(const Engine::Vector3& way)
{
    if (IsFree(way))
        m_match.Balls()[m_slot].PlaceAt(GetBall().Body().m_position + way);
}

void Practice::PlayShot(const Engine::Vector3& shot)
{
    PlayFrame(shot);
    while (IsBusy())
        PlayFrame();
}

Practice::Moment Practice::Save() const
{
    constexpr std::size_t Size = 4096;
    Game::ByteWriter writer(Size, 2 * Size);
    m_match.Save(writer);
    return {m_frame, {writer.Written().begin(), writer.Written().end()}};
}

void Practice::GoBack(const Moment& moment)
{
    Game::ByteReader reader(moment.m_match);
    m_match.Load(reader);
    m_frame = moment.m_frame;
    m_match.BeginSubFrame(m_match.Time().ToSubFrames(m_frame + Frame(1)) - SubFrame(1));
}

} // namespace Tools
