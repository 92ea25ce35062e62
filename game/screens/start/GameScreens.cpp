#include "game/screens/start/GameScreens.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "game/audio/AudioManager.h"
#include "game/customization/VisualDataManager.h"
#include "game/data/BalancingManager.h"
#include "game/economy/IconVisualsData.h"
#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/interface/EnableInputScope.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/InputManager.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/PrivacyLinks.h"
#include "game/interface/RIRODarkenator.h"
#include "game/match/GameModeManager.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/BoostManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/screens/start/RIROForceUpgradeHandler.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/tutorial/view/TutorialViewController.h"
#include "packages/ui/layout/PhysicalSizes.h"
#include "packages/ui/text/LanguageComponents.h"

namespace Game
{

using Engine::GameObject;

namespace
{

// What lies over all screens.
template<class T>
T& OpenAlways(std::string_view name)
{
    T& opened = Engine::Instantiate(*Engine::LoadResource<T>(name));
    KeepOnLoad(opened.GetGameObject());
    return opened;
}

void OpenInput()
{
    OpenAlways<RIRODarkenator>("Interface/Darkenator");
    GameObject& input = GameObject::Create("Input");
    input.AddComponent<InputManager>().m_eventSystem = &input.AddComponent<Engine::EventSystem>();
    input.AddComponent<UI::DPIDragThreshold>();
}

void HandleForcedUpgrades(GenericMessagePopup& messages, const LocalPlayer& player)
{
    auto& upgrades = GameObject::Create("ForceUpgrade").AddComponent<RIROForceUpgradeHandler>();
    KeepOnLoad(upgrades.GetGameObject());
    upgrades.m_messages = &messages;
    upgrades.m_player = &player;
}

} // namespace

void GameScreens::Open(RiroGame& game)
{
    Core::ConfigManager::Instance().SetConfig(*Engine::LoadResource<UI::GlobalFontList>("GlobalFontList"));
    OpenAlways<UI::LanguageGlobalFontSwitcher>("Interface/LanguageFonts");
    OpenInput();
    auto& pools = GameObject::Create("Pools").AddComponent<Core::ObjectPoolManager>();
    const GameManagers& managers = game.Managers();
    m_stage.Follow(
        managers.m_simulation,
        {managers.m_game, managers.m_leaderboard, managers.m_players, managers.m_visuals, pools});
    m_stage.m_loadingScreen = &OpenAlways<LoadingScreenUI>("Interface/LoadingScreen");
    m_messages = &OpenAlways<GenericMessagePopup>("Interface/Message");
    HandleForcedUpgrades(*m_messages, game.Player());
    OfferServices(game);
    StartFlow(game);
    TellOfFullDisk().Forget();
}

void GameScreens::OfferServices(RiroGame& game)
{
    auto& tutorial = OpenAlways<Tutorial::TutorialViewController>("Interface/Tutorial/Overlay");
    m_rating.emplace(game.Managers().m_balancing, tutorial, game.Managers().m_live.m_analytics);
    m_services.emplace(ScreenServices{
        {game.Managers()},
        m_stage,
        *m_stage.m_loadingScreen,
        *m_messages,
        tutorial,
        *Engine::LoadResource<IconVisualsData>("IconVisualsData"),
        *m_rating});
    m_services->m_visuals.m_iconVisuals = &m_services->m_icons;
}

void GameScreens::StartFlow(RiroGame& game)
{
    GameObject& object = GameObject::CreateDetached("Flow");
    m_flow = &object.AddComponent<RIROFlowManager>();
    m_flow->m_services = &*m_services;
    m_flow->m_startManagers = [&game](auto onProgress) { return game.StartManagers(std::move(onProgress)); };
    m_flow->m_firstRoom = std::exchange(m_firstRoom, std::nullopt);
    m_flow->m_flowMachine = Engine::LoadResource<Flow::FlowMachine>("Flow");
    m_flow->m_initialState = {{.m_state = "MainMenu"}};
    m_resets.emplace(game, *m_flow);
    object.Place(Engine::SceneList::Current().Active());
    m_services->m_tutorial.Follow(*m_flow);
}

std::string GameScreens::State() const
{
    const Flow::FlowState* active = m_flow->ActiveState();
    if (!active || m_flow->IsTransitioning())
        return {};
    return active->Name() == "ToyUI" ? std::string(Engine::EnumToText(m_services->m_game.CurrentStage()))
                                     : active->Name();
}

// Once each time, and not during a match.
Engine::Task<> GameScreens::TellOfFullDisk()
{
    for (;;)
    {
        co_await Engine::Until(
            [this] { return RIROSave::IsDiskFull() && IsSettled() && !m_services->m_realtime.Layer().IsConnected(); });
        GenericMessagePopup::Context message{"errors.disk_full_title", "errors.disk_full_text"};
        message.m_buttons = {{"BUTTON_OK"}};
        message.m_isOver = [] { return !RIROSave::IsDiskFull(); };
        co_await m_messages->ShowAsync(std::move(message));
        co_await Engine::Until([] { return !RIROSave::IsDiskFull(); });
    }
}

Engine::Task<bool> GameScreens::ShowIssue(ConnectionIssue issue)
{
    return m_messages->ShowConnectionIssue(issue);
}

IConnectionScreens::InputBlock GameScreens::BlockInput(std::string_view reason, bool showLoadingSpinner)
{
    return std::make_shared<EnableInputScope>(false, reason, showLoadingSpinner, 0.0F);
}

void GameScreens::Open(std::string trigger, Flow::UserData context)
{
    m_flow->Popups().Add({std::move(trigger), std::move(context)});
}

bool GameScreens::AreReady() const
{
    return !m_flow->IsTransitioning() && !m_flow->ActiveState()->ParentDynamicState() && m_flow->Popups().IsEmpty();
}

Engine::Task<Privacy::ConsentFlowResult> GameScreens::DoConsentFlow(Privacy::ConsentContext context)
{
    GenericMessagePopup::Context question{"consent.title", "consent.text", std::move(context.m_localisedBodyText)};
    question.m_headerText = std::move(context.m_localisedHeaderText);
    question.m_links = PrivacyLinks(m_services->m_live.m_consent);
    question.m_buttons = {{"consent.decline", false}, {"consent.accept", true}};
    co_return co_await m_messages->ShowAsync(std::move(question)) ? Privacy::ConsentFlowResult::Accepted
                                                                  : Privacy::ConsentFlowResult::Declined;
}

bool GameScreens::IsSettled() const
{
    return m_flow->m_hasStarted && !m_stage.m_loadingScreen->ShowingLoadingScreen();
}

// What guides new players isn't to be broken off, but for the first match: nothing is won there yet.
bool GameScreens::CanAskForSave() const
{
    const int part = NUFManager::GetCurrentPart();
    const bool isGuided = m_services->m_realtime.Layer().IsConnected() &&
                          m_services->m_simulation.State().m_mode == GameMode::NUF && part != NUFManager::FIRST_GAME;
    return IsSettled() && AreReady() && !isGuided && part != NUFManager::FIRST_MENU &&
           !m_services->m_tutorial.AnyVisible();
}

// Only in the menus: the screens of a match stay for a while after its end, behind an advert, say, and take with them
// what opens there. New players get to know the first menu with the coins that they need there.
bool GameScreens::IsQuiet() const
{
    if (!CanAskForSave() || NUFManager::GetCurrentPart() <= NUFManager::FIRST_MENU)
        return false;
    Flow::FlowState& active = *m_flow->ActiveState();
    return active.IsTargetOrDescendant(*active.Root().FindState("TitleFrame"));
}

// Nobody loses anything in the first match, or where they still wait for strangers.
bool GameScreens::CanStartAnew() const
{
    const GameState& match = m_services->m_simulation.State();
    const bool isFirst = match.m_mode == GameMode::NUF;
    const bool isWaiting = match.m_mode != GameMode::FriendsBestOf && match.m_phase == GamePhase::Lobby;
    const bool isAlone = !m_services->m_realtime.Layer().IsConnected();
    return CanAskForSave() && (isAlone || isFirst || isWaiting);
}

void GameScreens::AskForSave(CloudConflictData question)
{
    m_flow->ReliableTriggerWithContext("CloudConflict", std::move(question)); // Whoever asks does so again.
}

Engine::Task<> GameScreens::CoveredStage::ShowLoadingScreen(bool animated)
{
    if (animated)
        return m_loadingScreen->ShowAsync();
    m_loadingScreen->ShowInstant();
    return MatchStage::ShowLoadingScreen(animated);
}

Engine::Task<> GameScreens::CoveredStage::HideLoadingScreen()
{
    return m_loadingScreen->HideAsync();
}

} // namespace Game
