#include "game/effects/PoolableVFX.h"

#include "engine/objects/Values.h"

namespace Game
{

using Engine::ParticleSystem;

namespace
{
const Engine::RegisteredType<PoolableParticle> s_particle;
const Engine::RegisteredType<PoolableAnimation> s_animation;
const Engine::RegisteredType<PoolableGoalVFX> s_goal;
} // namespace

// ---- What all have in common ---------------------------------------------------------------------------------------

void PoolableVFX::Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play)
{
    m_eventId = eventId;
    m_owner = &owner;
    m_spawnedTime = simulationTime;
    m_isPlaying = play;
    GetGameObject().VisitTree(
        [layer](Engine::GameObject& object)
        {
            object.m_layer = layer;
            return true;
        });
}

void PoolableVFX::UpdateTime(double simulationTime)
{
    const auto elapsed = float(simulationTime - m_spawnedTime);
    const float further = elapsed - SimulationTime();
    if (elapsed < 0)
        OnSystemStopped();
    else
        Simulate(further < 0 ? elapsed : further, further < 0);
}

void PoolableVFX::OnSystemStopped()
{
    if (!m_owner)
        return;
    m_owner->OnVFXEnded(*this);
    m_eventId = NoEvent;
}

void PoolableVFX::OnDespawn()
{
    if (IVFXOwner* owner = std::exchange(m_owner, nullptr))
        owner->OnVFXDespawned(*this);
}

void PoolableVFX::Describe(Engine::TypeBuilder<PoolableVFX>& type)
{
    type.Base<Core::Poolable>();
}

// ---- One particle system -------------------------------------------------------------------------------------------

void PoolableParticle::OnWake()
{
    m_particle->OnStopped().Add([this] { OnSystemStopped(); });
}

void PoolableParticle::Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play)
{
    PoolableVFX::Initialise(eventId, owner, layer, simulationTime, play);
    m_particle->SetRandomSeed(Engine::Random::Current().Next());
    if (play)
        m_particle->Play();
}

void PoolableParticle::Play()
{
    PoolableVFX::Play();
    m_particle->Play();
}

void PoolableParticle::Pause()
{
    PoolableVFX::Pause();
    m_particle->Pause();
}

void PoolableParticle::Simulate(float time, bool simulatingBackwards)
{
    m_particle->Simulate(time, true, simulatingBackwards);
    if (m_isPlaying)
        m_particle->Play();
}

void PoolableParticle::Describe(Engine::TypeBuilder<PoolableParticle>& type)
{
    type.Base<PoolableVFX>();
    type.Fields<&PoolableParticle::m_particle>();
}

// ---- One animation -------------------------------------------------------------------------------------------------

void PoolableAnimation::Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play)
{
    PoolableVFX::Initialise(eventId, owner, layer, simulationTime, play);
    m_animation->Sample(m_state, 0); // It may still look as when it ended last time.
    m_animation->Play(m_state);
    if (!play)
        m_animation->Stop();
}

void PoolableAnimation::Play()
{
    PoolableVFX::Play();
    m_animation->Resume();
}

void PoolableAnimation::Pause()
{
    PoolableVFX::Pause();
    m_animation->Stop();
}

void PoolableAnimation::Simulate(float time, bool simulatingBackwards)
{
    const float length = m_animation->Length();
    const float from = simulatingBackwards ? 0 : SimulationTime();
    m_animation->Sample(m_state, length > 0 ? (from + time) / length : 0);
}

void PoolableAnimation::OnLateUpdate()
{
    if (m_isPlaying && !m_animation->IsPlaying())
        OnSystemStopped();
}

void PoolableAnimation::Describe(Engine::TypeBuilder<PoolableAnimation>& type)
{
    type.Base<PoolableVFX>();
    type.Fields<&PoolableAnimation::m_animation, &PoolableAnimation::m_state>();
}

// ---- Many ----------------------------------------------------------------------------------------------------------

void PoolableGoalVFX::OnWake()
{
    m_particleSystems = GetGameObject().GetComponentsInChildren<ParticleSystem>(true);
}

void PoolableGoalVFX::Initialise(int eventId, IVFXOwner& owner, int layer, double simulationTime, bool play)
{
    PoolableVFX::Initialise(eventId, owner, layer, simulationTime, play);
    if (play)
        Play();
}

void PoolableGoalVFX::Play()
{
    PoolableVFX::Play();
    for (ParticleSystem* system : m_particleSystems)
        system->Play();
}

void PoolableGoalVFX::Pause()
{
    PoolableVFX::Pause();
    for (ParticleSystem* system : m_particleSystems)
        system->Pause();
}

void PoolableGoalVFX::Simulate(float time, bool simulatingBackwards)
{
    for (ParticleSystem* system : m_particleSystems)
    {
        system->Simulate(time, false, simulatingBackwards);
        if (m_isPlaying)
            system->Play();
    }
}

void PoolableGoalVFX::OnLateUpdate()
{
    if (m_isPlaying && std::ranges::all_of(m_particleSystems, &ParticleSystem::IsStopped))
        OnSystemStopped();
}

} // namespace Game
