/*
 * Describes rewards as lists of weighted prize lines, tells whether a line makes sense for its
 * type, and finds a reward by its id. The type decides how the two data members are read, so
 * IsKnown checks them differently for each.
 */
#include "game/data/RewardBalancingData.h"

namespace Game
{

void PrizeDefinition::Visit(Engine::Archive& archive)
{
    archive.Field("Type", m_type);
    archive.Field("PrizeData", m_prizeData);
    archive.Field("SecondaryData", m_prizeSecondaryData);
    archive.Field("Min", m_minQuantity);
    archive.Field("Max", m_maxQuantity);
    archive.Field("Weight", m_weighting);
}

bool PrizeDefinition::IsKnown() const
{
    const auto isBetween = [](int least, int value, int most) { return least <= value && value <= most; };
    switch (m_type)
    {
    case PrizeType::Boost:
        return isBetween(-1, m_prizeData, int(AllBoosts.size()) - 1);
    case PrizeType::Duplicate:
        // The lowest rarity may not lie above the highest, and the highest must be at least
        // Uncommon: Common to Uncommon passes, Common to Common fails.
        return isBetween(int(CustomizationRarity::Common), m_prizeData, m_prizeSecondaryData) &&
               isBetween( // Everybody has what is common.
                   int(CustomizationRarity::Uncommon), m_prizeSecondaryData, int(CustomizationRarity::Legendary));
    case PrizeType::Customisation:
        // Only the kind of item is checked here, not its id. GoalVFX is the upper bound, so a kind
        // numbered after it is refused until this line changes.
        return isBetween(-1, m_prizeData, int(CustomizationType::GoalVFX));
    default:
        return Engine::HasName(m_type);
    }
}

void RewardDefinition::Visit(Engine::Archive& archive)
{
    archive.Field("ID", m_rewardID);
    archive.Require("prizes", m_prizes);
}

bool RewardDefinition::HasPrizes(PrizeType type) const
{
    // A line counts by its type alone, even with a weight or quantity of 0.
    return std::ranges::find(m_prizes, type, &PrizeDefinition::m_type) != m_prizes.end();
}

RewardDefinition RewardDefinition::GetNonConsumableRewards() const
{
    RewardDefinition rewards;
    std::ranges::copy_if(
        m_prizes, std::back_inserter(rewards.m_prizes),
        [](const PrizeDefinition& prize) { return prize.m_type == PrizeType::Customisation; });
    return rewards;
}

const RewardDefinition* RewardBalancingData::GetReward(std::string_view rewardID) const
{
    return Find(&RewardDefinition::m_rewardID, rewardID);
}

} // namespace Game
