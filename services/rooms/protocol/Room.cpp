#include "services/rooms/protocol/Room.h"

#include <algorithm>

namespace Rooms
{

const Player* Room::FindPlayer(std::int32_t actorNumber) const
{
    const auto found = m_players.find(actorNumber);
    return found == m_players.end() ? nullptr : &found->second;
}

const Player* Room::FindUser(std::string_view userId) const
{
    const auto found =
        std::ranges::find_if(m_players, [userId](const auto& entry) { return entry.second.m_userId == userId; });
    return found == m_players.end() ? nullptr : &found->second;
}

bool Room::IsActive(std::int32_t actorNumber) const
{
    const Player* player = FindPlayer(actorNumber);
    return player && !player->m_isInactive;
}

void Room::Apply(const PlayerEntered& change)
{
    ++m_revision;
    m_players.insert_or_assign(change.m_player.m_actorNumber, change.m_player);
}

void Room::Apply(const PlayerLeft& change)
{
    ++m_revision;
    const auto found = m_players.find(change.m_actorNumber);
    if (found == m_players.end())
        return;
    if (change.m_isInactive)
        found->second.m_isInactive = true;
    else
        m_players.erase(found);
    m_masterClientId = change.m_masterClientId;
}

void Room::Apply(const MasterClientChange& change)
{
    ++m_revision;
    if (IsActive(change.m_actorNumber))
        m_masterClientId = change.m_actorNumber;
}

void Room::Apply(const PlayerPropertiesChange& change)
{
    if (const auto found = m_players.find(change.m_actorNumber); found != m_players.end())
        SetProperties(found->second.m_properties, change.m_properties);
}

void Room::Apply(const RoomPropertiesChange& change)
{
    SetProperties(m_properties, change.m_properties);
}

void Room::Apply(const RoomOptionsChange& change)
{
    m_isOpen = change.m_isOpen.value_or(m_isOpen);
    m_isVisible = change.m_isVisible.value_or(m_isVisible);
    m_playerTimeToLive = change.m_playerTimeToLive.value_or(m_playerTimeToLive);
    m_emptyRoomTimeToLive = change.m_emptyRoomTimeToLive.value_or(m_emptyRoomTimeToLive);
}

void SetProperties(Properties& properties, const Properties& changes)
{
    for (const auto& [key, value] : changes)
        properties.insert_or_assign(key, value);
}

} // namespace Rooms
