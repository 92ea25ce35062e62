#include "game/rooms/RoomServiceRoomInfo.h"

#include "packages/core/logging/Log.h"
#include "packages/rollback/LogID.h"
#include "services/rooms/client/Client.h"

namespace Realtime
{

using Core::Log;
using Rollback::LogID::ROOMSERVICE;

namespace
{

RealtimePlayer FromPlayer(const Rooms::Client& client, const Rooms::Player& player)
{
    const Rooms::Room* room = client.CurrentRoom();
    return {
        .m_id = Game::PlayerId::Parse(player.m_userId).value_or(Game::NoPlayer),
        .m_actorNumber = player.m_actorNumber,
        .m_isActive = !player.m_isInactive,
        .m_isLocal = player.m_actorNumber == client.LocalPlayer().m_actorNumber,
        .m_isHost = room && player.m_actorNumber == room->m_masterClientId};
}

} // namespace

bool RoomServiceRoomInfo::InRoom() const
{
    return m_client.CurrentRoom();
}

std::string RoomServiceRoomInfo::RoomName() const
{
    return InRoom() ? m_client.CurrentRoom()->m_name : std::string();
}

bool RoomServiceRoomInfo::IsVisible() const
{
    return InRoom() && m_client.CurrentRoom()->m_isVisible;
}

bool RoomServiceRoomInfo::IsOpen() const
{
    return InRoom() && m_client.CurrentRoom()->m_isOpen;
}

int RoomServiceRoomInfo::PlayerCount() const
{
    return InRoom() ? int(m_client.CurrentRoom()->m_players.size()) : 0;
}

int RoomServiceRoomInfo::MaxPlayers() const
{
    return InRoom() ? m_client.CurrentRoom()->m_maxPlayers : 0;
}

std::vector<RealtimePlayer> RoomServiceRoomInfo::Players() const
{
    std::vector<RealtimePlayer> players;
    if (InRoom())
        for (const auto& [actorNumber, player] : m_client.CurrentRoom()->m_players)
            players.push_back(FromPlayer(m_client, player));
    return players;
}

RealtimePlayer RoomServiceRoomInfo::LocalPlayer() const
{
    return FromPlayer(m_client, m_client.LocalPlayer());
}

RealtimePlayer RoomServiceRoomInfo::HostPlayer() const
{
    const Rooms::Room& room = *m_client.CurrentRoom();
    return FromPlayer(m_client, room.m_players.at(room.m_masterClientId));
}

void RoomServiceRoomInfo::SetRoomTTL(int ttl)
{
    Log::Info(ROOMSERVICE, "Room TTL set to {0}", ttl);
    m_client.SetRoomOptions({.m_emptyRoomTimeToLive = std::chrono::seconds(ttl)});
}

void RoomServiceRoomInfo::SetPlayerTTL(int ttl)
{
    Log::Info(ROOMSERVICE, "Player TTL set to {0}", ttl);
    m_client.SetRoomOptions({.m_playerTimeToLive = std::chrono::seconds(ttl)});
}

void RoomServiceRoomInfo::SetRoomVisibility(bool visible)
{
    if (!m_client.IsMasterClient() || IsVisible() == visible)
        return;
    m_client.SetRoomOptions({.m_isVisible = visible});
    Log::Info(ROOMSERVICE, "Room Visibility set to {0}", visible);
}

void RoomServiceRoomInfo::SetRoomOpen(bool open)
{
    if (!m_client.IsMasterClient() || IsOpen() == open)
        return;
    m_client.SetRoomOptions({.m_isOpen = open});
    Log::Info(ROOMSERVICE, "Room Open State set to {0}", open);
}

} // namespace Realtime
