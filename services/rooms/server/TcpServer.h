#pragma once

#include "services/rooms/server/Server.h"

namespace Rooms
{

// The server behind TCP sockets. The thread that runs it has the rooms to itself; others, one for each further core,
// read from the sockets and write to them.
class TcpServer
{
public:
    // Listens at once; port 0 takes a free one. A port that can't be had is an error.
    explicit TcpServer(std::uint16_t port, const ServerLimits& limits = {});
    ~TcpServer();

    std::uint16_t Port() const;

    // Serves until some thread calls Stop.
    void Run();
    void Stop();

private:
    class Host;
    std::unique_ptr<Host> m_host;
};

} // namespace Rooms
