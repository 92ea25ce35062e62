#pragma once

#include "game/match/RIROSimulation.h"
#include "game/stage/StageView.h"

namespace Game
{

// The match's balls where they are shown, rolling, with the colours of their players.
class BallsView : public StageView
{
public:
    // Once. The simulation has to outlive it.
    void Follow(RIROSimulation& simulation);

    // Null while the ball is out of sight.
    const Engine::Transform* TransformOf(int playerIndex) const;

    void OnLateUpdate() override;

private:
    void Update(const Ball& ball, Engine::GameObject& shown);
    void ShadeGround();

    RIROSimulation* m_simulation = nullptr;
    std::vector<Engine::GameObject*> m_balls; // By player slot.
    Engine::Mesh* m_shade = nullptr;
};

} // namespace Game
