#pragma once

#include "engine/graphics/Camera.h"

namespace Game
{

class BallsView;
class RIROSimulation;

// Looks from behind a ball towards the goal: the local player's ball, or else one that still plays.
class MatchCamera : public Engine::Component
{
public:
    // Once. Both have to outlive it.
    void Follow(RIROSimulation& simulation, const BallsView& balls);

    void OnLateUpdate() override;

private:
    const Engine::Transform* FindTarget() const;
    Engine::Vector3 TowardsMiddle(const Engine::Vector3& place) const;

    RIROSimulation* m_simulation = nullptr;
    const BallsView* m_balls = nullptr;
    int m_lastGoal = -1;
    Engine::Vector3 m_place; // Of what it looks at,
    Engine::Vector3 m_way;   // and where to.
    Engine::Vector3 m_aside;
    float m_far = 0;
};

} // namespace Game
