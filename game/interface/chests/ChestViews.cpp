/*
 * Shows a chest's icon, name and kind through small views that are each handed a ChestInfo. The
 * icon and the sprite swap treat a free chest, in state AdReward, and one with an instance alike,
 * while the name tells them apart. Otherwise the chest's type decides, as icon number, text index
 * or switch case.
 */
#include "game/interface/chests/ChestViews.h"

#include "engine/objects/Values.h"
#include "game/data/ChestTables.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ChestInformationComposite> s_composite;
const Engine::RegisteredType<ChestIconComponent> s_icon;
const Engine::RegisteredType<ChestNameComponent> s_name;
const Engine::RegisteredType<ChestTypeIconSwapComponent> s_typeIcon;

bool IsOwnOrFree(const ChestInfo& chest)
{
    return chest.m_state == ChestInfo::ChestState::AdReward || chest.m_instance;
}

} // namespace

void ChestIconComponent::Show(const ChestInfo& chest)
{
    if (!chest.m_definition)
        return;
    // WonChest stands in for the type, so a Silver chest with an instance isn't looked up as
    // Silver.
    const int icon = IsOwnOrFree(chest) ? IconVisualsData::WonChest : int(chest.m_definition->m_type);
    m_chestImage->SetSprite(RIROPopup::Of(*this).Game().m_icons.GetChestIcon(icon));
}

void ChestNameComponent::Show(const ChestInfo& chest)
{
    if (chest.m_definition)
        m_text->SetKey(KeyOf(chest));
}

// Reads m_definition unchecked for all but free chests; Show has made sure of it.
const std::string& ChestNameComponent::KeyOf(const ChestInfo& chest) const
{
    if (chest.m_state == ChestInfo::ChestState::AdReward)
        return m_freeChestString;
    // The lists are fields that a scene can set, and at() throws std::out_of_range when one has no
    // entry for the type.
    return (chest.m_instance ? m_earnableChestStrings : m_storeChestStrings)
        .at(std::size_t(chest.m_definition->m_type));
}

void ChestTypeIconSwapComponent::Show(const ChestInfo& chest)
{
    if (Engine::Sprite* sprite = SpriteOf(chest))
        m_image->SetSprite(sprite);
}

Engine::Sprite* ChestTypeIconSwapComponent::SpriteOf(const ChestInfo& chest) const
{
    using ChestType = ChestDefinition::ChestType;
    // Comes before the definition is looked at, so a free chest without one still gets its sprite,
    // though ChestIconComponent would leave its icon alone.
    if (IsOwnOrFree(chest))
        return m_freeChestSprite.Get();
    // A chest without a definition counts as Gold, and so does a type that has no case of its own.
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

void ChestIconComponent::Describe(Engine::TypeBuilder<ChestIconComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestIconComponent::m_chestImage>();
}

void ChestNameComponent::Describe(Engine::TypeBuilder<ChestNameComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ChestNameComponent::m_text, &ChestNameComponent::m_earnableChestStrings,
        &ChestNameComponent::m_storeChestStrings, &ChestNameComponent::m_freeChestString>();
}

void ChestTypeIconSwapComponent::Describe(Engine::TypeBuilder<ChestTypeIconSwapComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ChestTypeIconSwapComponent::m_bronzeChestSprite, &ChestTypeIconSwapComponent::m_silverChestSprite,
        &ChestTypeIconSwapComponent::m_goldChestSprite, &ChestTypeIconSwapComponent::m_freeChestSprite,
        &ChestTypeIconSwapComponent::m_image>();
}

} // namespace Game
