#include "packages/options/Options.h"
#include "services/backend/server/HttpServer.h"
#include "services/sockets/Cores.h"

#include <csignal>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <thread>

#include <malloc.h>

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
    "  --proxy ADDRESS     the proxy in front of it, by its IP address (127.0.0.1)\n"
    "  --reserve MB        so much of the disk is for sign-ins and purchases (4000, or a tenth of the disk)\n"
    "  --redirect URL      sends clients to another server\n"
    "  --least-version V   applications older than that, such as 1.2.0, have to be upgraded\n"
    "  --help              shows this text\n"
    "\n"
    "Content is read at the start only: what has changed there is served after a restart.\n"
    "\n"
    "Applications ask the server whose address they were built with each time they start. So after a move the old\n"
    "one has to run on, with --redirect, until everybody has an application that knows the new address.\n"
    "\n"
    "HTTPS is the task of a proxy in front of it, which names its clients in X-Forwarded-For: what one of them\n"
    "asks for holds up nobody else. It should keep its connections open, or each request has to wait for one.\n"
    "\n"
    "Once no more of the disk is free than the reserve, the server says so. Players go on, but nothing else that\n"
    "needs more of it is kept until there is space again: there, or in the database, where something was deleted.\n"
    "\n"
    "To copy the database while it is in use:\n"
    "  sqlite3 backend-data/backend.sqlite \"VACUUM INTO 'copy.sqlite'\"\n"
    "login.key and deployment.json belong to it. Put it back while no server runs, without backend.sqlite-wal.\n"
    "\n"
    "Staff may create rewards and send any message. To make somebody staff, or ban (-1):\n"
    "  sqlite3 backend-data/backend.sqlite 'UPDATE users SET standing = 1 WHERE id = 1000'\n";

struct Wishes
{
    Backend::ServerSettings m_settings{.m_folder = "backend-data"};
    std::string m_host = "127.0.0.1";
    std::uint16_t m_port = 8437;
    bool m_wantsHelp = false;
};

using Argument = std::string_view;

constexpr Options::Option<Wishes> Known[] = {
    {"--data", [](Wishes& w, Argument v) { return Options::ReadText(v, w.m_settings.m_folder); }},
    {"--content", [](Wishes& w, Argument v) { return Options::ReadText(v, w.m_settings.m_content); }},
    {"--host", [](Wishes& w, Argument v) { return Options::ReadText(v, w.m_host); }},
    {"--port", [](Wishes& w, Argument v) { return Options::ReadNumber(v, 0, 65535, w.m_port); }},
    {"--address", [](Wishes& w, Argument v) { return Options::ReadUrl(v, w.m_settings.m_address); }},
    {"--proxy", [](Wishes& w, Argument v) { return Options::ReadText(v, w.m_settings.m_proxy); }},
    {"--reserve", [](Wishes& w, Argument v) { return Options::ReadNumber(v, 0, 1'000'000, w.m_settings.m_reserve); }},
    {"--redirect", [](Wishes& w, Argument v) { return Options::ReadUrl(v, w.m_settings.m_redirect); }},
    {"--least-version", [](Wishes& w, Argument v) { return Options::ReadText(v, w.m_settings.m_leastVersion); }},
    {"--help", [](Wishes& w, Argument) { return w.m_wantsHelp = true; }, Options::IsSwitch}};

} // namespace

int main(int count, char** arguments)
try
{
    std::string error;
    const auto wishes = Options::Read<Wishes>(std::span(arguments + 1, std::size_t(count - 1)), Known, error);
    if (const std::optional<int> ending = Options::TellHelp(wishes, error, Help))
        return *ending;

    // Threads take over that they leave these to the last one here.
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    // Memory that a reply took is for the next one: giving it back to the system stops all threads each time.
    mallopt(M_TRIM_THRESHOLD, 64 * 1024 * 1024);
    mallopt(M_TOP_PAD, 1024 * 1024);
    const std::filesystem::path deployment = wishes->m_settings.m_folder / "deployment.json";
    const bool isNew = !std::filesystem::exists(deployment);
    Backend::HttpServer server(
        wishes->m_settings, wishes->m_host, wishes->m_port, std::make_shared<Engine::SystemClockSource>(),
        Sockets::CountCores());
    std::printf("Listening at %s\n", server.Deployment().m_serverURL.c_str());
    if (isNew)
        std::printf("This server is new: applications need %s to reach it\n", deployment.c_str());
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
