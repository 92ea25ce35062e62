#include "game/economy/IconVisualsData.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<IconVisualsData> s_type;
} // namespace

Engine::Sprite* IconVisualsData::Find(const std::vector<SpriteData>& list, std::int32_t key)
{
    const auto found = std::ranges::find(list, key, &SpriteData::m_data);
    return found == list.end() ? nullptr : found->m_sprite.Get();
}

Engine::Sprite* IconVisualsData::GetSpriteFromPrizeType(
    PrizeType prizeType, std::int32_t prizeData, std::int32_t /*prizeSecondaryData*/) const
{
    constexpr std::int32_t Coins = 0;
    if (prizeType == PrizeType::Boost)
        return Find(m_boostTextures, prizeData);
    return prizeType == PrizeType::SoftCurrency ? Find(m_currencyTextures, Coins) : nullptr;
}

IconVisualsData::Flourish IconVisualsData::GetShieldFlourish(std::int32_t index) const
{
    const auto found = std::ranges::find(m_shieldFlourishTextures, index, &SpriteDataPair::m_data);
    return found == m_shieldFlourishTextures.end() ? Flourish()
                                                   : Flourish{found->m_firstSprite.Get(), found->m_secondSprite.Get()};
}

void IconVisualsData::SpriteData::Visit(Engine::Archive& archive)
{
    archive.Field("m_data", m_data);
    archive.Field("m_sprite", m_sprite);
}

void IconVisualsData::SpriteDataPair::Visit(Engine::Archive& archive)
{
    archive.Field("m_data", m_data);
    archive.Field("m_firstSprite", m_firstSprite);
    archive.Field("m_secondSprite", m_secondSprite);
}

void IconVisualsData::Describe(Engine::TypeBuilder<IconVisualsData>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&IconVisualsData::m_boostTextures>("m_boostTextures");
    type.Field<&IconVisualsData::m_currencyTextures>("m_currencyTextures");
    type.Field<&IconVisualsData::m_shieldBackingTextures>("m_shieldBackingTextures");
    type.Field<&IconVisualsData::m_shieldFlourishTextures>("m_shieldFlourishTextures");
    type.Field<&IconVisualsData::m_chestIcons>("m_chestIcons");
    type.Field<&IconVisualsData::m_rewardTypeIcons>("m_rewardTypeIcons");
    type.Field<&IconVisualsData::m_offerIcons>("m_offerIcons");
    type.Field<&IconVisualsData::m_offerButtonIcons>("m_offerButtonIcons");
}

} // namespace Game
