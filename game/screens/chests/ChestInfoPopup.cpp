/*
 * Shows one chest and carries out what the player chooses to do with it: start its timer, open it,
 * buy it or watch a video for it. OnPush takes the ChestInfo, and UpdateUI then works out the
 * state, hands it to the views and switches the button groups, both on a timer and after actions
 * that leave the popup open. Opening and buying set m_isOpened, which ends the refreshing and
 * blocks further payment. The video rewards run in free functions that don't touch the popup.
 */
#include "game/screens/chests/ChestInfoPopup.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/liveservices/RIROAdvertising.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/player/NUFManager.h"
#include "game/store/PurchasePopups.h"
#include "packages/tutorial/view/TutorialViewController.h"
#include "packages/ui/timer/TimerManager.h"

namespace Game
{

using CountType = RIROAnalytics::CountType;
using Engine::Task;

namespace
{

const Engine::RegisteredType<ChestInfoPopup> s_type;

// These go on when the popup closes: who has watched a video gets what it was for.

Task<> ReduceTimerForVideo(const ScreenServices& game, ChestManager::Chest chest)
{
    LiveServices live = game.m_live;
    // At a price of 0 the video and the click are skipped, and the timer is reduced at once.
    // Otherwise a video that doesn't succeed ends the task before the conversion is counted.
    if (game.m_economy.m_chests.PriceToOpenNow(*chest) > 0) // It isn't worth a video otherwise.
    {
        live.m_analytics.SkipTimer(chest->ChestID(), CountType::Click);
        const std::string purpose = "SkipTimer~" + chest->ChestID();
        if (!co_await live.m_advertising.PlayVideo(purpose, RIROAdvertising::REWARDED_VIDEO_PLACEMENT_ID))
            co_return;
    }
    live.m_analytics.SkipTimer(chest->ChestID(), CountType::Conversion);
    game.m_economy.m_chests.ReduceChestTracker(chest, true);
}

Task<> AwardFreeChestForVideo(const ScreenServices& game)
{
    // Asked before the video, so that nobody watches one while the free chest is still on its
    // timer.
    if (!game.m_economy.m_chests.FreeChest()->Tracker().HasCompleted())
        co_return;
    LiveServices live = game.m_live;
    live.m_analytics.FreeChest(CountType::Click);
    if (!co_await live.m_advertising.PlayVideo("FreeSample~FreeChest", RIROAdvertising::REWARDED_VIDEO_PLACEMENT_ID))
        co_return;
    live.m_analytics.FreeChest(CountType::Conversion);
    game.m_economy.m_chests.AwardFreeChest();
}

} // namespace

// ---- What shows -----------------------------------------------------------------------------------------------------

Task<> ChestInfoPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    if (const auto* chest = context.UserDataOrNull<ChestInfo>())
        m_chestInfo = *chest;
    // The contents, the price and the payment all read the definition. Setting m_isOpened before
    // closing also keeps OnEnter from starting the tutorial and the buttons from opening or
    // buying.
    if (!m_chestInfo.m_definition)
    {
        m_isOpened = true;
        ClosePopup();
        co_return;
    }
    m_chestContentsGroup->InitializeUI(*m_chestInfo.m_definition);
    UpdateUI();
    // A timer can run out while the popup is open, and the refresh then brings the Completed group
    // without a press. The callback returns false once the chest has been opened.
    UI::TimerManager::Instance()->RegisterTimer(
        *this,
        [this]
        {
            if (!m_isOpened)
                UpdateUI();
            return !m_isOpened;
        });
    // The exit stays locked during the first purchase.
    m_exitButton->SetInteractable(!IsNUFPurchase());
}

Task<> ChestInfoPopup::OnEnter(Flow::FlowContext& context)
{
    if (IsNUFPurchase() && !m_isOpened)
        ShowContentsTutorial();
    return RIROPopup::OnEnter(context);
}

// The order of the tests matters. A chest without an instance is for sale, whatever state came
// with it. AdReward can't be told from the tracker, so it is kept from the state that was passed
// in, while the others are worked out anew each time. Blocked means that this chest's timer isn't
// running but another one is.
ChestInfoPopup::ChestState ChestInfoPopup::CurrentState() const
{
    if (!m_chestInfo.m_instance)
        return ChestState::Purchasable;
    if (m_chestInfo.m_state == ChestState::AdReward)
        return ChestState::AdReward;
    const ChestTracker& tracker = m_chestInfo.m_instance->Tracker();
    if (tracker.HasCompleted())
        return ChestState::Completed;
    if (tracker.IsRunning())
        return ChestState::Opening;
    return Game().m_economy.m_chests.HasRunningTracker() ? ChestState::Blocked : ChestState::Unopened;
}

void ChestInfoPopup::UpdateUI()
{
    // The state must be stored first, since both the views and the groups read it from
    // m_chestInfo.
    m_chestInfo.m_state = CurrentState();
    m_informationComposite->Show(m_chestInfo);
    ToggleUIVisibility();
}

void ChestInfoPopup::ToggleUIVisibility() const
{
    const std::pair<ChestState, const Group&> groups[] = {
        {ChestState::Unopened, m_startUnlockingGroup}, {ChestState::Opening, m_unlockingGroup},
        {ChestState::Blocked, m_alreadyOpeningGroup},  {ChestState::Completed, m_openGroup},
        {ChestState::Purchasable, m_purchasableGroup}, {ChestState::AdReward, m_watchAdGroup}};
    // An object listed in two groups would be set twice, and the later group in this table would
    // decide whether it shows.
    for (const auto& [state, group] : groups)
        for (const auto& object : group)
            object->SetActive(state == m_chestInfo.m_state);
}

// ---- The first chest ------------------------------------------------------------------------------------------------

bool ChestInfoPopup::IsNUFPurchase() const
{
    return !m_chestInfo.m_instance && NUFManager::GetCurrentPart() == NUFManager::FIRST_MENU;
}

// First the contents are pointed out with a text. A click on the darkened screen then leads to
// OnChestInfoClicked, which moves the highlight to the purchase.
void ChestInfoPopup::ShowContentsTutorial()
{
    Tutorial::TutorialViewController& tutorial = Game().m_tutorial;
    tutorial.HideAll();
    tutorial.Darkenator().Show("ChestInfo", -1, Tutorial::TargetShape::Box, false, true);
    tutorial.TargetedText().Show("ChestInfo", -1, "nuf.chest_contents", Tutorial::HighlightOrientation::Below);
    tutorial.Darkenator().AddOnClickHandler(
        [popup = Engine::Ref<ChestInfoPopup>(this)]
        {
            if (popup)
                popup->OnChestInfoClicked();
        });
}

void ChestInfoPopup::OnChestInfoClicked() const
{
    Game().m_tutorial.HideAll();
    Game().m_tutorial.Darkenator().Show("Purchase", -1, Tutorial::TargetShape::Box, true, false);
}

// ---- Buttons --------------------------------------------------------------------------------------------------------

void ChestInfoPopup::BeginChestTimer()
{
    Game().m_economy.m_chests.BeginTracker(m_chestInfo.m_instance);
    // UpdateUI replaces the start button with those of a running timer, so SpendCoins needs to
    // know when that happened.
    m_startTime = Engine::Clock::Current().UnscaledTime();
    UpdateUI();
}

void ChestInfoPopup::OpenChest()
{
    // Only the first call gets through, so a double press can't open the chest twice.
    if (std::exchange(m_isOpened, true))
        return;
    GiveWay();
    Game().m_economy.m_chests.OpenChestInstance(m_chestInfo.m_instance);
}

// Nobody pays for a chest that has already been opened, or that nothing is known to be in.
bool ChestInfoPopup::TryPay(std::int64_t price)
{
    const auto& rewards = Game().m_balancing.Get<RewardBalancingData>();
    // The spending comes last because it is the only test that changes anything: coins are taken
    // only after the other two have passed.
    return !m_isOpened && rewards.GetReward(m_chestInfo.m_definition->m_rewardID) &&
           Game().m_economy.m_currency.TrySpendValue(price, CurrencyTypes::PREMIUM);
}

void ChestInfoPopup::SpendCoins()
{
    constexpr double DoublePress = 0.5; // On the button that was there before.
    // With a timer started at 10.0, a press at 10.3 is ignored and one at 10.5 counts. If no timer
    // was started here, m_startTime is -1 and the wait is long over.
    if (Engine::Clock::Current().UnscaledTime() < m_startTime + DoublePress)
        return;
    const std::int64_t price = Game().m_economy.m_chests.PriceToOpenNow(*m_chestInfo.m_instance);
    // A price of 0 goes past TryPay, so the chest opens for nothing. A payment that fails leaves
    // the popup as it was.
    if (m_isOpened || (price > 0 && !TryPay(price)))
        return;
    // Coins() is read after the payment: with 120 coins and a price of 20, 100 is reported.
    Game().m_live.m_analytics.SpeedUpChest(
        ChestManager::ANXChestType(true, *m_chestInfo.m_definition), price, Game().m_economy.m_currency.Coins());
    // OpenChest sets m_isOpened itself. Setting it here beforehand would make that call return at
    // once, with the coins already spent.
    OpenChest();
}

void ChestInfoPopup::TryBuyChest()
{
    // TryPay refuses an opened chest too, but its refusal brings up the message below, which a
    // second press after a purchase must not do.
    if (m_isOpened)
        return;
    const ChestDefinition& chest = *m_chestInfo.m_definition;
    if (!TryPay(chest.m_price))
    {
        constexpr auto TooFewCoins = PurchaseMessageContext::PurchaseState::CoinFailure;
        Flow().TriggerWithContext("PurchaseMessagePopup", PurchaseMessageContext{TooFewCoins});
        return;
    }
    m_isOpened = true;
    GiveWay();
    // This has to be asked before the part is counted as completed, because the answer depends on
    // the current part.
    if (IsNUFPurchase())
    {
        Game().m_tutorial.HideAll();
        NUFManager::IncrementPartsCompleted();
        Game().m_live.m_analytics.FunnelNufEvent(FunnelStep::PurchaseFirstCrate);
    }
    const std::string type = ChestManager::ANXChestType(false, chest);
    Game().m_live.m_analytics.ChestPurchase(type, chest.m_price, Game().m_economy.m_currency.Coins());
    Game().m_economy.m_rewards.TryGiveRewards(
        chest.m_rewardID, {.m_source = "ChestOpen~" + type, .m_showsPopup = true, .m_chest = m_chestInfo});
}

// ---- Videos ---------------------------------------------------------------------------------------------------------

Task<> ChestInfoPopup::PlayVideo()
{
    // Both kinds of video share this flag, which is set before the first wait, so a second press
    // can't start another one meanwhile.
    if (std::exchange(m_isWatching, true))
        co_return;
    co_await ReduceTimerForVideo(Game(), m_chestInfo.m_instance);
    m_isWatching = false;
    UpdateUI();
}

Task<> ChestInfoPopup::PlayVideoFreeChest()
{
    if (std::exchange(m_isWatching, true))
        co_return;
    co_await AwardFreeChestForVideo(Game());
    m_isWatching = false;
    // After an abandoned video the free chest is still there to be had, and the popup stays for
    // another try.
    if (!Game().m_economy.m_chests.FreeChest()->Tracker().HasCompleted()) // It has been opened.
        GiveWay();
}

void ChestInfoPopup::Describe(Engine::TypeBuilder<ChestInfoPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &ChestInfoPopup::m_chestContentsGroup, &ChestInfoPopup::m_informationComposite, &ChestInfoPopup::m_exitButton,
        &ChestInfoPopup::m_startUnlockingGroup, &ChestInfoPopup::m_unlockingGroup,
        &ChestInfoPopup::m_alreadyOpeningGroup, &ChestInfoPopup::m_openGroup, &ChestInfoPopup::m_purchasableGroup,
        &ChestInfoPopup::m_watchAdGroup>();
    type.Method<&ChestInfoPopup::BeginChestTimer>("_BeginChestTimer");
    type.Method<&ChestInfoPopup::OpenChest>("_OpenChest");
    type.Method<&ChestInfoPopup::TryBuyChest>("_TryBuyChest");
    type.Method<&ChestInfoPopup::WatchAd>("_WatchAd");
    type.Method<&ChestInfoPopup::FreeChestAd>("_FreeChestAd");
    type.Method<&ChestInfoPopup::SpendCoins>("_SpendCoins");
}

} // namespace Game
