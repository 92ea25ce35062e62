#include "game/stage/MatchCamera.h"

#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"
#include "game/stage/BallsView.h"
#include "packages/models/Shapes.h"

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<MatchCamera> s_camera;

constexpr float Swiftness = 3;

// The further the way, the more of it is seen.
struct Stand
{
    float m_distance; // To the goal.
    float m_behind;
    float m_above;
    float m_ahead; // Where it looks, beyond the ball.
};
constexpr Stand Near{8, 17, 19, 4};
constexpr Stand Far{40, 27, 31, 11};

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

// Sideways, so that a ball at a wall doesn't hide half of the course beyond the screen.
Vector3 MatchCamera::TowardsMiddle(const Vector3& place) const
{
    constexpr float Part = 0.35F;
    constexpr float Furthest = 4.5F;

    const Bounds course = Models::Surround(m_simulation->GetMatch().CurrentLevel().m_outline);
    const Vector3 side{m_way.z, 0, -m_way.x};
    return std::clamp(Part * Dot((course.m_min + course.m_max) / 2 - place, side), -Furthest, Furthest) * side;
}

void MatchCamera::OnLateUpdate()
{
    if (!m_simulation || m_simulation->GetMatch().CurrentLevel().m_outline.empty()) // No match yet.
        return;
    const Transform* target = FindTarget();
    const Vector3 goal = m_simulation->GetMatch().CurrentLevel().m_goal;
    const Vector3 followed = target ? target->Position() : goal;
    Vector3 way{goal.x - followed.x, 0, goal.z - followed.z};
    way = Length(way) > 1 ? Normalised(way) : m_way;

    const bool isNewLevel = std::exchange(m_lastGoal, m_simulation->State().m_totalCompletedLevels) != m_lastGoal;
    const float step = isNewLevel ? 1 : std::min(Swiftness * Clock::Current().DeltaTime(), 1.0F);
    m_place = Lerp(m_place, followed, step);
    m_way = Normalised(Lerp(m_way, way, step));
    m_aside = Lerp(m_aside, TowardsMiddle(followed), step);
    const float distance = Distance(m_place, goal);
    const float far = std::clamp((distance - Near.m_distance) / (Far.m_distance - Near.m_distance), 0.0F, 1.0F);
    m_far = Lerp(m_far, far, step);
    const auto at = [this](float Stand::*field) { return Lerp(Near.*field, Far.*field, m_far); };
    const Vector3 place = m_place + m_aside;
    const Vector3 eye = place - at(&Stand::m_behind) * m_way + at(&Stand::m_above) * Vector3::Up;
    GetTransform().SetPosition(eye);
    GetTransform().SetRotation(LookRotation(place + at(&Stand::m_ahead) * m_way - eye));
}

} // namespace Game
