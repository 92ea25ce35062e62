#include "engine/text/ParseInteger.h"
#include "services/backend/server/HttpServer.h"
#include "services/sockets/Cores.h"
#include "services/sockets/SocketLimit.h"

#include <csignal>
#include <cstdio>
#include <exception>
#include <thread>

namespace
{

constexpr const char* Help =
    "Usage: backend [OPTION]...\n"
    "\n"
    "Serves users, states, inboxes, scores and the like to the game, until it is ended.\n"
    "\n"
    "  --data FOLDER       keeps everything there (backend-data); deployment.json in it is what clients need\n"
    "  --content FOLDER    the game's content (content)\n"
    "  --host HOST         where it listens (127.0.0.1); 0.0.0.0 for the whole network\n"
    "  --port PORT         the same (8437); 0 takes a free port\n"
    "  --address URL       how clients reach it, if not by that port on this machine\n"
    "  --redirect URL      sends clients to another server\n"
    "  --least-version V   older applications have to be upgraded\n"
    "  --help              shows this text\n"
    "\n"
    "HTTPS is the task of a proxy in front of it, which names its clients in X-Forwarded-For.\n"
    "\n"
    "To copy the database while it is in use:\n"
    "  sqlite3 backend-data/backend.sqlite \"VACUUM INTO 'copy.sqlite'\"\n"
    "login.key and deployment.json belong to it. Put it back while no server runs, without backend.sqlite-wal.\n"
    "\n"
    "Staff may create rewards and send any message. To make somebody staff, or ban (-1):\n"
    "  sqlite3 backend-data/backend.sqlite 'UPDATE users SET standing = 1 WHERE id = 1000'\n";

struct Options
{
    Backend::ServerSettings m_settings{.m_folder = "backend-data"};
    std::string m_host = "127.0.0.1";
    std::uint16_t m_port = 8437;
};

bool Read(std::string_view name, std::string_view value, Options& options)
{
    Backend::ServerSettings& settings = options.m_settings;
    if (name == "--data")
        settings.m_folder = value;
    else if (name == "--content")
        settings.m_content = value;
    else if (name == "--host")
        options.m_host = value;
    else if (name == "--address")
        settings.m_address = value;
    else if (name == "--redirect")
        settings.m_redirect = value;
    else if (name == "--least-version")
        settings.m_leastVersion = value;
    else if (const auto port = Engine::ParseInteger<std::uint16_t>(value); name == "--port" && port)
        options.m_port = *port;
    else
        return false;
    return !value.empty();
}

} // namespace

int main(int count, char** arguments)
try
{
    if (count == 2 && arguments[1] == std::string_view("--help"))
        return std::fputs(Help, stdout) < 0;
    Options options;
    for (int i = 1; i < count; i += 2)
        if (i + 1 == count || !Read(arguments[i], arguments[i + 1], options))
        {
            std::fputs(Help, stderr);
            return 2;
        }

    // Threads take over that they leave these to the last one here.
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    Sockets::RaiseLimit();
    Backend::HttpServer server(
        options.m_settings, options.m_host, options.m_port, std::make_shared<Engine::SystemClockSource>(),
        Sockets::CountCores());
    std::printf("Listening at %s\n", server.Deployment().m_serverURL.c_str());
    std::fflush(stdout);
    std::thread(
        [&]
        {
            int signal = 0;
            sigwait(&ends, &signal);
            server.Stop();
        })
        .detach();
    server.Run();
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "backend: %s\n", error.what());
    return 1;
}
