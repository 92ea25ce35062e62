#include "services/rooms/server/HostElection.h"

#include "services/sockets/Origin.h"

#include <algorithm>
#include <set>
#include <string_view>

namespace Rooms
{

bool MayReplaceHost(const HostedRoom& hosted, Time now)
{
    const auto isPresent = [](const auto& entry) { return entry.second.m_connection != nullptr; };
    const auto agrees = [&](const auto& entry) { return WantsOtherHost(hosted, entry.second, now); };
    return 2 * std::ranges::count_if(hosted.m_seats, agrees) > std::ranges::count_if(hosted.m_seats, isPresent) &&
           (!hosted.m_room.m_isVisible || IsHostStillOrUnwanted(hosted, now));
}

bool IsHostStillOrUnwanted(const HostedRoom& hosted, Time now)
{
    std::set<std::string_view> present;
    std::set<std::string_view> agreeing;
    for (const auto& [actorNumber, seat] : hosted.m_seats)
        if (seat.m_connection)
        {
            const std::string_view network = Sockets::NetworkOf(seat.m_connection->m_address.m_name);
            present.insert(network);
            if (WantsOtherHost(hosted, seat, now))
                agreeing.insert(network);
        }
    // Whoever stands still leads nobody, and players of one mobile operator may be a single network.
    return hosted.m_hostToldAt + LongestSilence <= now || 2 * agreeing.size() > present.size();
}

std::optional<std::int32_t> FindNextHost(const HostedRoom& hosted, const Matchmaker& matchmaker, Time now)
{
    const auto place = [&](const Seat& seat)
    {
        return std::tuple(
            IsSilent(seat, now), matchmaker.IsAvoided(seat.m_connection->m_address, now), seat.m_inLineSince);
    };
    std::optional<std::int32_t> next;
    for (const auto& [actorNumber, seat] : hosted.m_seats)
        if (actorNumber != hosted.m_room.m_masterClientId && seat.m_connection &&
            (!next || place(seat) < place(hosted.m_seats.at(*next))))
            next = actorNumber;
    return next;
}

} // namespace Rooms
