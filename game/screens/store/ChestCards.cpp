/*
 * Draws the store's two kinds of chest card and opens the ChestInfoPopup for the one that is
 * pressed. A coin card waits for its owner to call Refresh, which looks the chest up and keeps the
 * definition for a later press. A free card keeps itself up to date through a timer while it is
 * enabled, and asks the chest manager anew on each refresh and press. Both reach the game's
 * services through the popup around them.
 */
#include "game/screens/store/ChestCards.h"

#include "engine/objects/Values.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/ButtonContents.h"
#include "game/interface/widgets/TimeLeft.h"
#include "game/interface/widgets/VideoState.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/profile/RIROSave.h"
#include "packages/ui/timer/TimerManager.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<CoinChestUI> s_coinChest;
const Engine::RegisteredType<FreeChestUI> s_freeChest;

// On one line, wherever the sentence around it breaks.
std::string Unbroken(std::string time)
{
    // A no-break space holds no plain blank, so each pass leaves one fewer and the loop ends: "2h
    // 5m" takes one pass, and the second search finds nothing.
    for (std::size_t blank = 0; (blank = time.find(' ')) != std::string::npos;)
        time.replace(blank, 1, "\u00A0");
    return time;
}

} // namespace

// ---- For coins ------------------------------------------------------------------------------------------------------

void CoinChestUI::Refresh()
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    CurrencyManager& currency = game.m_economy.m_currency;
    m_chestDefinition = game.m_balancing.Get<ChestBalancingData>().GetChest(m_chestID);
    // An unknown ID gives null, which disables the button and leaves its former content as it was.
    m_button->SetInteractable(m_chestDefinition);
    if (!m_chestDefinition)
        return;
    // Having exactly the price is enough: 100 coins for a chest of 100 give the CTA look, 99 the
    // default one. The coins don't decide whether the button can be pressed.
    const bool suffices = currency.Coins() >= m_chestDefinition->m_price;
    m_button->SetContent(SuperButtonTextCoinContent(m_chestDefinition->m_price));
    m_button->SetButtonType(suffices ? UI::SuperButtonType::CTA : UI::SuperButtonType::Default);
    m_button->SetContent(SuperButtonBadgeContent(
        currency.ShouldBadgeChest(m_chestID) ? SuperButtonBadgeContent::Type::Exclamation
                                             : SuperButtonBadgeContent::Type::Off));
}

// Passes on what the last Refresh found, so Refresh has to come first.
void CoinChestUI::ShowChest()
{
    RIROPopup::Of(*this).OpenPopup("ChestInfoPopup", ChestInfo{m_chestDefinition});
}

// ---- For free -------------------------------------------------------------------------------------------------------

void FreeChestUI::OnEnable()
{
    m_impressionShown = false;
    UI::TimerManager::Instance()->RegisterTimer(
        *this,
        [this]
        {
            Refresh();
            return true;
        });
    Refresh();
}

void FreeChestUI::OnDisable()
{
    // The timer's callback holds a bare this, so it must not outlast the card.
    UI::TimerManager::Instance()->UnregisterTimer(*this);
}

void FreeChestUI::Refresh()
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const ChestTracker& tracker = game.m_economy.m_chests.FreeChest()->Tracker();
    const bool isReady = tracker.HasCompleted();
    m_button->SetButtonType(isReady ? UI::SuperButtonType::CTA : UI::SuperButtonType::Default);
    if (isReady)
    {
        m_button->SetContent(SuperButtonLocalisedTextContent("store.get_now"));
        m_button->SetContent(SuperButtonBadgeContent(SuperButtonBadgeContent::Type::Exclamation));
        ShowVideoState(*m_button, game.m_live.m_advertising.IsVideoReady(RIROAdvertising::REWARDED_VIDEO_PLACEMENT_ID));
        RememberSeen();
    }
    else
    {
        m_button->SetContent(
            SuperButtonLocalisedTextContent("store.next_in", {Unbroken(TimeLeft(tracker.TimeRemaining()))}));
        // The same button serves both states; without this the ready state's badge would stay
        // beside the countdown.
        m_button->UnsetContent<SuperButtonBadgeContent>();
        m_button->UnsetContent<SuperButtonLocalisedSubtextContent>();
        m_button->SetInteractable(false);
    }
}

// Called on every refresh while the chest is ready, but the flag lets just the first one after
// enabling report and store the time.
void FreeChestUI::RememberSeen()
{
    if (std::exchange(m_impressionShown, true))
        return;
    RIROPopup::Of(*this).Game().m_live.m_analytics.FreeChest(RIROAnalytics::CountType::Impression);
    RIROSave::FreeChestLastSeen.Set(Utils::GetServerTime());
}

void FreeChestUI::OnButtonPressed()
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const ChestManager::Chest& chest = game.m_economy.m_chests.FreeChest();
    RIROPopup::Of(*this).OpenPopup(
        "ChestInfoPopup", ChestInfo{
                              game.m_balancing.Get<ChestBalancingData>().GetChest(chest->ChestID()), chest,
                              ChestInfo::ChestState::AdReward});
}

void CoinChestUI::Describe(Engine::TypeBuilder<CoinChestUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&CoinChestUI::m_button, &CoinChestUI::m_chestID>();
    type.Method<&CoinChestUI::ShowChest>("ShowChest");
}

void FreeChestUI::Describe(Engine::TypeBuilder<FreeChestUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&FreeChestUI::m_button>();
    type.Method<&FreeChestUI::OnButtonPressed>("_OnButtonPressed");
}

} // namespace Game
