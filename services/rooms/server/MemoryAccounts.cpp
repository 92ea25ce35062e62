#include "services/rooms/server/MemoryAccounts.h"

#include <algorithm>

namespace Rooms
{

namespace
{

// Roughly what each of these takes, without the bytes that clients choose.
constexpr std::size_t ConnectionSize = 8 * 1024;
constexpr std::size_t RoomSize = 4 * 1024;

} // namespace

std::size_t MemoryAccounts::Account::ShareOfRooms(std::size_t added) const
{
    return (m_properties + m_rooms * RoomSize + added) / std::max<std::size_t>(m_connections, 1);
}

std::size_t MemoryAccounts::SizeWithoutMessages() const
{
    return m_all.m_properties + m_all.m_connections * ConnectionSize + m_all.m_rooms * RoomSize;
}

} // namespace Rooms
