#pragma once

#include "engine/objects/Component.h"
#include "game/world/Level.h"

namespace Game
{

// A node of a level within the level's scene, which has the level's id for its name. What lies on the course comes from
// the same record that the match is simulated on, so that both always agree.
class LevelNode : public Engine::Component
{
public:
    int NodeIndex() const { return m_levelIndex; }
    const Level& Record() const { return m_record; }
    // The hole, for who looks there.
    Engine::GameObject* Goal() const { return m_goal; }

    void OnWake() override;

    static void Describe(Engine::TypeBuilder<LevelNode>& type);

private:
    int m_levelIndex = -1;
    Level m_record;
    Engine::GameObject* m_goal = nullptr;
};

// The root of a level's scene, with the nodes below it. Its name is the shape that the environment takes for it.
class LevelGroup : public Engine::Component
{
public:
    // None for an index that no node has.
    LevelNode* GetNodeFromIndex(int index) const;
    LevelNode* ActiveLevel() const { return m_activeLevel; }
    // Shows that node alone.
    void ToggleLevelNode(const LevelNode& node);

private:
    std::vector<LevelNode*> Levels() const { return GetGameObject().GetComponentsInChildren<LevelNode>(true); }

    LevelNode* m_activeLevel = nullptr;
};

} // namespace Game
