#include "game/screens/match/LobbyUI.h"

#include "engine/objects/Values.h"
#include "game/followers/GameManager.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/screens/menu/JoinFriendsContext.h"
#include "packages/tutorial/view/TutorialViewController.h"

#include <algorithm>

namespace Game
{

namespace
{

const Engine::RegisteredType<LobbyUI> s_type;

constexpr std::int64_t LongestCountdown = 30; // Friends have all the time that they need.

// Opens the way to friends where the code is sent.
struct SendCodeContext : IJoinFriendsContext
{
    bool JoinFriendsPopup_Forced() const override { return false; }
    JoinFriendsState JoinFriendsPopup_State() const override { return JoinFriendsState::SendCode; }
};

// A match that starts since its room is full waits on when somebody turns out to have left before, and its own screens
// have nothing to show then. So the lobby stays until there is news of all players, but not for long.
bool HasStarted(RIROSimulation& simulation)
{
    constexpr Frame Patience{20};
    const Frame start = simulation.GetMatch().Time().ToFrames(simulation.State().m_currentPhaseStartFrame);
    return simulation.IsPhaseCertain() || simulation.Session()->CurrentFrameNumber() > start + Patience;
}

} // namespace

Engine::Task<> LobbyUI::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    m_context = context.GetUserData<ToyRoomController::JoinRoomContext>();
    m_leaderboard->Initialise(Game());
    m_emoteContainer->SetActive(RIROSave::EmotesEnabled.Get());

    m_simulationUpdated = {Game().m_game.OnSimulationUpdated(), [this] { SimulationUpdated(); }};
    Listen(Game().m_realtime.OnPostJoinedRoom(), [this] { Refresh(); });
    Listen(Game().m_realtime.OnPlayerDataUpdated(), [this](const RIROPlayerEvent&) { Refresh(); });
    // Who comes back may have had to load another level.
    Listen(
        Game().m_simulation.OnSimulationSynchronised(),
        [this]
        {
            if (m_isOpen && Game().m_simulation.State().m_phase == GamePhase::Lobby)
                Game().m_loadingScreen.HideAsync().Forget();
        });
    Listen(
        Flow().OnBackKey(),
        [this]
        {
            if (Flow().ActiveState()->Name() == "LobbyUI")
                OnLeaveButtonPressed();
        });
    SimulationUpdated();
    Refresh();
}

// The host of a room can change.
void LobbyUI::Refresh()
{
    const GameState& match = Game().m_simulation.State();
    Realtime::IRealtimeLayer& layer = Game().m_realtime.Layer();
    const bool hostStarts = GameModeManager::HostCanSkipLobby(match);
    const bool isHost = layer.GetLocalPlayer().m_isHost;
    m_title->SetKey(hostStarts ? "friends.title" : "lobby.title");
    m_startGameButton->GetGameObject().SetActive(hostStarts && isHost);
    const RIROPlayer* otherHost =
        layer.HasJoinedRoom() && !isHost ? Game().m_players.GetPlayerByID(layer.GetHostPlayer().m_id) : nullptr;
    m_hostStarts->GetGameObject().SetActive(hostStarts && otherHost);
    if (otherHost)
        m_hostStarts->UpdateParameters({UI::SmartTextParser::Escape(otherHost->m_alias)});

    m_roomCodeObject->SetActive(GameModeManager::RoomCodeVisible(match, true));
    m_roomCodeText->SetText(UI::SmartTextParser::Escape(layer.GetRoom().RoomName()));
    // The room may hold the places of others.
    const bool isAlone =
        std::ranges::count(layer.GetRoom().Players(), true, &Realtime::RealtimePlayer::m_isActive) <= 1;
    if (!isAlone) // Somebody has the code.
        Game().m_tutorial.HideAll();
    // The next step stands out. Alone nobody wins anything.
    m_inviteButton->SetButtonType(isAlone ? UI::SuperButtonType::CTA : UI::SuperButtonType::Default);
    m_startGameButton->SetButtonType(isAlone ? UI::SuperButtonType::Default : UI::SuperButtonType::CTA);
    m_startGameButton->GetTransform().SetLocalScale((isAlone ? 0.7F : 1) * Engine::Vector3::One);
}

void LobbyUI::SimulationUpdated()
{
    const GamePhase phase = Game().m_game.CurrentState();
    if (m_isOpen && phase == GamePhase::Lobby)
        m_leaderboard->Display(LeaderboardUI::LeaderboardUIType::Spectating);
    const std::int64_t seconds = Game().m_game.SecondsUntilNextPhase();
    if (phase > GamePhase::Lobby && !HasStarted(Game().m_simulation))
        return;
    // The next phase has a time of its own.
    if (phase == GamePhase::Lobby && std::exchange(m_shownSeconds, seconds) != seconds)
    {
        m_startsIn->UpdateParameters({seconds});
        m_startsIn->GetGameObject().SetActive(seconds <= LongestCountdown);
    }
    if (std::exchange(m_cachePhase, phase) == phase)
        return;
    if (phase == GamePhase::Lobby)
        Open().Forget();
    else if (phase != GamePhase::Undefined)
        HandOver().Forget();
}

Engine::Task<> LobbyUI::Open()
{
    co_await m_stage->Open(Game());
    m_isOpen = true;
    co_await Game().m_loadingScreen.HideAsync();
    const bool isAlone = Game().m_realtime.Layer().GetRoom().PlayerCount() == 1;
    if (!m_roomCodeObject->ActiveSelf() || !isAlone || NUFManager::ShareClicked.Get())
        co_return;
    Game().m_tutorial.Darkenator().Show("ShareButton", -1, Tutorial::TargetShape::Box, true, false);
    Game().m_tutorial.CentredText().Show("ShareButton", -1, "nuf.share.friends", false);
}

Engine::Task<> LobbyUI::HandOver()
{
    m_simulationUpdated.Reset();
    co_await Game().m_loadingScreen.ShowAsync();
    Flow().ReliableTriggerWithContext("ToyUI", m_context);
}

void LobbyUI::OnStartButtonPressed()
{
    Game().m_simulation.QueueHostEvent({.m_type = HostEventInput::EventType::SkipLobby});
}

void LobbyUI::OnSendLinkButtonPressed()
{
    Game().m_tutorial.HideAll();
    NUFManager::ShareClicked.Set(true);
    Flow().TriggerWithContext("JoinFriendsPopup", SendCodeContext());
}

void LobbyUI::Describe(Engine::TypeBuilder<LobbyUI>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &LobbyUI::m_stage, &LobbyUI::m_leaderboard, &LobbyUI::m_emoteContainer, &LobbyUI::m_startGameButton,
        &LobbyUI::m_inviteButton, &LobbyUI::m_hostStarts, &LobbyUI::m_roomCodeObject, &LobbyUI::m_roomCodeText,
        &LobbyUI::m_title, &LobbyUI::m_startsIn>();
    type.Method<&LobbyUI::OnLeaveButtonPressed>("_OnLeaveButtonPressed");
    type.Method<&LobbyUI::OnStartButtonPressed>("_OnStartButtonPressed");
    type.Method<&LobbyUI::OnSendLinkButtonPressed>("_OnSendLinkButtonPressed");
}

} // namespace Game
