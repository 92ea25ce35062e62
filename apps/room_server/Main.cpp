#include "engine/text/ParseInteger.h"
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
    "  --port PORT      where it listens (28417); 0 takes a free port\n"
    "  --per-address N  connections that one address may have, and rooms that it may make (256)\n"
    "  --help           shows this text\n";

struct Options
{
    std::uint16_t m_port = 28417;
    Rooms::ServerLimits m_limits{};
    bool m_wantsHelp = false;
};

template<class Number>
bool ReadNumber(std::string_view text, Number& number)
{
    const auto read = Engine::ParseInteger<Number>(text);
    number = read.value_or(number);
    return read.has_value();
}

bool Read(std::span<char*> arguments, Options& options)
{
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        const std::string_view name = arguments[i];
        const std::string_view value = i + 1 < arguments.size() ? arguments[i + 1] : "";
        if (name == "--help")
            options.m_wantsHelp = true;
        else if (
            name == "--port" ? ReadNumber(value, options.m_port)
                             : name == "--per-address" && ReadNumber(value, options.m_limits.m_perAddress))
            ++i;
        else
            return false;
    }
    return true;
}

} // namespace

int main(int count, char** arguments)
try
{
    Options options;
    if (!Read(std::span(arguments, std::size_t(count)).subspan(1), options))
    {
        std::fputs(Help, stderr);
        return 2;
    }
    if (options.m_wantsHelp)
        return std::fputs(Help, stdout) < 0;

    Sockets::RaiseLimit();
    Rooms::TcpServer server(options.m_port, options.m_limits);
    std::printf("Listening on port %d\n", server.Port());
    std::fflush(stdout);
    server.Run();
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "room_server: %s\n", error.what());
    return 1;
}
