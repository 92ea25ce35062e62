#pragma once

#include "game/economy/RewardInstance.h"
#include "packages/ui/composites/AInformationComposite.h"

namespace Game
{

// Shows one prize of a reward.
class IRewardPosition : public UI::IInformationView<RewardInstance>
{
public:
    int m_rewardIndex = 0;

    // Rewards without so many prizes are passed over.
    void Show(const RewardInstance& reward) final
    {
        if (std::size_t(m_rewardIndex) < reward.GetPrizes().size())
            ShowPrize(reward.GetPrizes()[std::size_t(m_rewardIndex)]);
    }

protected:
    virtual void ShowPrize(const PrizeInstance& prize) = 0;
};

} // namespace Game
