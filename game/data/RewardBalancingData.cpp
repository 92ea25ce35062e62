#include "game/data/RewardBalancingData.h"

namespace Game
{

void PrizeDefinition::ProcessData(DataSerialisation& data)
{
    data.ProcessValue("Type", m_type);
    data.ProcessValue("PrizeData", m_prizeData);
    data.ProcessValue("SecondaryData", m_prizeSecondaryData);
    data.ProcessValue("Min", m_minQuantity);
    data.ProcessValue("Max", m_maxQuantity);
    data.ProcessValue("Weight", m_weighting);
}

void RewardDefinition::ProcessData(DataSerialisation& data)
{
    data.ProcessValue("ID", m_rewardID);
    data.ProcessValue("prizes", m_prizes);
}

bool RewardDefinition::HasPrizes(PrizeType type) const
{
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
