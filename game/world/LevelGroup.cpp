#include "game/world/LevelGroup.h"

#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LevelNode> s_node;
const Engine::RegisteredType<LevelGroup> s_group;
} // namespace

void LevelNode::Describe(Engine::TypeBuilder<LevelNode>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LevelNode::m_levelIndex>();
}

void LevelNode::OnWake()
{
    m_record = Level::Load(GetGameObject().GetScene()->Name(), m_levelIndex);
    m_goal = &Engine::GameObject::Create("Goal", &GetTransform());
    const auto goal = std::ranges::find(m_record.m_objects, LevelObject::Goal);
    m_goal->GetTransform().SetLocalPosition(
        m_record.m_colliders[std::size_t(goal - m_record.m_objects.begin())].m_position);
}

LevelNode* LevelGroup::GetNodeFromIndex(int index) const
{
    const std::vector<LevelNode*> levels = Levels();
    const auto found = std::ranges::find(levels, index, &LevelNode::NodeIndex);
    return found == levels.end() ? nullptr : *found;
}

void LevelGroup::ToggleLevelNode(const LevelNode& node)
{
    for (LevelNode* level : Levels())
    {
        level->GetGameObject().SetActive(level == &node);
        if (level == &node)
            m_activeLevel = level;
    }
}

} // namespace Game
