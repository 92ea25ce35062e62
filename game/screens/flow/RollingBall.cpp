#include "game/screens/flow/RollingBall.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RollingBall> s_type;
} // namespace

void RollingBall::OnLateUpdate()
{
    auto& ball = static_cast<Engine::RectTransform&>(GetTransform());
    const float place = m_way->LocalPosition().x;
    const float way = place - std::exchange(m_lastPlace, place);
    const float half = -way / ball.Size().x; // Half the angle in radians: the way by the diameter.
    ball.SetLocalRotation(ball.LocalRotation() * Engine::Quaternion{0, 0, std::sin(half), std::cos(half)});
}

void RollingBall::Describe(Engine::TypeBuilder<RollingBall>& type)
{
    type.Base<Engine::Component>();
    type.Field<&RollingBall::m_way>("m_way");
}

} // namespace Game
