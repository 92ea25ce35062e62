#include "services/rooms/server/Members.h"

namespace Rooms
{

bool IsSilent(const Seat& seat, Time now)
{
    return !seat.m_connection || seat.m_connection->m_lastHeard + LongestSilence <= now;
}

bool WantsOtherHost(const HostedRoom& hosted, const Seat& seat, Time now)
{
    constexpr auto WishCounts = std::chrono::seconds(2);
    constexpr auto LongestWay = std::chrono::seconds(1); // Earlier wishes may still be about the last host.

    const std::optional<Time> wish = seat.m_wantsHostAt;
    return seat.m_connection && wish && *wish + WishCounts > now && *wish > hosted.m_masterClientAt + LongestWay;
}

} // namespace Rooms
