/*
 * Runs the store tab: entering it is tracked, refreshes the coin chests and, while NUFManager is
 * at FIRST_MENU, starts a tutorial in two steps. The first points at the coins; a click on the
 * dark layer leads to the second, which points at the first chest. Leaving tells the currency
 * manager that the store has closed.
 */
#include "game/screens/store/StorePopup.h"

#include "engine/objects/Values.h"
#include "game/economy/Economy.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/player/NUFManager.h"
#include "game/screens/store/ChestCards.h"
#include "packages/tutorial/view/TutorialViewController.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<StorePopup> s_type;
} // namespace

Engine::Task<> StorePopup::OnEnter(Flow::FlowContext& context)
{
    // Without a context the visit counts as the player's own wish.
    const auto* wish = context.UserDataOrNull<IContext>();
    Game().m_live.m_analytics.MenuTracking(wish && wish->StorePopup_Forced(), RIROAnalytics::TrackedMenu::StoreMenu);
    UIRefreshCallbacks::OnMainMenuRefresh().Raise();
    if (NUFManager::GetCurrentPart() == NUFManager::FIRST_MENU)
    {
        ShowCoinTutorial();
        Game().m_live.m_analytics.FunnelNufEvent(FunnelStep::EnteredStoreFirstCrate);
    }
    // Coin cards don't refresh when enabled, unlike the free one.
    for (CoinChestUI* chest : GetGameObject().GetComponentsInChildren<CoinChestUI>(true))
        chest->Refresh();
    return RIROPopup::OnEnter(context);
}

Engine::Task<> StorePopup::OnExit(Flow::FlowContext& /*context*/)
{
    Game().m_economy.m_currency.OnStoreClosed();
    co_return;
}

void StorePopup::OnRestoreButtonPressed()
{
    Game().m_live.m_store.RestorePurchases(false).Forget();
}

void StorePopup::ShowCoinTutorial()
{
    Tutorial::TutorialViewController& tutorial = Game().m_tutorial;
    tutorial.Darkenator().Show("Coins", -1, Tutorial::TargetShape::Box, false, true);
    tutorial.CentredText().Show("Coins", -1, "nuf.coins", false);
    // The handler may outlast the popup, so it holds a Ref and checks it, rather than a bare this.
    tutorial.Darkenator().AddOnClickHandler(
        [store = Engine::Ref<StorePopup>(this)]
        {
            if (store)
                store->OnCoinTutorialClicked();
        });
}

void StorePopup::OnCoinTutorialClicked() const
{
    // Has to come first, or it would hide the second step's darkening as well.
    Game().m_tutorial.HideAll();
    Game().m_tutorial.Darkenator().Show("FirstChest", -1, Tutorial::TargetShape::Box, true, false);
}

void StorePopup::Describe(Engine::TypeBuilder<StorePopup>& type)
{
    type.Base<RIROPopup>();
    type.Method<&StorePopup::OnRestoreButtonPressed>("_OnRestoreButtonPressed");
}

} // namespace Game
