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
    type.Fields<
        &IconVisualsData::m_boostTextures, &IconVisualsData::m_currencyTextures,
        &IconVisualsData::m_shieldBackingTextures, &IconVisualsData::m_shieldFlourishTextures,
        &IconVisualsData::m_chestIcons, &IconVisualsData::m_rewardTypeIcons, &IconVisualsData::m_offerIcons,
        &IconVisualsData::m_offerButtonIcons>();
}

} // namespace Game
