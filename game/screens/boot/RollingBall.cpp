/*
 * Turns the picture by the distance that m_way has moved along its local x since the last late
 * update, measured against the picture's circumference.
 */
#include "game/screens/boot/RollingBall.h"

#include "engine/objects/Values.h"

#include <numbers>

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
    // With a width of 100, a move of 157 is about half the circumference, so the picture turns by
    // about -180 degrees.
    const float turn = -way / (std::numbers::pi_v<float> * ball.Size().x); // A whole one for its circumference.
    ball.SetLocalRotation(ball.LocalRotation() * Engine::AngleAxis(360 * turn, Engine::Vector3::Forward));
}

void RollingBall::Describe(Engine::TypeBuilder<RollingBall>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RollingBall::m_way>();
}

} // namespace Game
