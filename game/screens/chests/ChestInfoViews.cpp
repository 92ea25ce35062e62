/*
 * Fills in the texts and buttons that describe a chest, each from the ChestInfo given to its Show.
 * Prices, coins, times and video readiness are read afresh on each call, so a repeated Show keeps
 * them current. Several views return early when the chest has no instance or isn't in their state,
 * and then leave what they showed before; the popup's groups decide which of the buttons can be
 * seen.
 */
#include "game/screens/chests/ChestInfoViews.h"

#include "engine/objects/Values.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/ButtonContents.h"
#include "game/interface/widgets/TimeLeft.h"
#include "game/interface/widgets/VideoState.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<ChestTimerComponent> s_timer;
const Engine::RegisteredType<ChestCoinGuaranteedComponent> s_guaranteed;
const Engine::RegisteredType<ChestTotalTimeComponent> s_totalTime;
const Engine::RegisteredType<ChestPurchaseComponent> s_purchase;
const Engine::RegisteredType<ChestCoinSpendComponent> s_coinSpend;
const Engine::RegisteredType<ChestRemoveTimeComponent> s_removeTime;
const Engine::RegisteredType<FreeChestVideoComponent> s_freeVideo;

using VideoState = RIROAdvertising::VideoState;

bool IsRunning(const ChestInfo& chest)
{
    // A chest that is for sale has no instance, and counts as not running.
    return chest.m_instance && chest.m_instance->Tracker().IsRunning();
}

VideoState RewardedVideo(const ScreenServices& game)
{
    return game.m_live.m_advertising.IsVideoReady(RIROAdvertising::REWARDED_VIDEO_PLACEMENT_ID);
}

} // namespace

// ---- Texts ----------------------------------------------------------------------------------------------------------

void ChestTimerComponent::Show(const ChestInfo& chest)
{
    if (IsRunning(chest))
        m_localisedText->UpdateParameters({TimeLeft(chest.m_instance->Tracker().TimeRemaining())});
}

void ChestCoinGuaranteedComponent::Show(const ChestInfo& chest)
{
    const bool isForSale = chest.m_definition && chest.m_definition->m_chestID.starts_with("coin_chest_");
    const auto& rewards = RIROPopup::Of(*this).Game().m_balancing.Get<RewardBalancingData>();
    const RewardDefinition* reward = isForSale ? rewards.GetReward(chest.m_definition->m_rewardID) : nullptr;
    // Hidden for chests whose ID has another beginning, and for those whose reward isn't found.
    // Past the return below, both the definition and the reward are there.
    GetGameObject().SetActive(reward);
    if (!reward)
        return;
    // Adds up the least amounts, as only those are certain. Two matching prizes of 10-20 and 5-5
    // give 15. A prize counts only if both of its data fields name the same rarity, so one that
    // spans two rarities is left out.
    const auto copies = [reward](CustomizationRarity rarity)
    {
        std::int64_t sum = 0;
        for (const PrizeDefinition& prize : reward->m_prizes)
            if (prize.m_type == PrizeType::Duplicate && prize.m_prizeData == int(rarity) &&
                prize.m_prizeSecondaryData == int(rarity))
                sum += prize.m_minQuantity;
        return sum;
    };
    // The key is built from the chest's ID, so each chest for sale needs a text of its own. The
    // numbers go in as rare, epic and legendary, an order the texts rely on.
    m_localiseText->SetText(
        "store." + chest.m_definition->m_chestID + "_desc",
        {copies(CustomizationRarity::Rare), copies(CustomizationRarity::Epic), copies(CustomizationRarity::Legendary)});
}

// ---- Buttons --------------------------------------------------------------------------------------------------------

void ChestTotalTimeComponent::Show(const ChestInfo& chest)
{
    // The whole duration, not what remains, since this button is for a timer that hasn't been
    // started.
    if (chest.m_instance)
        m_button->SetContent(
            SuperButtonLocalisedSubtextContent(m_unlockKey, {ShortTime(chest.m_instance->Tracker().GetTotalTime())}));
}

void ChestPurchaseComponent::Show(const ChestInfo& chest)
{
    if (chest.m_definition)
        m_button->SetContent(SuperButtonTextCoinContent(chest.m_definition->m_price));
}

void ChestCoinSpendComponent::Show(const ChestInfo& chest)
{
    if (!IsRunning(chest))
        return;
    const Economy& economy = RIROPopup::Of(*this).Game().m_economy;
    const std::int64_t price = economy.m_chests.PriceToOpenNow(*chest.m_instance);
    // With a price of 50 and 30 coins, the price still shows, but with the text for insufficient
    // funds and a button that can't be pressed. At a price of 0 even an empty purse suffices, and
    // the text for opening now takes the price's place.
    const bool suffices = economy.m_currency.Coins() >= price;
    m_button->SetContent(
        price > 0 ? SuperButtonLocalisedTextContent(m_coinKey, {std::to_string(price)})
                  : SuperButtonLocalisedTextContent(m_openNowKey));
    m_button->SetContent(SuperButtonLocalisedSubtextContent(suffices ? m_spendCoinsKey : m_insufficientFundsKey));
    m_button->SetInteractable(suffices);
}

void ChestRemoveTimeComponent::Show(const ChestInfo& chest)
{
    if (!IsRunning(chest))
        return;
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const auto& settings = game.m_balancing.GetSettings<TimerSettings>();
    const std::chrono::seconds reduction(settings.m_timeReducedPerAd);
    // Once the chest opens for nothing, a video would gain the player nothing, so the whole object
    // is hidden.
    GetGameObject().SetActive(game.m_economy.m_chests.PriceToOpenNow(*chest.m_instance) > 0);
    m_button->SetContent(
        chest.m_instance->Tracker().TimeRemaining() < reduction
            ? SuperButtonLocalisedTextContent(m_unlockNowKey)
            : SuperButtonLocalisedTextContent(m_removeTimeKey, {ShortTime(reduction)}));
    // If the chest's time can't be decreased, the button gets None without asking whether a video
    // is ready.
    ShowVideoState(*m_button, chest.m_instance->CanDecreaseTime(settings) ? RewardedVideo(game) : VideoState::None);
}

void FreeChestVideoComponent::Show(const ChestInfo& chest)
{
    // The same kind of video as for shortening a timer, but asked for only when the popup shows
    // the free chest.
    if (chest.m_state == ChestInfo::ChestState::AdReward)
        ShowVideoState(*m_button, RewardedVideo(RIROPopup::Of(*this).Game()));
}

// ---- Fields ---------------------------------------------------------------------------------------------------------

void ChestTimerComponent::Describe(Engine::TypeBuilder<ChestTimerComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestTimerComponent::m_localisedText>();
}

void ChestCoinGuaranteedComponent::Describe(Engine::TypeBuilder<ChestCoinGuaranteedComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestCoinGuaranteedComponent::m_localiseText>();
}

// The button is described once here and reaches the derived views through Base, so they list only
// their own keys.
void AChestButtonComponent::Describe(Engine::TypeBuilder<AChestButtonComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&AChestButtonComponent::m_button>();
}

void ChestTotalTimeComponent::Describe(Engine::TypeBuilder<ChestTotalTimeComponent>& type)
{
    type.Base<AChestButtonComponent>();
    // Unlike the keys of the other buttons, this one has no default in the class, and is empty
    // unless the field is filled.
    type.Fields<&ChestTotalTimeComponent::m_unlockKey>();
}

void ChestCoinSpendComponent::Describe(Engine::TypeBuilder<ChestCoinSpendComponent>& type)
{
    type.Base<AChestButtonComponent>();
    type.Fields<
        &ChestCoinSpendComponent::m_coinKey, &ChestCoinSpendComponent::m_insufficientFundsKey,
        &ChestCoinSpendComponent::m_spendCoinsKey, &ChestCoinSpendComponent::m_openNowKey>();
}

void ChestRemoveTimeComponent::Describe(Engine::TypeBuilder<ChestRemoveTimeComponent>& type)
{
    type.Base<AChestButtonComponent>();
    type.Fields<&ChestRemoveTimeComponent::m_removeTimeKey, &ChestRemoveTimeComponent::m_unlockNowKey>();
}

} // namespace Game
