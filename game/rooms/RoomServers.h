#pragma once

#include <map>
#include <string>
#include <string_view>

namespace Realtime
{

// The address of each region's rooms, by the region's token. A room's code tells which region it is in.
using RoomServers = std::map<std::string, std::string>;

// "HOST:PORT", or one for each region: "EU=HOST:PORT,US=HOST:PORT". False when that makes no sense.
bool ReadRoomServers(std::string_view text, RoomServers& servers);

} // namespace Realtime
