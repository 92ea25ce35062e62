#include "game/stage/BallAttachments.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

namespace Game
{

using namespace Engine;

namespace
{
const RegisteredType<BallStabiliser> s_stabiliser;
const RegisteredType<Rotating_Ball> s_rotating;
} // namespace

void BallStabiliser::OnLateUpdate()
{
    GetTransform().SetRotation({});
}

void Rotating_Ball::OnUpdate()
{
    if (m_isInGame)
        return;
    const Quaternion turn = FromEuler(m_angularVelocity * Clock::Current().DeltaTime());
    Transform& transform = GetTransform();
    if (m_space == Space::Self)
        transform.SetLocalRotation(transform.LocalRotation() * turn);
    else
        transform.SetRotation(turn * transform.Rotation());
}

void Rotating_Ball::Describe(TypeBuilder<Rotating_Ball>& type)
{
    type.Base<Component>();
    type.Field<&Rotating_Ball::m_angularVelocity>("angularVelocity");
    type.Field<&Rotating_Ball::m_space>("space");
    type.Field<&Rotating_Ball::m_isInGame>("IsInGame");
}

} // namespace Game
