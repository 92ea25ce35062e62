#include "game/stage/hand/BallLocalInput.h"

#include "engine/animation/AnimationCurve.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"
#include "game/match/RIROSimulation.h"
#include "game/stage/hand/BallPullbackEffect.h"

namespace Game
{

using namespace Engine;
using States = BallPullbackEffect::States;

namespace
{

const RegisteredType<BallLocalInput> s_input;

constexpr float Nothing = 1e-5F;

// Short drags are for careful shots.
const AnimationCurve StrengthCurve{{0, 0, 0, 0.6F}, {1, 1, 1.5F, 0}};

Vector3 OnGround(const Vector3& way)
{
    return {way.x, 0, way.z};
}

Vector3 DirectionOf(const Vector3& way)
{
    const float length = Length(way);
    return length > Nothing ? way / length : Vector3();
}

} // namespace

PullbackShot::PullbackShot(const Vector3& ball, const Vector3& finger)
    : m_direction(DirectionOf(OnGround(ball - finger))),
      m_distance(std::clamp(Length(OnGround(ball - finger)) - CancelDistance, 0.0F, MaxDistance) / MaxDistance),
      m_velocity(m_direction * Lerp(MinStrength, MaxStrength, StrengthCurve.Evaluate(m_distance)))
{
}

float PullbackShot::ImpulseStrengthOf(const Vector3& velocity)
{
    return std::clamp((Length(velocity) - MinStrength) / (MaxStrength - MinStrength), 0.0F, 1.0F);
}

void BallLocalInput::Follow(RIROSimulation& simulation, const Camera& camera, BallPullbackEffect& effect)
{
    m_simulation = &simulation;
    m_camera = &camera;
    m_pullbackUI = &effect;
}

// ---- Whether the ball can be aimed ---------------------------------------------------------------------------------

Vector3 BallLocalInput::FindGroundPoint(Vector2 screenPosition) const
{
    const Ray ray = m_camera->ScreenPointToRay(screenPosition);
    return ray.m_origin - ray.m_direction * (ray.m_origin.y / ray.m_direction.y);
}

float BallLocalInput::DistanceToBall(const Vector3& place) const
{
    const Ball* ball = m_simulation->LocalBall();
    return ball ? Length(OnGround(ball->Body().m_position - place)) : std::numeric_limits<float>::max();
}

// Who is in the hole touches the course there, which is in the middle of the screen.
bool BallLocalInput::IsInBallTouchRange(Vector2 screenPosition) const
{
    const Ball* ball = m_simulation->LocalBall();
    return ball && !ball->HasSunkBall() && DistanceToBall(FindGroundPoint(screenPosition)) < InitialControlBallRadius;
}

bool BallLocalInput::IsValidStateForControl() const
{
    const Ball* ball = m_simulation->LocalBall();
    return !m_simulation->IsWatching() && m_simulation->State().m_phase != GamePhase::Results && ball &&
           ball->IsVisible() && !ball->HasPendingHit() && ball->IsBallAtRest();
}

bool BallLocalInput::IsValidStateForLocalBallMovement() const
{
    return m_simulation->State().m_phase == GamePhase::Toy && IsValidStateForControl();
}

void BallLocalInput::OnUpdate()
{
    if (!m_simulation)
        return;
    const GamePhase phase = m_simulation->State().m_phase;
    const bool isAvailable = (phase == GamePhase::Loading || phase == GamePhase::Toy) && IsValidStateForControl();
    if (!isAvailable)
        m_pullbackUI->SetState(States::Hidden);
    else if (m_pullbackUI->CurrentState() == States::Hidden)
        m_pullbackUI->SetState(States::Visible);
    if (isAvailable)
        m_pullbackUI->Follow(m_simulation->LocalBall()->Body().m_position);
}

// ---- A touch -------------------------------------------------------------------------------------------------------

bool BallLocalInput::CancelShot() const
{
    return Clock::Current().Time() - m_touchStartTime >= ProdMaxTime;
}

// Under a resting finger the ball may be bumped away, and the camera moves. What is shown is what would be shot.
void BallLocalInput::Tick()
{
    if (IsValidStateForControl())
        AimAt(m_screenPosition);
}

void BallLocalInput::InputScreenPress(Vector2 screenPosition)
{
    m_touchStartTime = Clock::Current().Time();
    InputScreenMove(screenPosition);
}

void BallLocalInput::InputScreenMove(Vector2 screenPosition)
{
    m_screenPosition = screenPosition;
    Tick();
}

void BallLocalInput::AimAt(Vector2 screenPosition)
{
    m_finger = FindGroundPoint(screenPosition);
    const PullbackShot shot(m_simulation->LocalBall()->Body().m_position, m_finger);
    m_pullbackUI->UpdateIndicator(shot, m_simulation->GetMatch().CurrentLevel());
    if (!IsProdding())
        m_pullbackUI->SetState(States::Active);
    else
        m_pullbackUI->SetState(CancelShot() ? States::Hidden : States::Prod);
}

// Where the finger was last seen counts: one that lifts off slips a little.
void BallLocalInput::InputScreenRelease(Vector2 /*screenPosition*/)
{
    if ((IsProdding() && CancelShot()) || !IsValidStateForLocalBallMovement())
        return m_pullbackUI->SetState(States::Visible);
    const float multiplier = m_simulation->LocalBall()->m_impulseMultiplier;
    m_simulation->QueueAction({.m_type = PlayerInput::InputType::Hit, .m_velocity = FindVelocity() * multiplier});
}

void BallLocalInput::InputScreenCancel()
{
    m_pullbackUI->SetState(States::Visible);
}

Vector3 BallLocalInput::FindVelocity() const
{
    if (IsProdding())
        return DirectionOf(OnGround(m_camera->GetTransform().Forward())) * ProdShootStrength;
    return PullbackShot(m_simulation->LocalBall()->Body().m_position, m_finger).m_velocity;
}

} // namespace Game
