#include "services/rooms/server/TcpServer.h"

#include "engine/time/ClockSource.h"
#include "services/rooms/transport/MessageStream.h"
#include "services/sockets/Cores.h"
#include "services/sockets/Mutex.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include <boost/asio/bind_executor.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/v6_only.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

namespace Rooms
{

using Sockets::Lock;

namespace
{

constexpr auto UpdateInterval = std::chrono::milliseconds(50);
constexpr std::size_t MaxBacklog = 1024 * 1024; // A client that reads this far behind never catches up.
constexpr std::size_t FlushedTogether = 16;     // Fewer aren't worth waking a thread.

const Sockets::ThreadRole RoomsThread; // Runs the server's context.

// Without a name, all of this machine's addresses: IPv6 sockets take IPv4 connections, too.
tcp::endpoint ResolveHost(const std::string& host, std::uint16_t port)
{
    if (host.empty())
        return {tcp::v6(), port};
    asio::io_context context;
    error_code error;
    const auto found = tcp::resolver(context).resolve(host, std::to_string(port), tcp::resolver::passive, error);
    if (error)
        throw std::runtime_error("There is no host " + host);
    return *found.begin();
}

// Whose connections are counted together. A client has millions of IPv6 addresses, which share the first half.
std::string AddressOf(const tcp::endpoint& client)
{
    const asio::ip::address address = client.address();
    if (address.is_v4())
        return address.to_string();
    const asio::ip::address_v6 version6 = address.to_v6();
    if (version6.is_v4_mapped())
        return asio::ip::make_address_v4(asio::ip::v4_mapped, version6).to_string();
    asio::ip::address_v6::bytes_type bytes = version6.to_bytes();
    std::fill(bytes.begin() + bytes.size() / 2, bytes.end(), std::uint8_t(0));
    return asio::ip::address_v6(bytes).to_string();
}

// One client's end, which any thread may use.
class Session
{
public:
    Session(Server::ConnectionId id, tcp::socket socket) : m_id(id), m_socket(std::move(socket)) {}

    // From a closed socket comes an error, too, so that whoever reads hears of its end.
    template<class Handler>
    void Read(Handler&& handler)
    {
        const Lock lock(m_mutex);
        m_socket.async_read_some(asio::buffer(m_chunk), std::forward<Handler>(handler));
    }

    // What has been read waits for the thread that has the rooms. False when that hasn't fetched the last of it yet:
    // then reading pauses until it has, so that nobody sends faster than the rooms can follow.
    bool QueueReceived(std::size_t size, bool hasEnded)
    {
        const Lock lock(m_mutex);
        m_received.insert(m_received.end(), m_chunk.begin(), m_chunk.begin() + std::ptrdiff_t(size));
        m_hasEnded = hasEnded;
        m_isPaused = std::exchange(m_isWaiting, true);
        return !m_isPaused;
    }

    struct ReadingState
    {
        bool m_hasEnded;
        bool m_wasPaused;
    };
    ReadingState FetchReceived() __attribute__((requires_capability(RoomsThread)))
    {
        const Lock lock(m_mutex);
        m_messages.Append(m_received);
        m_received.clear();
        m_isWaiting = false;
        return {m_hasEnded, std::exchange(m_isPaused, false)};
    }

    // True when a flush has to follow.
    bool Send(std::span<const std::byte> notice)
    {
        const Lock lock(m_mutex);
        if (m_outgoing.Content().size() > MaxBacklog)
        {
            Shut(); // Its reading then ends with an error.
            return false;
        }
        AppendMessage(m_outgoing, notice);
        return !std::exchange(m_isFlushing, true);
    }

    // Whatever the socket doesn't take at once follows when it can. Its errors show when reading.
    void Flush(const std::shared_ptr<Session>& self)
    {
        const Lock lock(m_mutex);
        if (m_socket.is_open())
            Write();
        m_isFlushing = m_socket.is_open() && !m_outgoing.IsEmpty();
        if (m_isFlushing)
            m_socket.async_wait(tcp::socket::wait_write, [self](error_code) { self->Flush(self); });
    }

    // With what still fits.
    void Close()
    {
        const Lock lock(m_mutex);
        Write();
        Shut();
    }

    std::size_t Size() __attribute__((requires_capability(RoomsThread)))
    {
        const Lock lock(m_mutex);
        return m_messages.Capacity() + m_received.capacity() + m_outgoing.Capacity();
    }

    const Server::ConnectionId m_id;
    MessageStream m_messages __attribute__((guarded_by(RoomsThread))){MaxRequestSize};

private:
    void Write() __attribute__((requires_capability(m_mutex)))
    {
        error_code ignored;
        const std::span<const std::byte> rest = m_outgoing.Content();
        m_outgoing.Take(m_socket.write_some(asio::buffer(rest.data(), rest.size()), ignored));
    }

    void Shut() __attribute__((requires_capability(m_mutex)))
    {
        error_code ignored;
        m_socket.shutdown(tcp::socket::shutdown_send, ignored);
        m_socket.close(ignored);
    }

    Sockets::Mutex m_mutex;
    tcp::socket m_socket __attribute__((guarded_by(m_mutex)));
    std::array<std::byte, 2048> m_chunk; // Whoever reads has it to itself.
    Bytes m_received __attribute__((guarded_by(m_mutex)));
    bool m_hasEnded __attribute__((guarded_by(m_mutex))) = false;
    bool m_isWaiting __attribute__((guarded_by(m_mutex))) = false; // For the thread that has the rooms.
    bool m_isPaused __attribute__((guarded_by(m_mutex))) = false;  // Nobody reads until that thread has been there.
    ByteQueue m_outgoing __attribute__((guarded_by(m_mutex)));
    bool m_isFlushing __attribute__((guarded_by(m_mutex))) = false;
};

using SessionPointer = std::shared_ptr<Session>;
using Sessions = std::vector<SessionPointer>;

} // namespace

// One thread has the rooms to itself. Most work is reading and writing, which the others do.
class TcpServer::Host : private Server::Outlet
{
public:
    Host(const std::string& host, std::uint16_t port, const ServerLimits& limits) : m_server(m_clock, *this, limits)
    {
        Listen(host, port);
        RoomsThread.Assume();
        Update();
    }

    ~Host() override
    {
        m_workers.stop();
        m_workers.join();
    }

    std::uint16_t Port() const { return m_acceptor.local_endpoint().port(); }
    void Run() { m_context.run(); }
    void Stop() { m_context.stop(); }

private:
    void Listen(const std::string& host, std::uint16_t port)
    {
        tcp::endpoint endpoint = ResolveHost(host, port);
        error_code error;
        m_acceptor.open(endpoint.protocol(), error);
        if (error && host.empty()) // This machine has no IPv6.
        {
            endpoint = {tcp::v4(), port};
            m_acceptor.open(endpoint.protocol());
        }
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        if (endpoint.protocol() == tcp::v6())
            m_acceptor.set_option(asio::ip::v6_only(false));
        m_acceptor.bind(endpoint);
        m_acceptor.listen();
    }

    void Update() __attribute__((requires_capability(RoomsThread)))
    {
        m_server.Update();
        if (!m_isAccepting)
            Accept();
        m_timer.expires_after(UpdateInterval);
        m_timer.async_wait(
            [this](error_code)
            {
                RoomsThread.Assume();
                Update();
            });
    }

    // After an error, such as too many open files, the next update tries again.
    void Accept() __attribute__((requires_capability(RoomsThread)))
    {
        m_isAccepting = true;
        m_acceptor.async_accept(
            asio::any_io_executor(m_workers.get_executor()),
            asio::bind_executor(
                m_context.get_executor(),
                [this](error_code error, tcp::socket socket)
                {
                    RoomsThread.Assume();
                    m_isAccepting = false;
                    if (error)
                        return;
                    Open(std::move(socket));
                    Accept();
                }));
    }

    void Open(tcp::socket socket) __attribute__((requires_capability(RoomsThread)))
    {
        error_code error;
        const std::string address = AddressOf(socket.remote_endpoint(error));
        socket.non_blocking(true, error);
        socket.set_option(tcp::no_delay(true), error);
        const auto session = std::make_shared<Session>(++m_lastConnection, std::move(socket));
        m_sessions.emplace(session->m_id, session);
        m_server.Opened(session->m_id, address);
        Read(session);
    }

    void Read(const SessionPointer& session)
    {
        session->Read(
            [this, session](error_code error, std::size_t size)
            {
                if (!session->QueueReceived(size, bool(error)))
                    return;
                Announce(session);
                if (!error)
                    Read(session);
            });
    }

    void Announce(const SessionPointer& session)
    {
        const Lock lock(m_receivedMutex);
        if (m_received.empty())
            asio::post(
                m_context,
                [this]
                {
                    RoomsThread.Assume();
                    ReceiveAll();
                });
        m_received.push_back(session);
    }

    void ReceiveAll() __attribute__((requires_capability(RoomsThread)))
    {
        Sessions received;
        {
            const Lock lock(m_receivedMutex);
            received.swap(m_received);
        }
        for (const SessionPointer& session : received)
            Receive(session);
    }

    void Receive(const SessionPointer& session) __attribute__((requires_capability(RoomsThread)))
    {
        const Session::ReadingState reading = session->FetchReceived();
        while (const auto message = session->m_messages.Next())
            m_server.Received(session->m_id, *message);
        if (reading.m_hasEnded || session->m_messages.IsBroken())
            return Lose(*session);
        Weigh(*session);
        if (reading.m_wasPaused)
            Read(session);
    }

    void Weigh(Session& session) __attribute__((requires_capability(RoomsThread)))
    {
        m_server.Holds(session.m_id, session.Size());
    }

    void Lose(Session& session) __attribute__((requires_capability(RoomsThread)))
    {
        session.Close();
        m_sessions.erase(session.m_id);
        m_server.Lost(session.m_id);
    }

    // Notices of one moment leave together.
    void Send(Server::ConnectionId connection, std::span<const std::byte> notice) override
    {
        RoomsThread.Assume();
        const SessionPointer& session = m_sessions.at(connection);
        if (!session->Send(notice))
            return;
        if (m_toFlush.empty())
            asio::post(
                m_context,
                [this]
                {
                    RoomsThread.Assume();
                    FlushAll();
                });
        m_toFlush.push_back(session);
    }

    void Close(Server::ConnectionId connection) override
    {
        RoomsThread.Assume();
        m_sessions.at(connection)->Close();
        m_sessions.erase(connection);
    }

    void FlushAll() __attribute__((requires_capability(RoomsThread)))
    {
        for (const SessionPointer& session : m_toFlush)
            Weigh(*session);
        if (m_toFlush.size() <= FlushedTogether)
            return Flush(std::exchange(m_toFlush, {}));
        for (std::span<SessionPointer> rest = m_toFlush; !rest.empty();)
        {
            const auto next = rest.first(std::min(rest.size(), FlushedTogether));
            rest = rest.subspan(next.size());
            asio::post(
                m_workers, [sessions = Sessions(std::move_iterator(next.begin()), std::move_iterator(next.end()))]
                { Flush(sessions); });
        }
        m_toFlush.clear();
    }

    static void Flush(const Sessions& sessions)
    {
        for (const SessionPointer& session : sessions)
            session->Flush(session);
    }

    asio::thread_pool m_workers{std::max<std::size_t>(Sockets::CountCores(), 2) - 1};
    asio::io_context m_context{1};
    asio::steady_timer m_timer{m_context};

    tcp::acceptor m_acceptor{m_context};
    Sockets::Mutex m_receivedMutex;
    Sessions m_received
        __attribute__((guarded_by(m_receivedMutex))); // From these, since the rooms' thread last looked.

    bool m_isAccepting __attribute__((guarded_by(RoomsThread))) = false;
    Server::ConnectionId m_lastConnection __attribute__((guarded_by(RoomsThread))) = 0;
    std::unordered_map<Server::ConnectionId, SessionPointer> m_sessions __attribute__((guarded_by(RoomsThread)));
    Sessions m_toFlush __attribute__((guarded_by(RoomsThread)));
    Engine::SystemClockSource m_clock;
    Server m_server __attribute__((guarded_by(RoomsThread)));
};

TcpServer::TcpServer(std::uint16_t port, const ServerLimits& limits, const std::string& host)
    : m_host(std::make_unique<Host>(host, port, limits))
{
}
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
