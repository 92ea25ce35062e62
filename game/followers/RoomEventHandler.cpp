#include "game/followers/RoomEventHandler.h"

#include "game/match/GameModeManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/NUFManager.h"

namespace Game
{

void RoomEventHandler::OnSynchronised()
{
    m_events.clear(); // Of a match that was only watched.
    m_lastEvent.reset();
    if (!m_listener)
        m_listener = m_simulation.Session()->EventHandler().EventTriggered<RoomEvent>().Add(
            [this](int, SubFrame, RoomEvent event) { m_events.push_back(event); });
}

void RoomEventHandler::Tick()
{
    const bool isHost = m_realtime.Layer().GetLocalPlayer().m_isHost;
    if (!std::exchange(m_wasHost, isHost) && isHost && m_lastEvent)
        Apply(*m_lastEvent);
    for (const RoomEvent event : std::exchange(m_events, {}))
    {
        Apply(event);
        m_lastEvent = event;
    }
    if (m_simulation.State().m_mode == GameMode::NUF)
        FollowNewPlayer();
}

void RoomEventHandler::Apply(RoomEvent event) const
{
    // Seconds.
    constexpr int InPublicLobby = 2;
    constexpr int AmongFriends = 5 * 60; // Who sends them the code is away meanwhile. The server keeps nothing longer.

    Realtime::IRealtimeRoom& room = m_realtime.Layer().GetRoom();
    const Realtime::RealtimeConfig& config = m_realtime.RealtimeConfig();
    const GameState& state = m_simulation.State();
    const bool isAmongFriends = GameModeManager::RoomCodeVisible(state, true) && !room.IsVisible();
    switch (event)
    {
    case RoomEvent::LobbyOpened:
        room.SetPlayerTTL(isAmongFriends ? AmongFriends : InPublicLobby);
        room.SetRoomTTL(isAmongFriends ? AmongFriends : InPublicLobby);
        break;
    case RoomEvent::LobbyClosed:
        room.SetRoomOpen(GameModeManager::RoomOpenDuringPlay(state));
        room.SetPlayerTTL(isAmongFriends ? AmongFriends : config.m_reservePlayerSlotSeconds);
        room.SetRoomTTL(isAmongFriends ? AmongFriends : config.m_reserveRoomSeconds);
        break;
    case RoomEvent::FinalResultsOpen:
        room.SetRoomTTL(0);
        break;
    case RoomEvent::MatchEnded:
        m_realtime.Disconnect(Realtime::ErrorCode::ManualDisconnection);
        break;
    }
}

// Their first match is over when they have seen what it gave them.
void RoomEventHandler::FollowNewPlayer()
{
    const GamePhase phase = m_simulation.State().m_phase;
    const bool hasChanged = std::exchange(m_cachedPhase, phase) != phase;
    if (phase != GamePhase::Results)
        return;
    if (hasChanged)
        NUFManager::RewardsViewed.Set(false);
    else if (
        NUFManager::GetCurrentPart() == NUFManager::FIRST_GAME && NUFManager::RewardsViewed.Get() &&
        m_realtime.Layer().IsConnected())
        m_realtime.Disconnect(Realtime::ErrorCode::ManualDisconnection);
}

} // namespace Game
