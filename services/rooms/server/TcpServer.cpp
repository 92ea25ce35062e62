#include "services/rooms/server/TcpServer.h"

#include "engine/time/ClockSource.h"
#include "services/rooms/transport/MessageStream.h"
#include "services/sockets/Cores.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <unordered_map>

#include <boost/asio/bind_executor.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

namespace Rooms
{

namespace
{

constexpr auto UpdateInterval = std::chrono::milliseconds(50);
constexpr std::size_t MaxBacklog = 1024 * 1024; // A client that reads this far behind never catches up.
constexpr std::size_t FlushedTogether = 16;     // Fewer aren't worth waking a thread.

// One client's end, which any thread may use.
class Session
{
public:
    Session(Server::ConnectionId id, tcp::socket socket) : m_id(id), m_socket(std::move(socket)) {}

    // From a closed socket comes an error, too, so that whoever reads hears of its end.
    template<class Handler>
    void Read(Handler&& handler)
    {
        const std::lock_guard lock(m_mutex);
        m_socket.async_read_some(asio::buffer(m_chunk), std::forward<Handler>(handler));
    }

    // Keeps what has been read for the thread that has the rooms. False when that hasn't taken the last of it yet: then
    // it reads on itself once it has, so that nobody sends faster than the rooms can follow.
    bool Keep(std::size_t size, bool hasEnded)
    {
        const std::lock_guard lock(m_mutex);
        m_arrived.insert(m_arrived.end(), m_chunk.begin(), m_chunk.begin() + std::ptrdiff_t(size));
        m_hasEnded = hasEnded;
        m_isPaused = std::exchange(m_isWaiting, true);
        return !m_isPaused;
    }

    struct Turn
    {
        bool m_hasEnded;
        bool m_isPaused;
    };
    Turn Take()
    {
        const std::lock_guard lock(m_mutex);
        m_incoming.Append(m_arrived);
        m_arrived.clear();
        m_isWaiting = false;
        return {m_hasEnded, std::exchange(m_isPaused, false)};
    }

    // True when a flush has to follow.
    bool Send(std::span<const std::byte> notice)
    {
        const std::lock_guard lock(m_mutex);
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
        const std::lock_guard lock(m_mutex);
        if (m_socket.is_open())
            Write();
        m_isFlushing = m_socket.is_open() && !m_outgoing.IsEmpty();
        if (m_isFlushing)
            m_socket.async_wait(tcp::socket::wait_write, [self](error_code) { self->Flush(self); });
    }

    // With what still fits.
    void Close()
    {
        const std::lock_guard lock(m_mutex);
        Write();
        Shut();
    }

    std::size_t Size()
    {
        const std::lock_guard lock(m_mutex);
        return m_incoming.Capacity() + m_arrived.capacity() + m_outgoing.Capacity();
    }

    const Server::ConnectionId m_id;
    MessageStream m_incoming{MaxRequestSize}; // Only for the thread that has the rooms.

private:
    void Write()
    {
        error_code ignored;
        const std::span<const std::byte> rest = m_outgoing.Content();
        m_outgoing.Take(m_socket.write_some(asio::buffer(rest.data(), rest.size()), ignored));
    }

    void Shut()
    {
        error_code ignored;
        m_socket.shutdown(tcp::socket::shutdown_send, ignored);
        m_socket.close(ignored);
    }

    std::mutex m_mutex; // For all that follows.
    tcp::socket m_socket;
    std::array<std::byte, 2048> m_chunk;
    Bytes m_arrived;
    bool m_hasEnded = false;
    bool m_isWaiting = false; // For the thread that has the rooms.
    bool m_isPaused = false;  // Nobody reads until that thread does.
    ByteQueue m_outgoing;
    bool m_isFlushing = false;
};

using SessionPointer = std::shared_ptr<Session>;
using Sessions = std::vector<SessionPointer>;

} // namespace

// One thread has the rooms to itself. Most work is reading and writing, which the others do.
class TcpServer::Host : private Server::Outlet
{
public:
    Host(std::uint16_t port, const ServerLimits& limits)
        : m_acceptor(m_context, tcp::endpoint(tcp::v4(), port)),
          m_server(m_clock, *this, limits)
    {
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
            asio::any_io_executor(m_workers.get_executor()),
            asio::bind_executor(
                m_context.get_executor(),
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
                }));
    }

    void Read(const SessionPointer& session)
    {
        session->Read(
            [this, session](error_code error, std::size_t size)
            {
                if (!session->Keep(size, bool(error)))
                    return;
                Announce(session);
                if (!error)
                    Read(session);
            });
    }

    void Announce(const SessionPointer& session)
    {
        const std::lock_guard lock(m_arrivedMutex);
        if (m_arrived.empty())
            asio::post(m_context, [this] { ReceiveAll(); });
        m_arrived.push_back(session);
    }

    void ReceiveAll()
    {
        Sessions arrived;
        {
            const std::lock_guard lock(m_arrivedMutex);
            arrived.swap(m_arrived);
        }
        for (const SessionPointer& session : arrived)
            Receive(session);
    }

    void Receive(const SessionPointer& session)
    {
        const Session::Turn turn = session->Take();
        while (const auto message = session->m_incoming.Next())
            m_server.Received(session->m_id, *message);
        if (turn.m_hasEnded || session->m_incoming.IsBroken())
            return Lose(*session);
        Weigh(*session);
        if (turn.m_isPaused)
            Read(session);
    }

    void Weigh(Session& session) { m_server.Holds(session.m_id, session.Size()); }

    void Lose(Session& session)
    {
        session.Close();
        m_sessions.erase(session.m_id);
        m_server.Lost(session.m_id);
    }

    // Notices of one moment leave together.
    void Send(Server::ConnectionId connection, std::span<const std::byte> notice) override
    {
        const SessionPointer& session = m_sessions.at(connection);
        if (!session->Send(notice))
            return;
        if (m_toFlush.empty())
            asio::post(m_context, [this] { FlushAll(); });
        m_toFlush.push_back(session);
    }

    void Close(Server::ConnectionId connection) override
    {
        m_sessions.at(connection)->Close();
        m_sessions.erase(connection);
    }

    void FlushAll()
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
    tcp::acceptor m_acceptor;
    bool m_isAccepting = false;
    Server::ConnectionId m_lastConnection = 0;
    std::unordered_map<Server::ConnectionId, SessionPointer> m_sessions;
    std::mutex m_arrivedMutex;
    Sessions m_arrived; // Since the rooms' last turn.
    Sessions m_toFlush;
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
