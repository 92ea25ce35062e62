#include "services/rooms/server/TcpServer.h"

#include <charconv>
#include <cstdio>
#include <exception>
#include <string_view>

namespace
{

constexpr const char* Help = "Usage: room_server [--port PORT]\n"
                             "\n"
                             "Hosts rooms in which players of a match meet, until it is ended.\n"
                             "\n"
                             "  --port PORT  where it listens (5055); 0 takes a free port\n"
                             "  --help       shows this text\n";

bool ReadPort(std::string_view text, std::uint16_t& port)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    return error == std::errc() && end == text.data() + text.size();
}

} // namespace

int main(int count, char** arguments)
try
{
    std::uint16_t port = 5055;
    if (count == 2 && arguments[1] == std::string_view("--help"))
        return std::fputs(Help, stdout) < 0;
    if (count != 1 && (count != 3 || arguments[1] != std::string_view("--port") || !ReadPort(arguments[2], port)))
    {
        std::fputs(Help, stderr);
        return 2;
    }

    Rooms::TcpServer server(port);
    std::printf("Listening on port %d\n", server.Port());
    std::fflush(stdout);
    server.Run();
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "room_server: %s\n", error.what());
    return 1;
}
