#pragma once

#include "engine/time/ClockSource.h"
#include "services/backend/server/Server.h"

namespace Backend
{

// The server behind HTTP. The thread that runs it writes; others have the connections, and answer what only reads.
// HTTPS is for a proxy in front of it, which names its clients in X-Forwarded-For.
class HttpServer
{
public:
    // Listens at once, on one of this machine's addresses or names; port 0 takes a free one. A port that can't be had
    // is an error. Without an address in the settings, clients are on this machine. The clock is read on the server's
    // threads.
    HttpServer(
        ServerSettings settings, const std::string& host, std::uint16_t port,
        std::shared_ptr<const Engine::ClockSource> clock = std::make_shared<Engine::SystemClockSource>(),
        std::size_t readers = 1);
    ~HttpServer();

    const Orvane::Deployment& Deployment() const;

    // Serves until some thread calls Stop.
    void Run();
    void Stop();

private:
    class Host;
    std::unique_ptr<Host> m_host;
};

} // namespace Backend
