#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/objects/Transform.h"
#include "packages/audio/AudioEventGuid.h"

namespace Game
{

// Pictures that burst out of one place and swarm to another, such as coins to their counter:
//
//     m_effect->SpawnParticles(60, prize.GetTransform());
//
// They are copies of a template, below this object.
class UIParticleFlowEffect : public Engine::Component
{
public:
    void SpawnParticles(int amount, const Engine::Transform& spawnPoint);
    // All that fly are gone at once.
    void Clear();

    bool Completed() const { return m_bursts.empty(); }
    bool m_hasParticleReachedTarget = false; // Since it was last cleared.

    void OnStart() override;
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<UIParticleFlowEffect>& type);

private:
    struct Particle
    {
        Engine::Ref<Engine::Transform> m_transform;
        Engine::Vector3 m_initialVelocity;
        double m_spawnTime = 0;
        float m_heading = 0; // In degrees.
    };
    struct Burst
    {
        int m_toSpawn = 0;
        float m_spawnDelay = 0;
        double m_lastSpawn = 0;
        Engine::Ref<const Engine::Transform> m_spawnTransform;
        Engine::Vector3 m_origin; // Where that was last.
        std::vector<Particle> m_particles = {};

        bool Completed() const { return m_toSpawn == 0 && m_particles.empty(); }
    };

    void Spawn(Burst& burst);
    Particle MakeParticle(const Engine::Vector3& origin) const;
    void Move(Particle& particle) const;
    void RemoveArrived(Burst& burst);
    void PulseBadge();
    void Play(const Sounds::AudioEventGuid& sound);
    Engine::Vector3 TargetPosition() const;

    Engine::Ref<Engine::GameObject> m_particlePrefab;
    Engine::Ref<Engine::Transform> m_particlesTarget;

    int m_maxParticles = 1000; // Of a burst.
    // A burst ends within its duration; a small one has no longer pauses than the delay.
    float m_burstDuration = 0.6F;
    float m_minSpawnDelay = 0.05F;
    // Slow ones are large.
    float m_minScale = 0.7F;
    float m_maxScale = 1;
    float m_maxInitialSpeed = 900;

    // By a particle's age: how much it still goes its own way.
    Engine::AnimationCurve m_speedComponentCurve;
    float m_homingSpeed = 2000;
    float m_rotateSpeed = 0; // In degrees per second, towards its heading.
    float m_killRadius = 40;
    float m_particleLifespan = 3;

    // Pulses with each arrival; the duration is half a pulse's.
    Engine::Ref<Engine::Transform> m_badge;
    float m_badgePulseAmount = 1.2F;
    float m_badgePulseDuration = 0.08F;

    Sounds::AudioEventGuid m_spawnSound;
    Sounds::AudioEventGuid m_deathSound;
    float m_soundDelay = 0.06F; // Between any two.

    std::vector<Burst> m_bursts;
    Engine::Vector3 m_badgeBaseScale = Engine::Vector3::One;
    double m_lastSound = 0;
};

} // namespace Game
