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
    Log::Error(ROOMSERVICE, isSent ? "[JoinLobby] sent" : "[JoinLobby] failed");
    return isSent;
}

void LobbyHandler::OnRoomListUpdate(std::span<const Rooms::RoomInfo> rooms)
{
    Log::Error(ROOMSERVICE, "[OnRoomListUpdate]");
    for (const Rooms::RoomInfo& room : rooms)
    {
        Log::Error(
            ROOMSERVICE, "Room {0} open:{1} players:{2}/{3}", room.m_name, room.m_isOpen, room.m_playerCount,
            room.m_maxPlayers);
        for (const auto& [key, value] : room.m_listedProperties)
            Log::Error(ROOMSERVICE, "\t{0}:{1}", key, Describe(value));
    }
}

} // namespace Realtime
