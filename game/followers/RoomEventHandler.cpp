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
    m_wasHost = false; // In this room: a server that starts anew has none of the old ones.
    if (!m_listener)
        m_listener = m_simulation.Session()->EventHandler().EventTriggered<RoomEvent>().Add(
            [this](int, SubFrame, RoomEvent event) { m_events.push_back(event); });
}

void RoomEventHandler::Tick()
{
    const bool isHost = m_realtime.Layer().GetLocalPlayer().m_isHost;
    if (!std::exchange(m_wasHost, isHost) && isHost)
        m_lastEvent ? Apply(*m_lastEvent) : HoldPlaces(); // A new room stays open: the others are on their way.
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
    if (event == RoomEvent::MatchEnded)
        return m_realtime.Disconnect(Realtime::ErrorCode::ManualDisconnection);
    if (event == RoomEvent::LobbyClosed)
        m_realtime.Layer().GetRoom().SetRoomOpen(GameModeManager::RoomOpenDuringPlay(m_simulation.State()));
    HoldPlaces();
}

// For as long as the match may be missed now.
void RoomEventHandler::HoldPlaces() const
{
    // Seconds.
    constexpr int InPublicLobby = 2;
    constexpr int AmongFriends = 5 * 60; // Who sends them the code is away meanwhile. The server keeps nothing longer.

    Realtime::IRealtimeRoom& room = m_realtime.Layer().GetRoom();
    const Realtime::RealtimeConfig& config = m_realtime.RealtimeConfig();
    const GameState& state = m_simulation.State();
    const auto hold = [&room](int place, int emptyRoom)
    {
        room.SetPlayerTTL(place);
        room.SetRoomTTL(emptyRoom);
    };
    if (m_simulation.GetMatch().IsOver())
        room.SetRoomTTL(0);
    else if (GameModeManager::RoomCodeVisible(state, true) && !room.IsVisible())
        hold(AmongFriends, AmongFriends);
    else if (state.m_phase <= GamePhase::Lobby)
        hold(InPublicLobby, InPublicLobby);
    else
        hold(config.m_reservePlayerSlotSeconds, config.m_reserveRoomSeconds);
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
