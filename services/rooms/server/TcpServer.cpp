#include "services/rooms/server/TcpServer.h"

#include "engine/time/ClockSource.h"
#include "services/rooms/transport/MessageStream.h"

#include <array>
#include <unordered_map>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

namespace Rooms
{

namespace
{

constexpr auto UpdateInterval = std::chrono::milliseconds(50);
constexpr std::size_t MaxBacklog = 1024 * 1024; // A client that reads this far behind never catches up.

struct Session
{
    Session(Server::ConnectionId id, tcp::socket socket) : m_id(id), m_socket(std::move(socket)) {}

    std::size_t Size() const { return m_incoming.Capacity() + m_outgoing.Capacity(); }

    Server::ConnectionId m_id;
    tcp::socket m_socket;
    std::array<std::byte, 2048> m_chunk;
    MessageStream m_incoming{MaxRequestSize};
    ByteQueue m_outgoing;
    bool m_isFlushing = false;
};

using SessionPointer = std::shared_ptr<Session>;

} // namespace

class TcpServer::Host : private Server::Outlet
{
public:
    Host(std::uint16_t port, const ServerLimits& limits)
        : m_acceptor(m_context, tcp::endpoint(tcp::v4(), port)),
          m_server(m_clock, *this, limits)
    {
        Update();
    }

    std::uint16_t Port() const { return m_acceptor.local_endpoint().port(); }
    void Run() { m_context.run(); }
    void Stop() { m_context.stop(); }

private:
    void Update()
    {
        m_server.Update();
        if (!m_isAccepting)
            Accept();
        m_timer.expires_after(UpdateInterval);
        m_timer.async_wait([this](error_code) { Update(); });
    }

    // After an error, such as too many open files, the next update tries again.
    void Accept()
    {
        m_isAccepting = true;
        m_acceptor.async_accept(
            [this](error_code error, tcp::socket socket)
            {
                m_isAccepting = false;
                if (error)
                    return;
                const std::string address = socket.remote_endpoint(error).address().to_string();
                socket.non_blocking(true, error);
                socket.set_option(tcp::no_delay(true), error);
                const auto session = std::make_shared<Session>(++m_lastConnection, std::move(socket));
                m_sessions.emplace(session->m_id, session);
                m_server.Opened(session->m_id, address);
                Read(session);
                Accept();
            });
    }

    void Read(const SessionPointer& session)
    {
        session->m_socket.async_read_some(
            asio::buffer(session->m_chunk),
            [this, session](error_code error, std::size_t size)
            {
                session->m_incoming.Append(std::span(session->m_chunk).first(size));
                while (const auto message = session->m_incoming.Next())
                    m_server.Received(session->m_id, *message);
                if (error || session->m_incoming.IsBroken())
                    Lose(*session);
                m_server.Holds(session->m_id, session->Size());
                if (session->m_socket.is_open())
                    Read(session);
            });
    }

    void Lose(Session& session)
    {
        Shut(session);
        m_sessions.erase(session.m_id);
        m_server.Lost(session.m_id);
    }

    // Notices of one moment leave together.
    void Send(Server::ConnectionId connection, std::span<const std::byte> notice) override
    {
        const SessionPointer& session = m_sessions.at(connection);
        if (session->m_outgoing.Content().size() > MaxBacklog)
            return Shut(*session); // Its reading then ends with an error.
        AppendMessage(session->m_outgoing, notice);
        if (std::exchange(session->m_isFlushing, true))
            return;
        if (m_toFlush.empty())
            asio::post(m_context, [this] { FlushAll(); });
        m_toFlush.push_back(session);
    }

    void Close(Server::ConnectionId connection) override
    {
        const SessionPointer session = m_sessions.at(connection);
        m_sessions.erase(connection);
        Write(*session);
        Shut(*session);
    }

    static void Shut(Session& session)
    {
        error_code ignored;
        session.m_socket.shutdown(tcp::socket::shutdown_send, ignored);
        session.m_socket.close(ignored);
    }

    void FlushAll()
    {
        for (const SessionPointer& session : std::exchange(m_toFlush, {}))
            Flush(session);
    }

    void Flush(const SessionPointer& session)
    {
        if (!session->m_socket.is_open())
            return;
        Write(*session);
        m_server.Holds(session->m_id, session->Size());
        session->m_isFlushing = !session->m_outgoing.IsEmpty();
        if (session->m_isFlushing)
            session->m_socket.async_wait(tcp::socket::wait_write, [this, session](error_code) { Flush(session); });
    }

    // As much as the socket takes. Its errors show when reading.
    static void Write(Session& session)
    {
        error_code ignored;
        const std::span<const std::byte> rest = session.m_outgoing.Content();
        session.m_outgoing.Take(session.m_socket.write_some(asio::buffer(rest.data(), rest.size()), ignored));
    }

    asio::io_context m_context{1};
    asio::steady_timer m_timer{m_context};
    tcp::acceptor m_acceptor;
    bool m_isAccepting = false;
    Server::ConnectionId m_lastConnection = 0;
    std::unordered_map<Server::ConnectionId, SessionPointer> m_sessions;
    std::vector<SessionPointer> m_toFlush;
    Engine::SystemClockSource m_clock;
    Server m_server;
};

TcpServer::TcpServer(std::uint16_t port, const ServerLimits& limits) : m_host(std::make_unique<Host>(port, limits)) {}
TcpServer::~TcpServer() = default;

std::uint16_t TcpServer::Port() const
{
    return m_host->Port();
}
void TcpServer::Run()
{
    m_host->Run();
}
void TcpServer::Stop()
{
    m_host->Stop();
}

} // namespace Rooms
