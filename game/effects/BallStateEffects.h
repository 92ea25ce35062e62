#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/effects/ParticleSystem.h"

namespace Game
{

enum class BallMotion
{
    Idle,
    Hit, // It has just begun to move.
    Movement
};

// Something on a ball's model that follows how the ball moves.
class ABallStateEffect : public Engine::Component
{
public:
    virtual void OnStateChanged(BallMotion state, const Engine::Vector3& velocity) = 0;
};

// Sees how its object moves, in a match or in a menu, and tells the effects on it and below.
class BallStateEffectManager : public Engine::Component
{
public:
    void OnEnable() override;
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<BallStateEffectManager>& type);

private:
    void BallStateChanged(BallMotion state, const Engine::Vector3& velocity);

    float m_minSpeed = 0.1F; // Slower ones are idle.
    BallMotion m_currentState = BallMotion::Idle;
    Engine::Vector3 m_currentVelocity;
    Engine::Vector3 m_lastPosition;
    std::vector<ABallStateEffect*> m_listeners;
};

class MaterialSwapEffect : public ABallStateEffect
{
public:
    void OnStateChanged(BallMotion state, const Engine::Vector3& velocity) override;
    static void Describe(Engine::TypeBuilder<MaterialSwapEffect>& type);

private:
    Engine::Ref<Engine::Renderer> m_renderer;
    Engine::Ref<Engine::Material> m_idleMaterial;
    Engine::Ref<Engine::Material> m_hitMaterial;
    Engine::Ref<Engine::Material> m_movingMaterial;
};

// Sets the animator's parameters of these names; those without a name are left alone.
class AnimationTriggerEffect : public ABallStateEffect
{
public:
    void OnStateChanged(BallMotion state, const Engine::Vector3& velocity) override;
    static void Describe(Engine::TypeBuilder<AnimationTriggerEffect>& type);

private:
    Engine::Ref<Engine::Animator> m_animator;
    std::string m_stateKey; // The number of the state.
    std::string m_speedKey;
};

// Turns its object to where it goes.
class FaceMovementEffect : public ABallStateEffect
{
public:
    void OnStateChanged(BallMotion state, const Engine::Vector3& velocity) override;
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<FaceMovementEffect>& type);

private:
    float m_smoothing = 10;   // The part of the turn that a second takes.
    bool m_looksBack = false; // In place: to who looks on,
    float m_looksUp = 0.35F;  // and so much of the way up there. Otherwise hats hide faces from high above.
    bool m_isInPlace = true;  // Also while it drops or hops there.
    Engine::Quaternion m_targetRotation;
};

// Particles while the ball moves, livelier with its speed.
class BallParticlesController : public ABallStateEffect
{
public:
    void OnStateChanged(BallMotion state, const Engine::Vector3& velocity) override;
    void OnStart() override;
    static void Describe(Engine::TypeBuilder<BallParticlesController>& type);

private:
    Engine::Ref<Engine::ParticleSystem> m_ballParticlesFx;
    Engine::Vector2 m_particleSpeedRange{1, 3};
    bool m_freezeParticlesOnStop = false; // They stay as they are, and don't fade.
};

} // namespace Game
