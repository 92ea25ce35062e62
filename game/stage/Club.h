#pragma once

#include "engine/animation/Animator.h"
#include "engine/maths/Vector.h"

namespace Game
{

class RIROSimulation;

// Swings at the player's ball, between their shot and the ball's start.
class Club : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = Engine::Animator::ExecutionOrder - 1;

    // Once. It has to outlive this.
    void Follow(RIROSimulation& simulation) { m_simulation = &simulation; }

    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<Club>& type);

private:
    void Swing(const Engine::Vector3& ball, const Engine::Vector3& shot);

    RIROSimulation* m_simulation = nullptr;
    Engine::Ref<Engine::Animator> m_animator; // Hides the model again when the club has swung through.
    bool m_active = false;
};

} // namespace Game
