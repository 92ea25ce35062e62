#include "game/screens/rewards/ARewardPopup.h"

#include "engine/objects/Values.h"
#include "game/customization/CustomizationUtils.h"
#include "game/economy/Economy.h"

namespace Game
{

void ARewardPopup::SetupUI(const RewardInstance& reward) const
{
    m_rewardUI->Initialise(int(reward.GetPrizes().size()));
    m_informationComposite->Show(reward);
    m_coinDisplay->SetCurrentValue(Game().m_economy.m_currency.Coins() - reward.TotalCoinValue());
}

Engine::Task<> ARewardPopup::OnExit(Flow::FlowContext& /*context*/)
{
    const std::vector<Customization> items = CustomizationUtils::TakeNewCustomizations();
    if (!items.empty())
        Flow().Popups().Add({"CustomizationUnlockedPopup", items});
    co_return;
}

void ARewardPopup::Describe(Engine::TypeBuilder<ARewardPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&ARewardPopup::m_informationComposite, &ARewardPopup::m_rewardUI, &ARewardPopup::m_coinDisplay>();
}

} // namespace Game
