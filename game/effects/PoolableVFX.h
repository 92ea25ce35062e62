#pragma once

#include "engine/animation/Animation.h"
#include "engine/graphics/effects/ParticleSystem.h"
#include "packages/core/gameobjectpool/Poolable.h"

namespace Game
{

class PoolableVFX;

// Who shows effects.
class IVFXOwner
{
public:
    virtual ~IVFXOwner() = default;
    virtual void OnVFXEnded(PoolableVFX& effect) = 0;     // It is to go back into its pool,
    virtual void OnVFXDespawned(PoolableVFX& effect) = 0; // and now it is there.
};

// An effect of something that happened in the match. It knows when that was, and can run to any time since.
class PoolableVFX : public Core::Poolable
{
public:
    static constexpr int NoEvent = -1;

    // In seconds of the match.
    virtual void Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play);
    virtual void Play() { m_isPlaying = true; }
    virtual void Pause() { m_isPlaying = false; }
    // How far it has run, in seconds.
    virtual float SimulationTime() const = 0;
    // Runs on by so much, or from its start.
    virtual void Simulate(float time, bool simulatingBackwards) = 0;
    // To where it is at that time of the match. Before its event it ends.
    void UpdateTime(double simulationTime);

    int EventId() const { return m_eventId; }
    void OnDespawn() override;
    static void Describe(Engine::TypeBuilder<PoolableVFX>& type);

protected:
    void OnSystemStopped();

    bool m_isPlaying = false;

private:
    int m_eventId = NoEvent;
    IVFXOwner* m_owner = nullptr;
    double m_spawnedTime = 0;
};

// One particle system, there or below, with those below it.
class PoolableParticle : public PoolableVFX
{
public:
    void Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play) override;
    void Play() override;
    void Pause() override;
    float SimulationTime() const override { return m_particle->Time(); }
    void Simulate(float time, bool simulatingBackwards) override;

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<PoolableParticle>& type);

private:
    Engine::Ref<Engine::ParticleSystem> m_particle;
};

// One animation, there or below.
class PoolableAnimation : public PoolableVFX
{
public:
    void Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play) override;
    void Play() override;
    void Pause() override;
    float SimulationTime() const override { return m_animation->NormalisedTime() * m_animation->Length(); }
    void Simulate(float time, bool simulatingBackwards) override;

    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<PoolableAnimation>& type);

private:
    Engine::Ref<Engine::Animation> m_animation;
    std::string m_state; // The clip's name. Without one it is the first.
};

// Any number of particle systems, until the last has ended.
class PoolableGoalVFX : public PoolableVFX
{
public:
    static constexpr int ExecutionOrder = Engine::ParticleSystem::ExecutionOrder + 1;

    void Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play) override;
    void Play() override;
    void Pause() override;
    float SimulationTime() const override { return 0; }
    void Simulate(float time, bool simulatingBackwards) override;

    void OnWake() override;
    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<PoolableGoalVFX>& type) { type.Base<PoolableVFX>(); }

private:
    std::vector<Engine::ParticleSystem*> m_particleSystems;
};

} // namespace Game
