#pragma once

#include "services/backend/calls/AskProvider.h"
#include "services/backend/server/Seal.h"

#include <filesystem>
#include <functional>
#include <memory>

namespace Engine
{
class ClockSource;
} // namespace Engine

namespace Backend
{

struct ServerSettings
{
    // The database and the deployment's secrets are kept there, and made when they are missing. Empty for a server that
    // forgets all when it ends. One server at a time can have it.
    std::filesystem::path m_folder{};
    std::filesystem::path m_content = "content";

    std::string m_address{};           // Where clients find it.
    std::string m_proxy = "127.0.0.1"; // The address of the proxy, whose word counts on where clients come from.
    std::string m_redirect{};          // Where clients are sent instead, unless it is empty.
    std::string m_leastVersion = "0";  // Older applications have to be upgraded.

    // In megabytes, and a tenth of the disk at most: once no more is free, it is for sign-ins and purchases.
    int m_reserve = 4000;
    std::function<std::filesystem::space_info()> m_measureDisk{}; // In place of the one that the folder is on.

    // Where it is missing, nobody signs in with an account that only its provider can confirm.
    AskProvider m_askProvider{};
};

// The back-end: who may call what, and everything that it keeps. It knows neither sockets nor threads.
//
// Clients are not trusted. What isn't signed with the deployment's secrets, was sent before or makes no sense is
// refused and changes nothing. An answer comes after everything that it tells of is stored.
class Server
{
public:
    Server(const ServerSettings& settings, const Engine::ClockSource& clock);
    ~Server();

    const Orvane::Deployment& Deployment() const;

    // The reply's text. Never throws.
    std::string Answer(const Request& request);

    // Forgets some of what is out of date, within a few milliseconds. True when there is more. What fails waits for
    // the next time.
    bool Tidy();

private:
    class State;
    std::unique_ptr<State> m_state;
};

} // namespace Backend
