#include "game/match/Match.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using Engine::BallBody;
using Engine::Vector3;
using LogID::SIMULATION;
using InputType = PlayerInput::InputType;

namespace
{

AudioType HitSoundOf(const Ball& ball)
{
    switch (ball.m_currentBoost)
    {
    case BoostType::Speed:
        return AudioType::PuttBoostBall;
    case BoostType::Wings:
        return AudioType::PuttHoverBall;
    case BoostType::Bounce:
        return AudioType::PuttBounceBall;
    case BoostType::None:
    case BoostType::MAX:
        break;
    }
    const float strength = Engine::Length(ball.m_ballHitVelocity) / Ball::MaxShotStrength;
    return strength >= 0.7F ? AudioType::PuttHard : strength >= 0.4F ? AudioType::PuttMedium : AudioType::PuttSoft;
}

} // namespace

BallBody& Ball::Body() const
{
    return m_match->World().Ball(m_playerIndex);
}

void Ball::Hide()
{
    if (IsVisible())
        m_match->World().Hide(m_playerIndex);
}

bool Ball::IsBallAtRest() const
{
    return Engine::Length(Body().m_velocity) < MinimumStoppingVelocity;
}

void Ball::InitializeHumanPlayer(PlayerId userId)
{
    Log::Info(SIMULATION, "Initializing human {0}", userId);
    m_orvaneId = userId;
    m_isBot = false;
}

void Ball::InitializeBot(PlayerId orvaneId)
{
    Log::Info(SIMULATION, "Initializing bot {0}", orvaneId);
    m_orvaneId = orvaneId;
    m_isBot = true;
}

void Ball::ClearPlayer()
{
    Log::Info(SIMULATION, "Clearing player");
    m_orvaneId = NoPlayer;
}

void Ball::ResetSimulation()
{
    Hide();
    const BallState old = *this;
    static_cast<BallState&>(*this) = {};
    m_orvaneId = old.m_orvaneId;
    m_isBot = old.m_isBot;
    m_lastHitPosition = old.m_lastHitPosition;
    m_frameLastHit = old.m_frameLastHit;
    m_isMoving = old.m_isMoving;
    Body().m_damping = m_match->Content().m_terrain.m_baseDrag;
}

void Ball::PlaceAt(const Vector3& position)
{
    BallBody& body = Body();
    const float damping = body.m_damping;
    body = {};
    body.m_position = position;
    body.m_damping = damping;
    body.m_isVisible = true;
}

void Ball::ApplyPlayerInput(const PlayerInput& input)
{
    BallBody& body = Body();
    switch (input.m_type)
    {
    case InputType::Hit:
        m_entry = InputType::Idle;
        m_frameToHitBall = input.m_subFrame;
        m_ballHitVelocity = input.m_velocity;
        body.m_damping = input.m_drag;
        PlaceAt(input.m_position);
        body.m_rotation = input.m_rotation;
        break;
    case InputType::Correction:
        body.m_position = input.m_position;
        body.m_rotation = input.m_rotation;
        body.m_velocity = input.m_velocity;
        body.m_angularVelocity = input.m_angularVelocity;
        body.m_damping = input.m_drag;
        break;
    case InputType::Goal:
        if (HasSunkBall())
            break;
        Hide();
        m_entry = InputType::Idle;
        m_frameBallSink = input.m_subFrame;
        body.m_position = input.m_position;
        SetBoost(BoostType::None);
        break;
    case InputType::Drowned:
        Hide();
        m_entry = InputType::Idle;
        m_frameBallDrown = input.m_subFrame;
        body.m_position = input.m_position;
        body.m_velocity = Vector3::Zero;
        SetBoost(BoostType::None);
        break;
    case InputType::BoostChanged:
        ChangeBoost(input.m_boostType);
        break;
    case InputType::Idle:
    case InputType::Ready:
    case InputType::BoostsGiven:
        break;
    }
}

void Ball::Hit(SubFrame subFrame, double secondsSinceRoundStart)
{
    ++m_totalStrokes;
    m_bumperBounces = {};
    m_frameToHitBall = SubFrame::None;
    m_frameLastHit = subFrame;
    m_lastHitPosition = Body().m_position;
    Body().m_velocity = m_ballHitVelocity;
    Roll();
    if (m_timeForFirstHit < 0)
        m_timeForFirstHit = secondsSinceRoundStart;
    m_match->QueueEvent(
        PlayVFXEvent{m_lastHitPosition, m_ballHitVelocity, VFXType::HitFX, BallAsRaiser(m_playerIndex)});
    m_isMoving = true;
    if (m_match->IsLocal(*this))
        m_match->QueueEvent(PlayAudioEvent{HitSoundOf(*this), BallAsRaiser(m_playerIndex)});
    CurrentBoostEffect().PlayerHitBall(*this);
}

void Ball::SoundAt(int collider, AudioType sound) const
{
    m_match->QueueEvent(PlayAudioEvent{sound, collider, Body().m_position});
}

void Ball::PlayGoalCheeringSound() const
{
    constexpr std::array Cheers{AudioType::GoalCheering1st, AudioType::GoalCheering2nd, AudioType::GoalCheering3rd};
    const auto sunk = std::size_t(std::ranges::count_if(m_match->Balls(), &Ball::HasSunkBall));
    if (sunk > 0 && sunk <= Cheers.size())
        m_match->QueueEvent(PlayAudioEvent{Cheers[sunk - 1], BallAsRaiser(m_playerIndex)});
}

void Ball::SetVelocity(float x, float z)
{
    Vector3& velocity = Body().m_velocity;
    velocity = {x, velocity.y, z};
    const float speed = Engine::Length(velocity);
    if (speed > MaxSpeed)
        velocity *= MaxSpeed / speed;
    Roll();
}

void Ball::Roll()
{
    Body().m_angularVelocity = Engine::Cross(Vector3::Up, Body().m_velocity) / Engine::PhysicsWorld::BallRadius;
}

void Ball::MultiplyVelocity(float multiplier)
{
    const Vector3& velocity = Body().m_velocity;
    SetVelocity(velocity.x * multiplier, velocity.z * multiplier);
}

void Ball::AddExternalVelocityScalar(float value)
{
    const Vector3& velocity = Body().m_velocity;
    const float speed = Engine::Length(velocity);
    MultiplyVelocity(speed > 1e-5F ? (speed + value) / speed : 0);
}

void Ball::SetBoost(BoostType type)
{
    if (m_currentBoost != type)
        ChangeBoost(type);
}

// The old one ends first, and may let the ball drown: what else it lay on, it leaves without Wings.
void Ball::ChangeBoost(BoostType type)
{
    const ABoostEffect& former = CurrentBoostEffect();
    m_currentBoost = type;
    former.Deactivate(*this);
    CurrentBoostEffect().Activate(*this);
}

void Ball::TriggerAllListeners(bool activate)
{
    // A zone may take the ball out of all of them.
    const Engine::PhysicsWorld& world = m_match->World();
    for (std::size_t i = 0; i < world.Touched(m_playerIndex).size(); ++i)
    {
        const int collider = world.Touched(m_playerIndex)[i];
        if (activate)
            ActivateZone(collider);
        else
            DeactivateZone(collider);
    }
}

void Ball::OnContact(int collider)
{
    ++m_totalBounces;
    CurrentBoostEffect().OnHitSurface(*this);
    m_shouldSendPhysicsCorrection = true;
    const LevelObject object = m_match->ObjectAt(collider);
    if (object == LevelObject::Wall)
    {
        Roll();
        SoundAt(collider, AudioType::HitWall);
    }
    if (object == LevelObject::Bumper)
        HitBumper(collider);

    // One that came too fast may have been stopped on the hole.
    const std::span<const int> touched = m_match->World().Touched(m_playerIndex);
    const auto goal = std::ranges::find(touched, LevelObject::Goal, [this](int c) { return m_match->ObjectAt(c); });
    if (goal != touched.end() && IsSlowEnoughToSink())
        Sink(*goal);
}

// Kicks the ball back, but not for ever.
void Ball::HitBumper(int bumper)
{
    const ObstaclesSettings& settings = m_match->Content().m_obstacles;
    std::uint8_t& bounces = m_bumperBounces.at(std::size_t(bumper));
    SoundAt(bumper, AudioType::Bumper);
    if (bounces >= settings.m_bumperMaxBounces)
        return;
    ++bounces;
    MultiplyVelocity(settings.m_bumperBounceMultiplier);
    AddExternalVelocityScalar(settings.m_bumperBounceAddition);
}

void Ball::OnTriggerEntered(int collider)
{
    if (m_match->ObjectAt(collider) == LevelObject::Goal)
        EnterGoal(collider);
    else if (m_currentBoost != BoostType::Wings)
        ActivateZone(collider);
}

void Ball::OnTriggerLeft(int collider)
{
    if (m_currentBoost != BoostType::Wings)
        DeactivateZone(collider);
}

void Ball::EnterGoal(int collider)
{
    if (IsSlowEnoughToSink())
        return Sink(collider);
    const BallBody& body = Body();
    const Vector3 way = m_match->CurrentLevel().m_goal - body.m_position;
    const Vector3 push =
        m_match->Content().m_ball.m_goalRimSpeedMultiplier * Engine::Normalised(Vector3{way.x, 0, way.z});
    SetVelocity(body.m_velocity.x + push.x, body.m_velocity.z + push.z);
    m_shouldSendPhysicsCorrection = true;
}

bool Ball::IsSlowEnoughToSink() const
{
    const BallSettings& settings = m_match->Content().m_ball;
    const float limit = m_isBot ? settings.m_goalBotMaxVelocityToSink : settings.m_goalMaxVelocityToSink;
    return Engine::Length(Body().m_velocity) <= limit;
}

void Ball::Sink(int goal)
{
    if (!m_match->IsLevelOver(m_match->CurrentSubFrame())) // Nobody celebrates what doesn't count.
    {
        m_match->QueueEvent(PlayGoalVFXEvent{m_match->CurrentLevel().m_goal, m_orvaneId, goal});
        SoundAt(goal, AudioType::Goal);
    }
    Fall(InputType::Goal);
}

void Ball::ActivateZone(int collider)
{
    const TerrainObstaclesSettings& terrain = m_match->Content().m_terrain;
    switch (m_match->ObjectAt(collider))
    {
    case LevelObject::Dirt:
        return SetDrag(terrain.m_dirtDrag);
    case LevelObject::Ice:
        return SetDrag(terrain.m_iceDrag);
    case LevelObject::Water:
    {
        constexpr float SurfaceHeight = -0.14F;
        const Vector3& position = Body().m_position;
        m_match->QueueEvent(
            PlayVFXEvent{{position.x, SurfaceHeight, position.z}, Vector3::Forward, VFXType::WaterSplash, collider});
        SoundAt(collider, AudioType::WaterSplash);
        return Fall(InputType::Drowned);
    }
    default:
        return;
    }
}

void Ball::DeactivateZone(int collider)
{
    const LevelObject object = m_match->ObjectAt(collider);
    if (object == LevelObject::Dirt || object == LevelObject::Ice)
        SetDrag(m_match->Content().m_terrain.m_baseDrag);
}

void Ball::SetDrag(float drag)
{
    Body().m_damping = drag;
    m_shouldSendPhysicsCorrection = true;
}

void Ball::Fall(InputType entry)
{
    m_frameToHitBall = SubFrame::None; // It isn't there any more to be shot.
    Hide();
    if (m_match->IsLevelOver(m_match->CurrentSubFrame()))
        return;
    m_entry = entry;
    m_entrySubFrame = m_match->CurrentSubFrame();
}

} // namespace Game
