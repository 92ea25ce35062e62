#pragma once

#include "services/rooms/server/Matchmaker.h"

// The server alone names a room's host: the first in line, where members stand in the order in which they came. They
// can only vote a host out.
namespace Rooms
{

// When most members want that: otherwise each could become host alone, and throw everybody out. Among strangers, that
// has to be most networks, too: one person may have many connections.
bool MayReplaceHost(const HostedRoom& hosted, Time now);

// By most networks. Only then does a host who is voted out go to the end of the line: one person with a code and many
// connections would soon be the first in it, and throw all friends out.
bool IsHostStillOrUnwanted(const HostedRoom& hosted, Time now);

// The first in line. If members could name somebody, newcomers could take over any match, if only they were many, and
// two liars could hand the role to each other. Who has just come back isn't in the match yet, and couldn't lead it.
// Those with whom guests don't stay come last, and then those who are silent. None when nobody else is there.
std::optional<std::int32_t> FindNextHost(const HostedRoom& hosted, const Matchmaker& matchmaker, Time now);

} // namespace Rooms
