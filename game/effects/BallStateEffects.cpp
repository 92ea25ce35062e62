#include "game/effects/BallStateEffects.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/effects/LookAtCamera.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<BallStateEffectManager> s_manager;
const RegisteredType<MaterialSwapEffect> s_materialSwap;
const RegisteredType<AnimationTriggerEffect> s_animationTrigger;
const RegisteredType<FaceMovementEffect> s_faceMovement;
const RegisteredType<BallParticlesController> s_particles;

bool IsNone(const Vector3& vector)
{
    return Dot(vector, vector) < 1e-10F;
}

} // namespace

// ---- How the ball moves --------------------------------------------------------------------------------------------

void BallStateEffectManager::OnEnable()
{
    m_listeners = GetGameObject().GetComponentsInChildren<ABallStateEffect>();
    m_lastPosition = GetTransform().Position();
    BallStateChanged(BallMotion::Idle, {});
}

void BallStateEffectManager::OnUpdate()
{
    const float seconds = Clock::Current().DeltaTime();
    if (seconds <= 0)
        return;
    const Vector3 position = GetTransform().Position();
    const Vector3 velocity = (position - std::exchange(m_lastPosition, position)) / seconds;
    const bool isMoving = Length(velocity) >= m_minSpeed;
    if (m_currentState == BallMotion::Idle && isMoving)
        BallStateChanged(BallMotion::Hit, velocity);
    else if (m_currentState != BallMotion::Idle && !isMoving)
        BallStateChanged(BallMotion::Idle, {});
    else if (m_currentState == BallMotion::Hit || (isMoving && !IsNone(velocity - m_currentVelocity)))
        BallStateChanged(BallMotion::Movement, velocity);
    m_currentVelocity = velocity;
}

void BallStateEffectManager::BallStateChanged(BallMotion state, const Vector3& velocity)
{
    m_currentState = state;
    m_currentVelocity = velocity;
    for (ABallStateEffect* listener : m_listeners)
        listener->OnStateChanged(state, velocity);
}

void BallStateEffectManager::Describe(TypeBuilder<BallStateEffectManager>& type)
{
    type.Base<Component>();
    type.Fields<&BallStateEffectManager::m_minSpeed>();
}

// ---- What follows it -----------------------------------------------------------------------------------------------

void MaterialSwapEffect::OnStateChanged(BallMotion state, const Vector3& /*velocity*/)
{
    const Ref<Material>& material = state == BallMotion::Movement ? m_movingMaterial
                                    : state == BallMotion::Hit    ? m_hitMaterial
                                                                  : m_idleMaterial;
    m_renderer->SetMaterial(material.Get());
}

void MaterialSwapEffect::Describe(TypeBuilder<MaterialSwapEffect>& type)
{
    type.Base<Component>();
    type.Fields<
        &MaterialSwapEffect::m_renderer, &MaterialSwapEffect::m_idleMaterial, &MaterialSwapEffect::m_hitMaterial,
        &MaterialSwapEffect::m_movingMaterial>();
}

void AnimationTriggerEffect::OnStateChanged(BallMotion state, const Vector3& velocity)
{
    if (!m_stateKey.empty())
        m_animator->SetInteger(m_stateKey, int(state));
    if (!m_speedKey.empty())
        m_animator->SetFloat(m_speedKey, Length(velocity));
}

void AnimationTriggerEffect::Describe(TypeBuilder<AnimationTriggerEffect>& type)
{
    type.Base<Component>();
    type.Fields<
        &AnimationTriggerEffect::m_animator, &AnimationTriggerEffect::m_stateKey,
        &AnimationTriggerEffect::m_speedKey>();
}

void FaceMovementEffect::OnStateChanged(BallMotion /*state*/, const Vector3& velocity)
{
    m_isInPlace = std::hypot(velocity.x, velocity.z) <= 0.2F * std::abs(velocity.y);
    m_targetRotation = IsNone(velocity) ? GetTransform().Rotation() : LookRotation(velocity);
}

void FaceMovementEffect::OnUpdate()
{
    if (m_isInPlace && m_looksBack)
        m_targetRotation = LookRotation(WayToViewer(GetTransform().Position(), m_looksUp));
    const float part = std::min(m_smoothing * Clock::Current().DeltaTime(), 1.0F);
    GetTransform().SetRotation(Slerp(GetTransform().Rotation(), m_targetRotation, part));
}

void FaceMovementEffect::Describe(TypeBuilder<FaceMovementEffect>& type)
{
    type.Base<Component>();
    type.Fields<&FaceMovementEffect::m_smoothing, &FaceMovementEffect::m_looksBack, &FaceMovementEffect::m_looksUp>();
}

void BallParticlesController::OnStart()
{
    if (!m_ballParticlesFx)
        Core::Log::Warning(LogID::CUSTOMIZATION, "Ball Particle for {0} is null!", Name());
}

void BallParticlesController::OnStateChanged(BallMotion /*state*/, const Vector3& velocity)
{
    constexpr float FirstSeconds = 0.1F; // So that there is something to see at once, or to stay.
    constexpr float FastestBall = 50;

    ParticleSystem* particles = m_ballParticlesFx.Get();
    if (!particles)
        return;
    const bool isMoving = !IsNone(velocity);
    if (isMoving != particles->IsPlaying())
    {
        if (isMoving)
            particles->Play(); // Anew, even while those of the last shot fade.
        if (isMoving || m_freezeParticlesOnStop)
            particles->Simulate(FirstSeconds, true, false); // Which ends in a pause.
        if (isMoving)
            particles->Play();
        else if (!m_freezeParticlesOnStop)
            particles->Stop();
    }
    const float speed =
        Lerp(m_particleSpeedRange.x, m_particleSpeedRange.y, std::min(Length(velocity) / FastestBall, 1.0F));
    if (isMoving && speed > 0.1F)
        particles->m_simulationSpeed = speed;
}

void BallParticlesController::Describe(TypeBuilder<BallParticlesController>& type)
{
    type.Base<Component>();
    type.Fields<
        &BallParticlesController::m_ballParticlesFx, &BallParticlesController::m_particleSpeedRange,
        &BallParticlesController::m_freezeParticlesOnStop>();
}

} // namespace Game
