/*
 * Looks up the duplicate rules of a rarity and draws rarities by weight. GetSettings is the one
 * place that turns a rarity into an index; the getters and WeightOf build on it and supply a
 * fallback when it gives null.
 */
#include "game/data/DuplicatesSettings.h"

#include "game/data/SettingsFields.h"

namespace Game
{

const DuplicatesSettings::RaritySettings* DuplicatesSettings::GetSettings(CustomizationRarity rarity) const
{
    // A rarity below Uncommon gives a negative difference, which becomes a huge size_t. The one
    // comparison below thus refuses both ends.
    const auto index = std::size_t(int(rarity) - int(CustomizationRarity::Uncommon));
    return index < m_rarities.size() ? &m_rarities[index] : nullptr;
}

std::int32_t DuplicatesSettings::GetDuplicatesRequiredToUnlock(CustomizationRarity rarity) const
{
    const RaritySettings* settings = GetSettings(rarity);
    return settings ? settings->m_requiredToUnlock : 1;
}

std::int32_t DuplicatesSettings::GetRewardSize(CustomizationRarity rarity) const
{
    const RaritySettings* settings = GetSettings(rarity);
    return settings ? settings->m_rewardSize : 0;
}

std::int32_t DuplicatesSettings::GetCoinValue(CustomizationRarity rarity) const
{
    const RaritySettings* settings = GetSettings(rarity);
    return settings ? settings->m_coinValue : 0;
}

std::int32_t DuplicatesSettings::WeightOf(int rarity) const
{
    // Common has no settings and so weighs 0: the loop in GetRandomRarity passes over it.
    const RaritySettings* settings = GetSettings(CustomizationRarity(rarity));
    return settings ? settings->m_rewardDistribution : 0;
}

CustomizationRarity
DuplicatesSettings::GetRandomRarity(CustomizationRarity min, CustomizationRarity max, const Draw& draw) const
{
    if (min == max)
        return min;
    std::int32_t total = 0;
    for (int rarity = int(min); rarity <= int(max); ++rarity)
        total += WeightOf(rarity);

    // With the default weights, Uncommon to Legendary add up to 200. A draw of 120 leaves 70, then
    // 20, which is below 50 and picks the third rarity.
    std::int32_t drawn = draw(total);
    for (int rarity = int(min); rarity <= int(max); ++rarity)
    {
        // Strictly less, as a draw starts at 0: a rarity of weight 50 takes 0 to 49.
        if (drawn < WeightOf(rarity))
            return CustomizationRarity(rarity);
        drawn -= WeightOf(rarity);
    }
    // Reached when no weight took the draw, as when all of them are 0.
    return min;
}

void DuplicatesSettings::Visit(Engine::Archive& archive)
{
    // The order must be that of the rarities from Uncommon on, as GetSettings finds them by
    // position.
    constexpr std::array<std::string_view, 4> Names = {"uncommon", "rare", "epic", "legendary"};
    for (std::size_t i = 0; i < Names.size(); ++i)
    {
        // The key comes first, then the rarity: "reward_size_" and "rare" fill m_rarities[1] from
        // "reward_size_rare".
        const auto process = [&](std::string_view key, std::int32_t& value)
        { archive.Field(std::string(key) + std::string(Names[i]), value); };
        process("duplicates_for_", m_rarities[i].m_requiredToUnlock);
        process("reward_distribution_", m_rarities[i].m_rewardDistribution);
        process("reward_size_", m_rarities[i].m_rewardSize);
        process("coin_value_", m_rarities[i].m_coinValue);
    }
    archive.Field("max_duplicate_types_per_chest", m_maxDuplicateTypesPerChest);
}

} // namespace Game
