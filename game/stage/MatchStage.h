#pragma once

#include "engine/objects/GameObject.h"
#include "game/followers/IMatchStage.h"

namespace Core
{
class ObjectPoolManager;
} // namespace Core

namespace Game
{

class RIROPlayerManager;
class RIROSimulation;
class VisualDataManager;

// Shows the match: the course, its surroundings, the balls, and a camera that follows them.
class MatchStage : public SceneStage
{
public:
    struct Managers
    {
        const RIROPlayerManager& m_players;
        const VisualDataManager& m_visualData;
        Core::ObjectPoolManager& m_pools;
    };
    // Once, before the first match. All have to outlive it.
    void Follow(RIROSimulation& simulation, const Managers& managers);

    void ShowNode(const LevelOverrideData& level) override;

private:
    Engine::Ref<Engine::GameObject> m_course;
    Engine::Ref<Engine::GameObject> m_scenery;
};

} // namespace Game
