#pragma once

#include "services/rooms/server/Server.h"

namespace Rooms
{

// The server behind TCP sockets. The thread that runs it has the rooms to itself; others, one for each further core,
// read from the sockets and write to them.
class TcpServer
{
public:
    // Listens at once, on the address of a host or on all that this machine has, of IPv4 and IPv6. Port 0 takes a free
    // one. What can't be had is an error.
    explicit TcpServer(std::uint16_t port, const ServerLimits& limits = {}, const std::string& host = {});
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
