#include "game/interface/chests/ChestViews.h"

#include "engine/objects/Values.h"
#include "game/data/ChestTables.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ChestInformationComposite> s_composite;
const Engine::RegisteredType<ChestTypeIconSwapComponent> s_typeIcon;
} // namespace

void ChestTypeIconSwapComponent::Show(const ChestInfo& chest)
{
    if (Engine::Sprite* sprite = SpriteOf(chest))
        m_image->SetSprite(sprite);
}

Engine::Sprite* ChestTypeIconSwapComponent::SpriteOf(const ChestInfo& chest) const
{
    using ChestType = ChestDefinition::ChestType;
    if (chest.m_state == ChestInfo::ChestState::AdReward || chest.m_instance)
        return m_freeChestSprite.Get();
    switch (chest.m_definition ? chest.m_definition->m_type : ChestType::Gold)
    {
    case ChestType::Bronze:
        return m_bronzeChestSprite.Get();
    case ChestType::Silver:
        return m_silverChestSprite.Get();
    default:
        return m_goldChestSprite.Get();
    }
}

void ChestTypeIconSwapComponent::Describe(Engine::TypeBuilder<ChestTypeIconSwapComponent>& type)
{
    type.Base<Engine::Component>();
    type.Field<&ChestTypeIconSwapComponent::m_bronzeChestSprite>("m_bronzeChestSprite");
    type.Field<&ChestTypeIconSwapComponent::m_silverChestSprite>("m_silverChestSprite");
    type.Field<&ChestTypeIconSwapComponent::m_goldChestSprite>("m_goldChestSprite");
    type.Field<&ChestTypeIconSwapComponent::m_freeChestSprite>("m_freeChestSprite");
    type.Field<&ChestTypeIconSwapComponent::m_image>("m_image");
}

} // namespace Game
