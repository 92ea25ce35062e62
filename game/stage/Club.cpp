#include "game/stage/Club.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "game/match/RIROSimulation.h"
#include "game/stage/hand/BallLocalInput.h"

namespace Game
{

using namespace Engine;

namespace
{
const RegisteredType<Club> s_club;
} // namespace

void Club::OnLateUpdate()
{
    const Ball* ball = m_simulation ? m_simulation->LocalBall() : nullptr;
    const bool isPending = ball && ball->HasPendingHit();
    if (std::exchange(m_active, isPending) != isPending && isPending)
        Swing(ball->Body().m_position, ball->m_ballHitVelocity);
}

void Club::Swing(const Vector3& ball, const Vector3& shot)
{
    const Vector3 way{shot.x, 0, shot.z};
    if (Length(way) <= 1e-5F)
        return;
    GetTransform().SetPosition(ball);
    GetTransform().SetRotation(LookRotation(way));
    m_animator->SetFloat("SwingIntensity", PullbackShot::ImpulseStrengthOf(shot));
    m_animator->SetTrigger("Play");
}

void Club::Describe(TypeBuilder<Club>& type)
{
    type.Base<Component>();
    type.Fields<&Club::m_animator>();
}

} // namespace Game
