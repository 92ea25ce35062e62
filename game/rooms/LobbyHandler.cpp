#include "game/rooms/LobbyHandler.h"

#include "game/rooms/Properties.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"

namespace Realtime
{

using Core::Log;
using Rollback::LogID::ROOMSERVICE;

bool LobbyHandler::JoinLobby()
{
    const bool isSent = m_client.ListRooms();
    Log::Info(ROOMSERVICE, isSent ? "[JoinLobby] sent" : "[JoinLobby] failed");
    return isSent;
}

void LobbyHandler::OnRoomListUpdate(std::span<const Rooms::RoomInfo> rooms)
{
    Log::Info(ROOMSERVICE, "[OnRoomListUpdate]");
    for (const Rooms::RoomInfo& room : rooms)
        Log::Info(
            ROOMSERVICE, "Room {0} open:{1} players:{2}/{3} {4}", room.m_name, room.m_isOpen, room.m_playerCount,
            room.m_maxPlayers, Describe(room.m_listedProperties));
}

} // namespace Realtime
