#pragma once

#include "services/rooms/server/Server.h"
#include "services/rooms/transport/DelayedLink.h"

#include <unordered_map>

namespace Rooms
{

// The server inside this process, for offline play and for runs on a virtual clock. A message arrives within the call
// that sends it, so the same calls give the same run. One thread; it has to outlive its links.
class LocalServer : private Server::Outlet
{
public:
    explicit LocalServer(const Engine::ClockSource& clock, const ServerLimits& limits = {});

    // From an address and behind a network, if that matters: while it is down, the server doesn't hear of a link's end.
    std::unique_ptr<Link> Open(const std::string& address = {}, const LinkConditions* network = nullptr);
    void Update() { m_server.Update(); }

private:
    struct Inbox;
    class LocalLink;

    void Send(std::span<const Server::ConnectionId> receivers, std::span<const std::byte> notice) override;
    void Close(Server::ConnectionId connection) override;

    Server m_server;
    std::unordered_map<Server::ConnectionId, std::shared_ptr<Inbox>> m_inboxes;
    Server::ConnectionId m_lastConnection = 0;
};

} // namespace Rooms
