#include "game/world/LevelGroup.h"

#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/text/Format.h"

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
    for (std::size_t i = 0; i < m_record.m_objects.size(); ++i)
    {
        const LevelObject type = m_record.m_objects[i];
        const Engine::Collider& collider = m_record.m_colliders[i];
        Engine::GameObject& object = Engine::GameObject::Create(Engine::Format("{0}", type), &GetTransform());
        object.m_layer = int(type);
        object.GetTransform().SetLocalPosition(collider.m_position);
        object.GetTransform().SetLocalRotation(collider.m_rotation);
        m_objects.push_back(&object);
    }
}

Engine::GameObject* LevelNode::Goal() const
{
    const auto goal = std::ranges::find(m_objects, int(LevelObject::Goal), &Engine::GameObject::m_layer);
    return goal == m_objects.end() ? nullptr : *goal;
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
