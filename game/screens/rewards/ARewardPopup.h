#pragma once

#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/CurrencyDisplayUI.h"
#include "game/screens/rewards/RewardUI.h"

namespace Game
{

// The base of popups that show a reward. Its prizes are in the profile already; whoever leaves early loses nothing. New
// items are announced when the popup has gone.
class ARewardPopup : public RIROPopup, public Flow::IStateExitHandler
{
public:
    Engine::Task<> OnExit(Flow::FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<ARewardPopup>& type);

protected:
    // Makes the prizes' views. The counter begins with what the player had before.
    void SetupUI(const RewardInstance& reward) const;

    Engine::Ref<RewardInformationComposite> m_informationComposite;
    Engine::Ref<RewardUI> m_rewardUI;
    Engine::Ref<CurrencyDisplayUI> m_coinDisplay;
};

} // namespace Game
