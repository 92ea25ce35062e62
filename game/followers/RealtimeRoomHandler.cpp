#include "game/followers/RealtimeRoomHandler.h"

#include "game/online/RealtimeManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

void RealtimeRoomHandler::OnSynchronised()
{
    m_currentPhase = m_simulation.State().m_phase;
    m_isSaveDue = false;
    m_playerCount = m_simulation.Session()->OldestFrame()->m_playerSlots.Count();
}

void RealtimeRoomHandler::Tick()
{
    TickStateChange();
    TickHostJoinedRoom();
    if (m_isSaveDue && m_realtime.Layer().GetLocalPlayer().m_isHost)
        SaveSession();
}

void RealtimeRoomHandler::TickStateChange()
{
    const GamePhase phase = m_simulation.State().m_phase;
    if (std::exchange(m_currentPhase, phase) != phase)
        m_isSaveDue = phase == GamePhase::Lobby || phase == GamePhase::Loading || m_simulation.GetMatch().IsOver();
}

void RealtimeRoomHandler::TickHostJoinedRoom()
{
    const int playerCount = m_simulation.Session()->NewestFrame()->m_playerSlots.Count();
    if (std::exchange(m_playerCount, playerCount) == 0 && playerCount == 1)
        m_isSaveDue = true;
}

void RealtimeRoomHandler::SaveSession()
{
    m_isSaveDue = false;
    ByteWriter writer(m_gameStateCache);
    m_simulation.Session()->WriteSessionSyncData(writer);
    const std::span<const std::byte> session = std::as_bytes(writer.Written());
    Core::Log::Info(LogID::ROOM_HANDLER, "Serialized session size: {0}", session.size());
    m_realtime.Layer().SetRoomProperty(Realtime::RoomProperty::SavedSession.Of({session.begin(), session.end()}));
}

} // namespace Game
