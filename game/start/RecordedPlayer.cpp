#include "game/start/RecordedPlayer.h"

#include "engine/random/Random.h"

namespace Game
{

namespace
{

constexpr Frame Patience{10};
constexpr Frame PatienceForRecording{70}; // The first shot is worth waiting for.
constexpr float RecordedPlaceRadius = 1;

// A ball loses this share of its speed in a second, and has to come into the goal with some.
constexpr float Drag = 1.5F;
constexpr float ArrivalSpeed = 8;
constexpr float WidestMiss = 35; // degrees

} // namespace

void RecordedPlayer::Update()
{
    const Ball* ball = m_simulation.LocalBall();
    const Frame frame = m_simulation.Session()->CurrentFrameNumber();
    const Frame firstNew = std::exchange(m_lastFrame, frame) + Frame(1);
    if (m_simulation.State().m_phase != GamePhase::Toy || !ball || !ball->IsVisible())
    {
        m_restsSince = frame;
        return;
    }

    for (Frame i = firstNew; i <= frame; ++i)
        if (const auto velocity = FindRecordedShot(*ball, i))
            m_simulation.QueueAction({.m_type = PlayerInput::InputType::Hit, .m_velocity = *velocity});

    if (ball->HasPendingHit() || !ball->IsBallAtRest())
        m_restsSince = frame;
    else if (frame - m_restsSince > (ball->m_totalStrokes == 0 ? PatienceForRecording : Patience))
    {
        m_restsSince = frame;
        m_simulation.QueueAction({.m_type = PlayerInput::InputType::Hit, .m_velocity = AimAtGoal(*ball)});
    }
}

// A recorded shot is worth nothing from anywhere else.
std::optional<Engine::Vector3> RecordedPlayer::FindRecordedShot(const Ball& ball, Frame frame) const
{
    const PlayerInput input = m_recordings.GetBotInputAtFrame(m_simulation.GetMatch(), ball.BallIndex(), frame);
    if (input.m_type != PlayerInput::InputType::Hit ||
        Engine::Distance(input.m_position, ball.Body().m_position) > RecordedPlaceRadius)
        return std::nullopt;
    return input.m_velocity;
}

// More or less: what stands in the way is got round by chance.
Engine::Vector3 RecordedPlayer::AimAtGoal(const Ball& ball)
{
    Engine::Vector3 way = ball.GetMatch().CurrentLevel().m_goal - ball.Body().m_position;
    way.y = 0;
    const float strength = std::min(Drag * Engine::Length(way) + ArrivalSpeed, Ball::MaxShotStrength);
    const float miss = Engine::Random::Current().Range(-WidestMiss, WidestMiss);
    return Engine::AngleAxis(miss, Engine::Vector3::Up) * (strength * Engine::Normalised(way));
}

} // namespace Game
