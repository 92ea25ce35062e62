/*
 * Connects the rollback session to one relay room. m_room is a copy of the held room, and an empty
 * id means that there is none: joining fills it, leaving clears it, and news refreshes it before
 * the base class is told. Events of other rooms are ignored.
 */
#include "game/relay/WebsocketRollbackNetwork.h"

#include "engine/diagnostics/Console.h"

namespace Rollback
{

void WebsocketRollbackNetwork::OnNetworkDesynced(NetworkDesyncReason reason)
{
    Engine::Console::Current().Error(Engine::Format("OMG: {0}", reason));
    // m_room stays as it is until OnLeftRoom confirms the leaving.
    m_genericWebSocket.LeaveRoom(m_room.m_roomID).Forget();
}

void WebsocketRollbackNetwork::SendMessage(std::string_view to, std::span<const std::uint8_t> message, bool returns)
{
    m_genericWebSocket.SendBinaryMessage(m_room.m_roomID, to, message);
    // The echo arrives before this call returns, as a broadcast from this client.
    if (returns) // The relay doesn't tell when it got there.
        OnMessageReceived(m_room, m_room.m_clientID, true, message);
}

bool WebsocketRollbackNetwork::Follow(const Realtime::Room& room)
{
    const bool isHeld = room.m_roomID == m_room.m_roomID;
    // Copied before the caller tells the base class, so GetAllPlayers and IsMasterClient already
    // give the new state.
    if (isHeld)
        m_room = room;
    return isHeld;
}

void WebsocketRollbackNetwork::OnJoinedRoom(const Realtime::Room& room)
{
    // A second room doesn't displace the held one.
    if (!m_room.m_roomID.empty())
        return;
    m_room = room;
    RoomJoinCompleted();
}

void WebsocketRollbackNetwork::OnLeftRoom(const Realtime::Room& room)
{
    if (room.m_roomID != m_room.m_roomID)
        return;
    // Cleared first, so that a new room can be taken from here on.
    m_room = {};
    OnDisconnected();
}

void WebsocketRollbackNetwork::OnClientJoined(const Realtime::Room& room, const std::string& clientID)
{
    if (Follow(room))
        AddPlayer(clientID);
}

void WebsocketRollbackNetwork::OnClientLeft(const Realtime::Room& room, const std::string& clientID)
{
    if (Follow(room))
        RemovePlayer(clientID);
}

void WebsocketRollbackNetwork::OnHostChanged(const Realtime::Room& room)
{
    if (Follow(room))
        OnMasterClientSwitched();
}

void WebsocketRollbackNetwork::OnMessageReceived(
    const Realtime::Room& room, const std::string& from, bool isBroadcast, std::span<const std::uint8_t> message)
{
    if (room.m_roomID == m_room.m_roomID)
        ARollbackNetwork::OnMessageReceived(from, from == m_room.m_hostID, isBroadcast, message);
}

} // namespace Rollback
