#pragma once

#include "game/data/BalancingTable.h"
#include "game/utils/Enumerations.h"

namespace Game
{

// One line of a reward, from which prizes are rolled. What the data means depends on the type:
//
//                  PrizeData                              SecondaryData
//     Customisation   the CustomizationType, -1 for any      the item's id, -1 for any
//     Duplicate       the lowest CustomizationRarity         the highest
//     Boost           0 Speed, 1 Wings, 2 Bounce, -1 any
struct PrizeDefinition
{
    PrizeType m_type = PrizeType::Boost;
    std::int32_t m_prizeData = 0;
    std::int32_t m_prizeSecondaryData = 0;
    std::int32_t m_minQuantity = 0;
    std::int32_t m_maxQuantity = 0; // Included.
    float m_weighting = 0;

    // Whether there is such a prize at all. Which cosmetic items there are stands elsewhere.
    bool IsKnown() const;

    void Visit(Engine::Archive& archive);
};

struct RewardDefinition : BalancingRow
{
    std::string m_rewardID;
    std::vector<PrizeDefinition> m_prizes;

    bool HasPrizes(PrizeType type) const;
    // Only the cosmetic items, which a player can't lose; as a reward without an id.
    RewardDefinition GetNonConsumableRewards() const;

    void Visit(Engine::Archive& archive);
    const std::string& SortKey() const { return m_rewardID; }
};

class RewardBalancingData : public BalancingTable<RewardDefinition>
{
public:
    static constexpr std::string_view NAME = "Rewards";
    // Behind a reward's id: what buyers of it have got before it was changed. Only items count there.
    static constexpr std::string_view FORMER = "_former";

    // Null for an unknown id.
    const RewardDefinition* GetReward(std::string_view rewardID) const;
    std::vector<std::string> GetAllIds() const { return Distinct(&RewardDefinition::m_rewardID); }
};

} // namespace Game
