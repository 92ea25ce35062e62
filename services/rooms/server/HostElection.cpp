#include "services/rooms/server/HostElection.h"

#include <algorithm>

namespace Rooms
{

bool IsSilent(const Seat& seat, Time now)
{
    constexpr auto LongestSilence = std::chrono::milliseconds(1500);
    return !seat.m_connection || seat.m_connection->m_lastHeard + LongestSilence <= now;
}

bool MayReplaceHost(const HostedRoom& hosted, Time now)
{
    constexpr auto WishCounts = std::chrono::seconds(2);
    constexpr auto LongestWay = std::chrono::seconds(1); // Earlier wishes may still be about the last host.

    const auto isPresent = [](const auto& entry) { return entry.second.m_connection != nullptr; };
    const auto agrees = [&](const auto& entry)
    {
        const std::optional<Time> wish = entry.second.m_wantsHostAt;
        return isPresent(entry) && wish && *wish + WishCounts > now && *wish > hosted.m_masterClientAt + LongestWay;
    };
    return 2 * std::ranges::count_if(hosted.m_seats, agrees) > std::ranges::count_if(hosted.m_seats, isPresent);
}

std::optional<std::int32_t> FindNextHost(const HostedRoom& hosted, Time now)
{
    std::optional<std::int32_t> next;
    for (const auto& [actorNumber, seat] : hosted.m_seats)
        if (actorNumber != hosted.m_room.m_masterClientId && !IsSilent(seat, now) &&
            (!next || seat.m_takenAt < hosted.m_seats.at(*next).m_takenAt))
            next = actorNumber;
    return next;
}

} // namespace Rooms
