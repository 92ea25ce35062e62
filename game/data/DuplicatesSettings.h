#pragma once

#include "game/utils/Enumerations.h"

#include <functional>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

// Cosmetic items are found in parts: spare copies that unlock the item once there are enough.
class DuplicatesSettings
{
public:
    struct RaritySettings
    {
        std::int32_t m_requiredToUnlock = 10;
        std::int32_t m_rewardDistribution = 50; // How likely the rarity is, compared to the others.
        std::int32_t m_rewardSize = 4;          // Copies that come together.
        std::int32_t m_coinValue = 4;           // Of a copy too many.
    };

    // From Uncommon to Legendary; null for the others.
    const RaritySettings* GetSettings(CustomizationRarity rarity) const;

    // 1, 0 and 0 for the others.
    std::int32_t GetDuplicatesRequiredToUnlock(CustomizationRarity rarity) const;
    std::int32_t GetRewardSize(CustomizationRarity rarity) const;
    std::int32_t GetCoinValue(CustomizationRarity rarity) const;

    // Gives a whole number from 0 up to, but not including, the end.
    using Draw = std::function<std::int32_t(std::int32_t end)>;

    // One from Common to Legendary, both bounds included. It draws once, unless there is nothing to choose.
    CustomizationRarity GetRandomRarity(CustomizationRarity min, CustomizationRarity max, const Draw& draw) const;

    std::int32_t m_maxDuplicateTypesPerChest = 12;

    void Visit(Engine::Archive& archive);

private:
    std::int32_t WeightOf(int rarity) const;

    std::array<RaritySettings, 4> m_rarities;
};

} // namespace Game
