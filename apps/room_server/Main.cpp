#include "packages/options/Options.h"
#include "services/rooms/server/TcpServer.h"
#include "services/sockets/SocketLimit.h"

#include <cstdio>
#include <exception>
#include <span>
#include <string_view>

namespace
{

constexpr const char* Help =
    "Usage: room_server [OPTION]...\n"
    "\n"
    "Hosts rooms in which players of a match meet, until it is ended.\n"
    "\n"
    "  --host HOST      where it listens (all addresses of this machine)\n"
    "  --port PORT      the same (28417); 0 takes a free port\n"
    "  --per-address N  connections that one address may have, and rooms that it may make (256)\n"
    "  --help           shows this text\n";

constexpr int Many = 1'000'000;

struct Wishes
{
    std::string m_host{};
    std::uint16_t m_port = 28417;
    Rooms::ServerLimits m_limits{};
    bool m_wantsHelp = false;
};

using Argument = std::string_view;

constexpr Options::Option<Wishes> Known[] = {
    {"--host", [](Wishes& w, Argument v) { return Options::ReadText(v, w.m_host); }},
    {"--port", [](Wishes& w, Argument v) { return Options::ReadNumber(v, 0, 65535, w.m_port); }},
    {"--per-address", [](Wishes& w, Argument v) { return Options::ReadNumber(v, 1, Many, w.m_limits.m_perAddress); }},
    {"--help", [](Wishes& w, Argument) { return w.m_wantsHelp = true; }, Options::IsSwitch}};

} // namespace

int main(int count, char** arguments)
try
{
    std::string error;
    const auto wishes = Options::Read<Wishes>(std::span(arguments + 1, std::size_t(count - 1)), Known, error);
    if (const std::optional<int> ending = Options::TellHelp(wishes, error, Help))
        return *ending;

    Sockets::RaiseLimit();
    Rooms::TcpServer server(wishes->m_port, wishes->m_limits, wishes->m_host);
    std::printf("Listening on port %d\n", server.Port());
    std::fflush(stdout);
    server.Run();
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "room_server: %s\n", error.what());
    return 1;
}
