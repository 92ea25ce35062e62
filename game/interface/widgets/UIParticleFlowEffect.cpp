#include "game/interface/widgets/UIParticleFlowEffect.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/ScreenTweens.h"

#include <numbers>

namespace Game
{

using Engine::Clock;
using Engine::Vector3;

namespace
{

const Engine::RegisteredType<UIParticleFlowEffect> s_type;

constexpr float Degrees = 180 / std::numbers::pi_v<float>;

// Evenly spread over the circle around the origin.
Vector3 RandomInUnitCircle()
{
    const float distance = std::sqrt(Engine::Random::Current().Value());
    const float angle = Engine::Random::Current().Range(0.0F, 2 * std::numbers::pi_v<float>);
    return {distance * std::cos(angle), distance * std::sin(angle), 0};
}

} // namespace

void UIParticleFlowEffect::OnStart()
{
    if (m_badge)
        m_badgeBaseScale = m_badge->LocalScale();
}

void UIParticleFlowEffect::SpawnParticles(int amount, const Engine::Transform& spawnPoint)
{
    amount = std::min(amount, m_maxParticles);
    if (amount > 0)
        m_bursts.push_back(
            {.m_toSpawn = amount,
             .m_spawnDelay = std::min(m_minSpawnDelay, m_burstDuration / float(amount)),
             .m_lastSpawn = Clock::Current().Time(),
             .m_spawnTransform = &spawnPoint,
             .m_origin = spawnPoint.Position()});
}

void UIParticleFlowEffect::Clear()
{
    for (const Burst& burst : m_bursts)
        for (const Particle& particle : burst.m_particles)
            if (particle.m_transform)
                Engine::Destroy(&particle.m_transform->GetGameObject());
    m_bursts.clear();
    m_lastSound = 0;
    m_hasParticleReachedTarget = false;
}

// ---- Their flight --------------------------------------------------------------------------------------------------

void UIParticleFlowEffect::OnUpdate()
{
    for (Burst& burst : m_bursts)
    {
        Spawn(burst);
        for (Particle& particle : burst.m_particles)
            Move(particle);
        RemoveArrived(burst);
    }
    std::erase_if(m_bursts, [](const Burst& burst) { return burst.Completed(); });
}

void UIParticleFlowEffect::Spawn(Burst& burst)
{
    if (burst.m_spawnTransform)
        burst.m_origin = burst.m_spawnTransform->Position();
    const double now = Clock::Current().Time();
    for (double elapsed = now - burst.m_lastSpawn; burst.m_toSpawn > 0 && elapsed >= burst.m_spawnDelay;
         elapsed -= burst.m_spawnDelay)
    {
        burst.m_particles.push_back(MakeParticle(GetTransform().InverseTransformPoint(burst.m_origin)));
        burst.m_lastSpawn = now;
        --burst.m_toSpawn;
        Play(m_spawnSound);
    }
}

UIParticleFlowEffect::Particle UIParticleFlowEffect::MakeParticle(const Vector3& origin) const
{
    Engine::Transform& transform = Engine::Instantiate(*m_particlePrefab, &GetTransform()).GetTransform();
    const Vector3 spread = RandomInUnitCircle();
    transform.GetGameObject().SetActive(true);
    transform.SetLocalPosition(origin);
    transform.SetLocalScale(std::lerp(m_maxScale, m_minScale, std::min(Length(spread), 1.0F)) * Vector3::One);
    return {&transform, m_maxInitialSpeed * spread, Clock::Current().Time()};
}

void UIParticleFlowEffect::Move(Particle& particle) const
{
    Engine::Transform& transform = *particle.m_transform;
    const float deltaTime = Clock::Current().DeltaTime();
    const float ownWay = m_speedComponentCurve.Evaluate(float(Clock::Current().Time() - particle.m_spawnTime));
    const Vector3 home = Normalised(TargetPosition() - transform.LocalPosition());
    const Vector3 velocity = ownWay * particle.m_initialVelocity + (1 - ownWay) * m_homingSpeed * home;
    transform.SetLocalPosition(transform.LocalPosition() + deltaTime * velocity);

    const float speed = Length(velocity);
    const float heading = speed > 0 ? std::acos(std::clamp(velocity.y / speed, -1.0F, 1.0F)) * Degrees : 0;
    const float turn = m_rotateSpeed * deltaTime;
    particle.m_heading += std::clamp(heading - particle.m_heading, -turn, turn);
    transform.SetLocalRotation(Engine::AngleAxis(particle.m_heading, Vector3::Forward));
}

void UIParticleFlowEffect::RemoveArrived(Burst& burst)
{
    const double now = Clock::Current().Time();
    const Vector3 target = TargetPosition();
    const std::size_t arrived = std::erase_if(
        burst.m_particles,
        [&](const Particle& particle)
        {
            if (now - particle.m_spawnTime <= m_particleLifespan &&
                Length(particle.m_transform->LocalPosition() - target) >= m_killRadius)
                return false;
            Engine::Destroy(&particle.m_transform->GetGameObject());
            PulseBadge();
            return true;
        });
    if (arrived == 0)
        return;
    m_hasParticleReachedTarget = true;
    Play(m_deathSound);
}

Vector3 UIParticleFlowEffect::TargetPosition() const
{
    return GetTransform().InverseTransformPoint(m_particlesTarget->Position());
}

void UIParticleFlowEffect::PulseBadge()
{
    if (!m_badge)
        return;
    const auto scaleTo = [this](const Vector3& scale, Engine::Ease ease)
    { return Engine::ScaleTo(*m_badge, scale, m_badgePulseDuration).SetEase(ease); };
    Engine::TweenSequence()
        .Append(scaleTo(m_badgePulseAmount * m_badgeBaseScale, Engine::Ease::InCubic))
        .Append(scaleTo(m_badgeBaseScale, Engine::Ease::OutCubic));
}

void UIParticleFlowEffect::Play(const Sounds::AudioEventGuid& sound)
{
    const double now = Clock::Current().Time();
    if (!sound.IsValid() || now - m_lastSound < m_soundDelay)
        return;
    sound.PlayOneShot();
    m_lastSound = now;
}

void UIParticleFlowEffect::Describe(Engine::TypeBuilder<UIParticleFlowEffect>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &UIParticleFlowEffect::m_particlePrefab, &UIParticleFlowEffect::m_particlesTarget,
        &UIParticleFlowEffect::m_maxParticles, &UIParticleFlowEffect::m_burstDuration,
        &UIParticleFlowEffect::m_minSpawnDelay, &UIParticleFlowEffect::m_minScale, &UIParticleFlowEffect::m_maxScale,
        &UIParticleFlowEffect::m_maxInitialSpeed, &UIParticleFlowEffect::m_speedComponentCurve,
        &UIParticleFlowEffect::m_homingSpeed, &UIParticleFlowEffect::m_rotateSpeed, &UIParticleFlowEffect::m_killRadius,
        &UIParticleFlowEffect::m_particleLifespan, &UIParticleFlowEffect::m_badge,
        &UIParticleFlowEffect::m_badgePulseAmount, &UIParticleFlowEffect::m_badgePulseDuration,
        &UIParticleFlowEffect::m_spawnSound, &UIParticleFlowEffect::m_deathSound,
        &UIParticleFlowEffect::m_soundDelay>();
}

} // namespace Game
