#pragma once

#include "services/rooms/server/Matchmaker.h"

// Who becomes a room's host. Clients can only ask.
namespace Rooms
{

// A host may pass the role on at any time. The other members may take it only when most of them want that: otherwise
// each could become host alone, and throw everybody out. Among strangers, that has to be most networks, too: one person
// may have many connections.
bool MayReplaceHost(const HostedRoom& hosted, Time now);

// The member who has been there the longest, whomever the others name: otherwise newcomers could take over any match,
// if only they were many. Who has just come back isn't in the match yet, and couldn't lead it. Those with whom guests
// don't stay come last, and then those who are silent. None when nobody else is there.
std::optional<std::int32_t> FindNextHost(const HostedRoom& hosted, const Matchmaker& matchmaker, Time now);

} // namespace Rooms
