#include "services/rooms/server/LocalServer.h"

#include <deque>

namespace Rooms
{

struct LocalServer::Inbox
{
    std::deque<Bytes> m_messages;
    std::size_t m_size = 0;
    bool m_isClosed = false;
};

class LocalServer::LocalLink : public Link
{
public:
    LocalLink(
        Server& server, Server::ConnectionId connection, std::shared_ptr<Inbox> inbox, const LinkConditions* network)
        : m_server(server),
          m_connection(connection),
          m_inbox(std::move(inbox)),
          m_network(network)
    {
    }
    ~LocalLink() override
    {
        if (!m_network || !m_network->m_isDown)
            m_server.Lost(m_connection);
    }

    void Send(std::span<const std::byte> message) override { m_server.Received(m_connection, message); }

    bool Receive(Bytes& message) override
    {
        if (m_inbox->m_messages.empty())
            return false;
        message = std::move(m_inbox->m_messages.front());
        m_inbox->m_messages.pop_front();
        m_inbox->m_size -= message.size();
        m_server.Holds(m_connection, m_inbox->m_size);
        return true;
    }

    LinkState State() const override
    {
        return m_inbox->m_isClosed && m_inbox->m_messages.empty() ? LinkState::Closed : LinkState::Open;
    }

private:
    Server& m_server;
    Server::ConnectionId m_connection;
    std::shared_ptr<Inbox> m_inbox;
    const LinkConditions* m_network;
};

LocalServer::LocalServer(const Engine::ClockSource& clock, const ServerLimits& limits) : m_server(clock, *this, limits)
{
}

std::unique_ptr<Link> LocalServer::Open(const std::string& address, const LinkConditions* network)
{
    const Server::ConnectionId connection = ++m_lastConnection;
    const auto inbox = std::make_shared<Inbox>();
    m_inboxes.emplace(connection, inbox);
    m_server.Opened(connection, address);
    return std::make_unique<LocalLink>(m_server, connection, inbox, network);
}

void LocalServer::Send(std::span<const Server::ConnectionId> receivers, std::span<const std::byte> notice)
{
    for (const Server::ConnectionId receiver : receivers)
    {
        Inbox& inbox = *m_inboxes.at(receiver);
        inbox.m_messages.emplace_back(notice.begin(), notice.end());
        inbox.m_size += notice.size();
    }
}

void LocalServer::Close(Server::ConnectionId connection)
{
    m_inboxes.at(connection)->m_isClosed = true;
    m_inboxes.erase(connection);
}

} // namespace Rooms
