#include "game/stage/camera/CameraHandler.h"

#include "engine/objects/Find.h"
#include "game/profile/RIROSave.h"
#include "game/stage/BallsView.h"
#include "game/stage/camera/CameraDolly.h"
#include "game/world/LevelGroup.h"

namespace Game
{

CameraHandler::CameraHandler(RIROSimulation& simulation, const BallsView& balls, CameraDolly& dolly)
    : m_simulation(simulation),
      m_balls(balls),
      m_dolly(dolly)
{
}

void CameraHandler::ShowLevel(const Level& level, const Engine::Transform& goal)
{
    OnLevelChanged(true);
    const Match& match = m_simulation.GetMatch();
    const PlayerState* player = match.State().m_players.TryGetPlayerState(match.LocalPlayerId());
    m_dolly.ShowLevel(level, goal, level.m_startPositions.at(match.StartOf(player ? player->m_slotIndex : 0)));
}

// Players have the countdown to read the course.
bool CameraHandler::IsIntroducing() const
{
    constexpr double Countdown = 3;
    const Match& match = m_simulation.GetMatch();
    return m_gamePhase == GamePhase::Loading &&
           match.CurrentSubFrame() + match.SecondsToSubFrames(Countdown) < match.State().m_nextPhaseAtFrame;
}

void CameraHandler::OnSynchronised()
{
    OnLevelChanged(true);
    GamePhaseChanged();
}

void CameraHandler::OnLevelChanged(bool /*courseChanged*/)
{
    m_state = State::Unknown;
    m_targetBall = nullptr;
    m_zone = nullptr;
}

void CameraHandler::Tick()
{
    TrackShots();
    LookAhead();
    if (m_simulation.State().m_phase != m_gamePhase)
        return GamePhaseChanged();
    if (m_state == State::Unknown)
        return FindState();
    if (m_state == State::Goal)
        return;
    if (!m_targetBall || (m_state == State::FollowingLocalPlayer && m_targetBall != m_simulation.LocalBall()))
        return SetState(State::Unknown);
    if (m_targetBall->HasSunkBall())
    {
        SetState(State::Goal);
        m_dolly.Celebrate();
    }
}

void CameraHandler::GamePhaseChanged()
{
    m_gamePhase = m_simulation.State().m_phase;
    const bool hasPlayer = m_simulation.LocalBall();
    switch (m_gamePhase)
    {
    case GamePhase::Loading:
        return SetState(State::Unknown);
    case GamePhase::Toy:
        if (!hasPlayer)
            return SetState(State::Unknown);
        return SetState(IsLocalPlayerPlaying() ? State::FollowingLocalPlayer : State::FollowingPlayer);
    case GamePhase::Results:
        return SetState(hasPlayer && IsLocalPlayerPlaying() ? State::FollowingLocalPlayer : State::Goal);
    default:
        return;
    }
}

void CameraHandler::FindState()
{
    if (m_gamePhase == GamePhase::Results)
        SetState(State::Goal);
    else if (IsIntroducing())
        return;
    else if (m_simulation.LocalBall())
        SetState(IsLocalPlayerPlaying() ? State::FollowingLocalPlayer : State::FollowingPlayer);
}

void CameraHandler::SetState(State state)
{
    m_state = state;
    if (state == State::FollowingLocalPlayer)
    {
        if (const Ball* ball = m_simulation.LocalBall())
            ChaseBall(*ball);
    }
    else if (state == State::FollowingPlayer)
    {
        const std::vector<const Ball*> balls = ActiveBalls();
        balls.empty() ? SetState(State::Goal) : ChaseBall(*balls.front());
    }
    else if (state == State::Goal)
        ChaseGoal();
}

void CameraHandler::ChaseBall(const Ball& ball)
{
    m_targetBall = &ball;
    m_dolly.SetChaseTarget(m_balls.TransformOf(ball.BallIndex()), false);
}

void CameraHandler::ChaseGoal()
{
    const auto* group = Engine::FindObject<LevelGroup>();
    if (!group || !group->ActiveLevel())
        return;
    m_dolly.SetChaseTarget(group->ActiveLevel()->Goal()->GetTransform(), false);
    m_dolly.SetHeightState(CameraDolly::HeightState::Introduction);
    m_dolly.SetOffsetState(CameraDolly::OffsetState::Spectating);
}

void CameraHandler::SpectateNext()
{
    if (!m_simulation.LocalBall() && m_state != State::FollowingPlayer && m_state != State::Goal)
        m_state = State::FollowingPlayer;
    if (m_state == State::Goal)
    {
        SetState(State::FollowingPlayer);
        if (m_state == State::FollowingPlayer)
            RIROSave::HasWatchedOthers.Set(true);
        return;
    }
    if (m_state != State::FollowingPlayer)
        return;
    const std::vector<const Ball*> balls = ActiveBalls();
    const auto current = std::ranges::find(balls, m_targetBall);
    const std::size_t next = current == balls.end() ? 1 : std::size_t(current - balls.begin()) + 1;
    next < balls.size() ? ChaseBall(*balls[next]) : SetState(State::Goal);
}

// From the player's shot on the camera turns by itself, until they turn it.
void CameraHandler::TrackShots()
{
    const Ball* ball = m_simulation.LocalBall();
    const bool isMoving = ball && ball->m_isMoving;
    if (std::exchange(m_localBallIsMoving, isMoving) || !isMoving)
        return;
    m_dolly.SetOrbitState(CameraDolly::OrbitState::Tracker);
    m_dolly.SetIsFocusingEntity(true);
}

// Leaving a zone changes nothing: the next one does.
void CameraHandler::LookAhead()
{
    const Ball* ball = m_simulation.LocalBall();
    const Level::CameraZone* zone = ball && ball->IsVisible()
                                        ? m_simulation.GetMatch().CurrentLevel().FindCameraZone(ball->Body().m_position)
                                        : nullptr;
    if (zone && std::exchange(m_zone, zone) != zone)
        m_dolly.SetFocusOverride(*zone);
}

bool CameraHandler::IsLocalPlayerPlaying() const
{
    const PlayerId player = m_simulation.GetMatch().LocalPlayerId();
    return m_simulation.State().m_players.IsPlayerCurrentlyPlaying(player);
}

std::vector<const Ball*> CameraHandler::ActiveBalls() const
{
    std::vector<const Ball*> balls;
    for (const Ball& ball : m_simulation.GetMatch().Balls())
        if (ball.IsInPlay() && m_simulation.State().m_players.IsPlayerCurrentlyPlaying(ball.m_orvaneId))
            balls.push_back(&ball);
    return balls;
}

} // namespace Game
