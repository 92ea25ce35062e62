#include "game/rooms/RoomServers.h"

#include <algorithm>
#include <ranges>

namespace Realtime
{

namespace
{
constexpr std::string_view OnlyRegion = "EU";
} // namespace

bool ReadRoomServers(std::string_view text, RoomServers& servers)
{
    servers.clear();
    if (text.find('=') == text.npos)
        servers.emplace(OnlyRegion, text);
    else
        for (const auto part : std::views::split(text, ','))
        {
            const std::string_view server(part.begin(), part.end());
            const std::size_t end = std::min(server.find('='), server.size());
            const bool isNew =
                servers.emplace(server.substr(0, end), server.substr(std::min(end + 1, server.size()))).second;
            if (!isNew || end == 0)
                return false;
        }
    return std::ranges::all_of(
        servers, [](const auto& server) { return server.second.find(':') != std::string::npos; });
}

} // namespace Realtime
