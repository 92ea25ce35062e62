#pragma once

#include "game/match/RIROSimulation.h"
#include "game/stage/StageView.h"

namespace Game
{

class BallBoostVisualsComponent;
class BoostVisuals;
class RIROPlayerManager;
class VisualDataManager;

// The match's balls where they are shown, as their players want them to look.
class BallsView : public StageView
{
public:
    // Once. All have to outlive it.
    void Follow(RIROSimulation& simulation, const RIROPlayerManager& players, const VisualDataManager& visualData);

    // Where the ball is or was last seen.
    const Engine::Transform& TransformOf(int playerIndex) const;

    void ShowBoost(const Ball& ball);
    bool m_isShown = true;

    void OnLateUpdate() override;

private:
    struct ShownBall
    {
        Engine::GameObject* m_object;
        BallBoostVisualsComponent* m_visuals;
        BoostVisuals* m_boost;
        std::pair<std::int32_t, std::int32_t> m_cosmetics{-2, -2}; // Ball and trail. None yet.
    };

    void AddBall(const Ball& ball, const VisualDataManager& visualData);
    void AddOwnMark();
    void Update(const Ball& ball, ShownBall& shown);
    void ShadeGround();

    RIROSimulation* m_simulation = nullptr;
    const RIROPlayerManager* m_players = nullptr;
    std::vector<ShownBall> m_balls; // By player slot.
    Engine::Mesh* m_shade = nullptr;
    Engine::Transform* m_ownMark = nullptr;
};

} // namespace Game
