#include "game/followers/RealtimeRoomHandler.h"

#include "game/online/RealtimeManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

void RealtimeRoomHandler::OnSynchronised()
{
    m_currentPhase = m_simulation.State().m_phase;
    m_isSaveDue = !m_realtime.Layer().GetRoomProperty(Realtime::RoomProperty::SavedSession);
}

void RealtimeRoomHandler::Tick()
{
    TickStateChange();
    const bool isAnybodyIn = m_simulation.Session()->NewestFrame()->m_playerSlots.Count() > 0;
    if (m_isSaveDue && isAnybodyIn && m_realtime.Layer().GetLocalPlayer().m_isHost)
        SaveSession();
}

void RealtimeRoomHandler::TickStateChange()
{
    const GamePhase phase = m_simulation.State().m_phase;
    if (std::exchange(m_currentPhase, phase) != phase)
        m_isSaveDue = phase == GamePhase::Lobby || phase == GamePhase::Loading || m_simulation.GetMatch().IsOver();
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
