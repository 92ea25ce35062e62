#include "game/stage/MatchCamera.h"

#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"
#include "game/stage/BallsView.h"

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<MatchCamera> s_camera;

constexpr float Behind = 17;
constexpr float Above = 17;
constexpr float Ahead = 7; // Where it looks, beyond the ball.
constexpr float Swiftness = 3;

} // namespace

void MatchCamera::Follow(RIROSimulation& simulation, const BallsView& balls)
{
    m_simulation = &simulation;
    m_balls = &balls;
    auto& camera = GetGameObject().AddComponent<Camera>();
    camera.m_isMain = true;
    camera.m_fieldOfView = 50;
}

const Transform* MatchCamera::FindTarget() const
{
    if (const Ball* local = m_simulation->LocalBall())
        if (const Transform* transform = m_balls->TransformOf(local->BallIndex()))
            return transform;
    for (const Ball& ball : m_simulation->GetMatch().Balls())
        if (const Transform* transform = m_balls->TransformOf(ball.BallIndex()))
            return transform;
    return nullptr;
}

void MatchCamera::OnLateUpdate()
{
    if (!m_simulation)
        return;
    const Transform* target = FindTarget();
    const Vector3 goal = m_simulation->GetMatch().CurrentLevel().m_goal;
    const Vector3 place = target ? target->Position() : goal;
    Vector3 way{goal.x - place.x, 0, goal.z - place.z};
    way = Length(way) > 1 ? Normalised(way) : m_way;

    const bool isNewLevel = std::exchange(m_lastGoal, m_simulation->State().m_totalCompletedLevels) != m_lastGoal;
    const float step = isNewLevel ? 1 : std::min(Swiftness * Clock::Current().DeltaTime(), 1.0F);
    m_place = Lerp(m_place, place, step);
    m_way = Normalised(Lerp(m_way, way, step));
    const Vector3 eye = m_place - Behind * m_way + Above * Vector3::Up;
    GetTransform().SetPosition(eye);
    GetTransform().SetRotation(LookRotation(m_place + Ahead * m_way - eye));
}

} // namespace Game
