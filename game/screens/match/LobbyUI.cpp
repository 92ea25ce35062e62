#include "game/screens/match/LobbyUI.h"

#include "engine/objects/Values.h"
#include "game/followers/GameManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RIROPlayerManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LobbyUI> s_type;
} // namespace

Engine::Task<> LobbyUI::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    m_context = context.GetUserData<ToyRoomController::JoinRoomContext>();
    m_simulationUpdated = {Game().m_game.OnSimulationUpdated(), [this] { SimulationUpdated(); }};
    m_backKey = {
        Flow().OnBackKey(), [this]
        {
            if (Flow().ActiveState()->Name() == "LobbyUI")
                OnLeaveButtonPressed();
        }};
    ShowPlayers();
}

void LobbyUI::OnDestroy()
{
    m_simulationUpdated.Reset();
    m_backKey.Reset();
}

void LobbyUI::SimulationUpdated()
{
    ShowPlayers();
    const GamePhase phase = Game().m_game.CurrentState();
    if (std::exchange(m_cachePhase, phase) == phase)
        return;
    if (phase == GamePhase::Lobby)
        Game().m_loadingScreen.HideAsync().Forget();
    else
        HandOver().Forget();
}

void LobbyUI::ShowPlayers()
{
    const auto seconds = std::max(std::int64_t(Game().m_game.SecondsUntilNextPhase()), std::int64_t(0));
    if (std::exchange(m_shownSeconds, seconds) != seconds)
        m_startsIn->UpdateParameters({seconds});

    std::vector<ListedPlayer> players(Game().m_simulation.GetMatch().Balls().size());
    for (const auto& player : Game().m_players.Players())
        if (player->m_playerSlot != RIROPlayer::NoSlot)
            players[std::size_t(player->m_playerSlot)] = {player->m_alias, player->m_playerSlot, player->m_isLocal};
    std::ranges::stable_partition(players, [](const ListedPlayer& player) { return player.m_slot >= 0; });
    if (m_players != players)
        m_leaderboard->Show(m_players = players);
}

Engine::Task<> LobbyUI::HandOver()
{
    m_simulationUpdated.Reset();
    co_await Game().m_loadingScreen.ShowAsync();
    Flow().ReliableTriggerWithContext("ToyUI", m_context);
}

void LobbyUI::Describe(Engine::TypeBuilder<LobbyUI>& type)
{
    type.Base<RIROPopup>();
    type.Field<&LobbyUI::m_leaderboard>("m_leaderboard");
    type.Field<&LobbyUI::m_startsIn>("m_startsIn");
    type.Method<&LobbyUI::OnLeaveButtonPressed>("_OnLeaveButtonPressed");
}

} // namespace Game
