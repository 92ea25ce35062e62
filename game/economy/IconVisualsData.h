#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/objects/Asset.h"
#include "game/customization/VisualDataManager.h"

#include <vector>

namespace Game
{

// The economy's icons by number. Where there is none for one, the answer is null.
class IconVisualsData : public Engine::Asset, public IIconVisuals
{
public:
    struct SpriteData
    {
        std::int32_t m_data = 0;
        Engine::Ref<Engine::Sprite> m_sprite;

        void Visit(Engine::Archive& archive);
    };
    struct SpriteDataPair
    {
        std::int32_t m_data = 0;
        Engine::Ref<Engine::Sprite> m_firstSprite;
        Engine::Ref<Engine::Sprite> m_secondSprite;

        void Visit(Engine::Archive& archive);
    };

    // Of boosts and coins; cosmetic items have their own.
    Engine::Sprite*
    GetSpriteFromPrizeType(PrizeType prizeType, std::int32_t prizeData, std::int32_t prizeSecondaryData) const override;

    static constexpr std::int32_t WonChest = 3;
    // By ChestType, or WonChest.
    Engine::Sprite* GetChestIcon(std::int32_t chestType) const { return Find(m_chestIcons, chestType); }
    // By PrizeType, in a chest and in an offer.
    Engine::Sprite* GetRewardIcon(std::int32_t rewardType) const { return Find(m_rewardTypeIcons, rewardType); }
    Engine::Sprite* GetOfferIcon(std::int32_t type) const { return Find(m_offerIcons, type); }
    // By season; 0 for an offer that has none.
    Engine::Sprite* GetSpriteFromOfferID(std::int32_t offerID) const { return Find(m_offerButtonIcons, offerID); }

    // The parts of a player level's shield.
    Engine::Sprite* GetShieldingBacking(std::int32_t index) const { return Find(m_shieldBackingTextures, index); }
    struct Flourish
    {
        Engine::Sprite* m_flourish = nullptr;
        Engine::Sprite* m_shadow = nullptr;
    };
    Flourish GetShieldFlourish(std::int32_t index) const;

    static void Describe(Engine::TypeBuilder<IconVisualsData>& type);

    std::vector<SpriteData> m_boostTextures;
    std::vector<SpriteData> m_currencyTextures;
    std::vector<SpriteData> m_shieldBackingTextures;
    std::vector<SpriteDataPair> m_shieldFlourishTextures;
    std::vector<SpriteData> m_chestIcons;
    std::vector<SpriteData> m_rewardTypeIcons;
    std::vector<SpriteData> m_offerIcons;
    std::vector<SpriteData> m_offerButtonIcons;

private:
    static Engine::Sprite* Find(const std::vector<SpriteData>& list, std::int32_t key);
};

} // namespace Game
