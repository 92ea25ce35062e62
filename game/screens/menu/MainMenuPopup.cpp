#include "game/screens/menu/MainMenuPopup.h"

#include "engine/application/Application.h"
#include "engine/objects/Values.h"
#include "game/audio/AudioManager.h"
#include "game/economy/Economy.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/RateGameManager.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RIRONotificationsManager.h"
#include "game/offers/OfferManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/screens/settings/EnterNameContext.h"
#include "game/screens/store/StoreContext.h"
#include "packages/tutorial/view/TutorialViewController.h"

namespace Game
{

using Flow::InterruptFlowException;

namespace
{
const Engine::RegisteredType<MainMenuPopup> s_menu;
const Engine::RegisteredType<QuitPopup> s_quit;
const Engine::ApplicationState<Engine::Event<>> s_entered;

struct ForcedStoreContext : IStoreContext
{
    bool StorePopup_Forced() const override { return true; }
};

struct NameContext : IEnterNameContext
{
    explicit NameContext(bool continues) : m_continues(continues) {}
    bool EnterNamePopup_FillUserName() const override { return false; }
    bool EnterNamePopup_ContinueToGame() const override { return m_continues; }

    bool m_continues;
};

} // namespace

Engine::Event<>& MainMenuPopup::OnMainMenuEntered()
{
    return *s_entered;
}

// ---- Coming here ---------------------------------------------------------------------------------------------------

Engine::Task<> MainMenuPopup::OnEnter(Flow::FlowContext& context)
{
    const auto* wish = context.UserDataOrNull<IContext>();
    Game().m_loadingScreen.HideAsync().Forget();
    Game().m_audio.StartMusic(AudioManager::MusicType::MainMenu);
    if (Game().m_inbox)
        Game().m_inbox->RefreshMessages();
    m_playerName->SetText(UI::SmartTextParser::Escape(Game().m_realtime.m_localPlayer->Name()));
    m_storeHint->SetActive(false);
    UIRefreshCallbacks::OnMainMenuRefresh().Raise();

    const bool canBuy = NUFManager::GetNUFCompleted() && Game().m_economy.m_currency.ShouldBadgeStore();
    if (wish && wish->MainMenuPopup_FromToy() && canBuy)
        throw InterruptFlowException("Store", ForcedStoreContext());
    if (!CheckNUFState())
        ShowNews(wish && wish->MainMenuPopup_ShowRateGame());
    OnMainMenuEntered().Raise();
    co_return;
}

void MainMenuPopup::ShowNews(bool showRateGame) const
{
    OfferManager* offers = Game().m_offers;
    if (offers)
        offers->GiveOffers();
    if (!Flow().Popups().IsEmpty()) // One thing at a time. They lead back here.
        return;
    const bool isOffered = offers && offers->TryAutomaticallyShowOffer();
    if (isOffered || Game().m_economy.m_levels.HasUnseenRewards())
        return;
    if (Game().m_live.m_notifications.ShouldAskForPermissions())
        Flow().Popups().Add({"NotificationTurnOn"});
    else if (showRateGame)
        Game().m_rating.ShowRateGamePopup(Flow());
}

bool MainMenuPopup::IsNameMissing() const
{
    return !RIROSave::PlayerAskedForName.Get() && Game().m_realtime.m_localPlayer->Name().starts_with("Tavelu");
}

// ---- The first visits ----------------------------------------------------------------------------------------------

bool MainMenuPopup::CheckNUFState()
{
    constexpr int GamesBeforeFriends = 4;
    RIROAnalytics& analytics = Game().m_live.m_analytics;
    if (IsNameMissing() && Game().m_newUsers.NUFSkipped())
        throw InterruptFlowException("EnterNamePopup", NameContext(false));
    NUFManager::CountGamePlayed();

    switch (NUFManager::GetCurrentPart())
    {
    case NUFManager::FIRST_MENU:
        Game().m_newUsers.AddCoinsForFirstChest(); // The hint at the store says that they are enough.
        analytics.FunnelNufEvent(FunnelStep::MenuA);
        NUFHighlightStoreButton();
        return true;
    case NUFManager::SECOND_GAME:
        analytics.FunnelNufEvent(FunnelStep::ReturnToMenuA);
        return false;
    case NUFManager::SECOND_MENU:
        analytics.FunnelNufEvent(FunnelStep::MenuB);
        NUFManager::IncrementPartsCompleted();
        return false;
    default:
        if (NUFManager::FriendsModeViewed.Get() || RIROSave::TotalGamesPlayed.Get() <= GamesBeforeFriends ||
            IsSomethingOver())
            return false;
        HighlightFriendsButton();
        return true;
    }
}

// Or will be in a moment. It leads back here.
bool MainMenuPopup::IsSomethingOver() const
{
    return !Flow().Popups().IsEmpty() || Game().m_economy.m_levels.HasUnseenRewards();
}

void MainMenuPopup::NUFHighlightStoreButton() const
{
    constexpr float LookAround = 1.5F;
    if (IsSomethingOver())
        return;
    Game().m_tutorial.Darkenator().Show("StoreButton", -1, Tutorial::TargetShape::Box, true, false, LookAround);
    m_storeHint->SetActive(true);
}

void MainMenuPopup::HighlightFriendsButton()
{
    Game().m_tutorial.Darkenator().Show("FriendsButton", -1, Tutorial::TargetShape::Box, true, false);
    Game().m_tutorial.CentredText().Show("FriendsButton", -1, "nuf.friends", true);
    m_forceJoinGame = true;
}

// ---- Buttons -------------------------------------------------------------------------------------------------------

void MainMenuPopup::OnPlayButtonPressed()
{
    if (Game().m_loadingScreen.ShowingLoadingScreen()) // Once is enough.
        return;
    const int part = NUFManager::GetCurrentPart();
    if (NUFManager::GetNUFCompleted())
        Flow().CreatePublicRoom(GameMode::BestOf).Forget();
    else if (part == NUFManager::SECOND_GAME && IsNameMissing())
        Flow().TriggerWithContext("EnterNamePopup", NameContext(true));
    else if (part == NUFManager::SECOND_GAME)
        Flow().Trigger("TutorialPopup");
    else
        Flow().CreateGuidedMatch().Forget();
}

void MainMenuPopup::OnJoinGamePressed()
{
    Flow().TriggerWithContext("JoinFriendsPopup", JoinGameContext(m_forceJoinGame));
}

void MainMenuPopup::Describe(Engine::TypeBuilder<MainMenuPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&MainMenuPopup::m_playerName, &MainMenuPopup::m_storeHint>();
    type.Method<&MainMenuPopup::OnPlayButtonPressed>("_OnPlayButtonPressed");
    type.Method<&MainMenuPopup::OnJoinGamePressed>("_OnJoinGamePressed");
    type.Method<&MainMenuPopup::OnShareImagePress>("OnShareImagePress");
}

void QuitPopup::OnQuitButtonPressed()
{
    Engine::Application::RequestQuit();
}

void QuitPopup::Describe(Engine::TypeBuilder<QuitPopup>& type)
{
    type.Base<RIROPopup>();
    type.Method<&QuitPopup::OnQuitButtonPressed>("_OnQuitButtonPressed");
}

} // namespace Game
