/*
 * Runs the rooms on the one thread in m_context and leaves the sockets to the threads of
 * m_workers. Input goes from a worker's Read through Announce to ReceiveSome, which lines sessions
 * up and hands their messages to m_server. What the server sends gathers in the sessions until
 * FlushAll writes it or shares it out among the workers. Posted tasks carry control between the
 * two sides, and a flag or count under a mutex limits how many are under way. A timer calls
 * Update, which also resumes accepting and reading that were put off.
 */
#include "services/rooms/server/TcpServer.h"

#include "engine/time/ClockSource.h"
#include "services/rooms/server/Session.h"
#include "services/sockets/Budgets.h"
#include "services/sockets/Cores.h"
#include "services/sockets/Origin.h"

#include <algorithm>
#include <map>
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
constexpr std::size_t FlushedTogether = 16; // Fewer aren't worth waking a thread.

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
    // Of several addresses only the first is used.
    return *found.begin();
}

using SessionPointer = std::shared_ptr<Session>;
using Sessions = std::vector<SessionPointer>;

// Connections that wait for a thread, by when they are due: those that need much time wait behind the others.
using Line = std::multimap<Time, SessionPointer>;

SessionPointer TakeFirst(Line& line)
{
    return line.empty() ? nullptr : line.extract(line.begin()).mapped();
}

} // namespace

// Only one thread uses the rooms. Most work is reading and writing, which the other threads do.
class TcpServer::Host : private Server::Outlet
{
public:
    // The constructing thread may pass for the rooms' thread, since handlers of m_context don't
    // run before Run.
    Host(const std::string& host, std::uint16_t port, const ServerLimits& limits)
        : m_newcomers({double(limits.m_perAddress), 2 * double(limits.m_perAddress)}),
          m_server(m_clock, *this, limits)
    {
        Listen(host, port);
        RoomsThread.Assume();
        Update();
    }

    // The workers' handlers use the members of this host, so they have to end before any member is
    // destroyed.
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
        // The address family is settled now. Options come before bind, which is too late for
        // v6_only, and calls without an error code throw, so a port that is taken ends the
        // construction.
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        if (endpoint.protocol() == tcp::v6())
            m_acceptor.set_option(asio::ip::v6_only(false));
        // Connections inherit this. What a client doesn't read waits here, where it is counted, not in the kernel.
        m_acceptor.set_option(tcp::socket::send_buffer_size(64 * 1024));
        m_acceptor.bind(endpoint);
        m_acceptor.listen();
    }

    void Update() __attribute__((requires_capability(RoomsThread)))
    {
        m_server.Update();
        // Clients that send too often get their next reading here, so about 20 a second at most.
        for (const SessionPointer& session : std::exchange(m_toReadLater, {}))
            Read(session);
        if (!m_isAccepting)
            Accept();
        // Counts from the end of the work above, so slow updates don't pile up.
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
        const auto onAccepted = [this](error_code error, tcp::socket socket)
        {
            RoomsThread.Assume();
            m_isAccepting = false;
            if (error)
                return;
            Open(std::move(socket));
            Accept();
        };
        // Keeps Update from accepting a second time meanwhile. The new socket gets the workers'
        // executor, so its reads and writes complete there, while onAccepted is bound to the
        // rooms' thread.
        m_isAccepting = true;
        m_acceptor.async_accept(
            asio::any_io_executor(m_workers.get_executor()), asio::bind_executor(m_context.get_executor(), onAccepted));
    }

    void Open(tcp::socket socket) __attribute__((requires_capability(RoomsThread)))
    {
        error_code error;
        const std::string address = Sockets::OriginOf(socket.remote_endpoint(error).address());
        if (!m_newcomers.Take(address, 1, m_clock.Monotonic()))
            return; // Closes it at once: others would wait behind an address that connects without end.
        // Session reads and writes while it holds its mutex; a socket that blocks would stop every
        // thread that needs this session.
        socket.non_blocking(true, error);
        socket.set_option(tcp::no_delay(true), error);
        const auto session = std::make_shared<Session>(++m_lastConnection, std::move(socket));
        // Comes before Opened, since Send and Close look connections up with at, which throws for
        // an unknown one.
        m_sessions.emplace(session->m_id, session);
        m_server.Opened(session->m_id, address);
        Read(session);
    }

    // The handler's copy of the pointer keeps the session alive after m_sessions has dropped it.
    // After an error no reading follows; the rooms' thread learns of it through m_hasEnded.
    void Read(const SessionPointer& session)
    {
        session->Read(
            [this, session](error_code error, std::size_t size)
            {
                const Session::Reading reading = session->QueueReceived(size, bool(error), m_clock.Monotonic());
                if (reading.m_hasNews)
                    Announce(session);
                // Either this or Receive starts the next reading, depending on whether it was
                // paused, but not both: m_chunk has room for one.
                if (reading.m_goesOn && !error)
                    Read(session);
            });
    }

    void Announce(const SessionPointer& session)
    {
        const Lock lock(m_receivedMutex);
        m_received.push_back(session);
        // ReceiveSome sets this flag anew under the same mutex, after a look at m_received, so no
        // session is left there without a task to fetch it.
        if (!std::exchange(m_isReceiving, true))
            Post(&Host::ReceiveSome);
    }

    // Calls it on the rooms' thread, after what waits there already.
    void Post(void (Host::*act)())
    {
        asio::post(
            m_context,
            [this, act]
            {
                RoomsThread.Assume();
                (this->*act)();
            });
    }

    // Stops after a moment, since new messages may be due before the rest.
    void ReceiveSome() __attribute__((requires_capability(RoomsThread)))
    {
        constexpr auto Moment = std::chrono::microseconds(300);

        for (const SessionPointer& session : FetchReceived())
            LineUp(session);
        const Time now = m_clock.Monotonic();
        const Time end = now + Moment;
        // With now as its end, Receive stops after the first message.
        if (!m_toReceiveLater.empty() && m_toReceiveLater.begin()->first <= now)
            Receive(TakeFirst(m_toReceiveLater), now); // One message, or they would wait for ever.
        // Clients with a large handicap get their turn here only while nobody else waits, but then
        // even before they are due.
        while (m_clock.Monotonic() < end && !(m_toReceive.empty() && m_toReceiveLater.empty()))
            Receive(TakeFirst(m_toReceive.empty() ? m_toReceiveLater : m_toReceive), end);

        const Lock lock(m_receivedMutex);
        // Posts itself again rather than going on, so that updates, new connections and flushes
        // get their turn in between.
        m_isReceiving = !m_toReceive.empty() || !m_toReceiveLater.empty() || !m_received.empty();
        if (m_isReceiving)
            Post(&Host::ReceiveSome);
    }

    Sessions FetchReceived()
    {
        const Lock lock(m_receivedMutex);
        return std::exchange(m_received, {});
    }

    void LineUp(const SessionPointer& session) __attribute__((requires_capability(RoomsThread)))
    {
        constexpr auto Little = std::chrono::milliseconds(100);

        // In m_toReceive the time only sets the order, and nobody waits for it: with a handicap of
        // 80 ms a session lets those pass that come without one in the next 80 ms. With 250 ms it
        // goes to the other line.
        const Time handicap = m_server.Handicap(session->m_id);
        Line& line = handicap > Little ? m_toReceiveLater : m_toReceive;
        line.emplace(m_clock.Monotonic() + handicap, session);
    }

    void Receive(const SessionPointer& session, Time end) __attribute__((requires_capability(RoomsThread)))
    {
        // After a turn that was cut short, the messages already in m_messages come first, and
        // m_reading still describes the fetch that brought them.
        if (!std::exchange(session->m_hasMore, false))
            session->m_reading = session->FetchReceived();
        while (const auto message = session->m_messages.Next())
        {
            m_server.Received(session->m_id, *message);
            // May be set after the last message, too. The next turn then finds none and goes on to
            // the checks below.
            session->m_hasMore = m_clock.Monotonic() >= end;
            if (session->m_hasMore)
                return LineUp(session);
        }
        // Comes after the messages, so that what a client sent before it left still counts.
        if (session->m_reading.m_hasEnded || session->m_messages.IsBroken())
            return Lose(*session);
        Weigh(*session);
        // A reading that wasn't paused continues by itself, and a second one must not start beside
        // it.
        if (session->m_reading.m_wasPaused && session->m_reading.m_isTooOften)
            m_toReadLater.push_back(session);
        else if (session->m_reading.m_wasPaused)
            Read(session);
    }

    void Weigh(Session& session) __attribute__((requires_capability(RoomsThread)))
    {
        // Size counts capacity, not content, so buffers that a rush has left behind weigh, too.
        m_server.Holds(session.m_id, session.Size());
    }

    // The caller's pointer has to keep the session alive, since erase may drop the last other one.
    // For a connection that Close has removed already, erase does nothing.
    void Lose(Session& session) __attribute__((requires_capability(RoomsThread)))
    {
        session.Close();
        m_sessions.erase(session.m_id);
        m_server.Lost(session.m_id);
    }

    // Notices of one moment leave together.
    void Send(std::span<const Server::ConnectionId> receivers, std::span<const std::byte> notice) override
    {
        RoomsThread.Assume();
        const Outbox::Message message(notice);
        for (const Server::ConnectionId receiver : receivers)
            Send(m_sessions.at(receiver), message);
    }

    void Send(const SessionPointer& session, const Outbox::Message& notice)
        __attribute__((requires_capability(RoomsThread)))
    {
        // False means that a flush is already due or that the client was too far behind and its
        // socket is now closed.
        if (!session->Send(notice))
            return;
        // The flush runs after the current handler, on this same thread. Three notices to one
        // session until then make one entry and leave together.
        if (m_toFlush.empty())
            Post(&Host::FlushAll);
        m_toFlush.push_back(session);
    }

    // The session may still stand in a line or belong to a handler. A flush that comes later finds
    // its socket closed and does nothing.
    void Close(Server::ConnectionId connection) override
    {
        RoomsThread.Assume();
        m_sessions.at(connection)->Close();
        m_sessions.erase(connection);
    }

    void FlushAll() __attribute__((requires_capability(RoomsThread)))
    {
        // Leaves m_toFlush empty, so that the next Send posts a new flush.
        const Sessions sessions = std::exchange(m_toFlush, {});
        for (const SessionPointer& session : sessions)
            Weigh(*session);
        // Up to 16 sessions are written right here; 17 go to the workers.
        if (sessions.size() > FlushedTogether)
            return FlushLater(sessions);
        for (const SessionPointer& session : sessions)
            Flush(session);
    }

    void FlushLater(std::span<const SessionPointer> sessions)
    {
        constexpr auto TimePerByte = std::chrono::microseconds(2);

        const Time now = m_clock.Monotonic();
        Line line;
        // Little goes first, but waiting counts as well: 500 bytes stand 1 ms behind an empty
        // queue, 100,000 bytes 200 ms. Outgoing locks each session, so this is done before
        // m_flushMutex is taken.
        for (const SessionPointer& session : sessions)
            line.emplace(now + TimePerByte * session->Outgoing(), session);
        const Lock lock(m_flushMutex);
        m_toFlushLater.merge(line);
        // Rounded up: 16 waiting sessions are worth one thread, 17 two and 40 three, as far as
        // there are workers.
        const std::size_t useful = (m_toFlushLater.size() + FlushedTogether - 1) / FlushedTogether;
        for (; m_flushers < std::min(useful, m_workerCount); ++m_flushers)
            FlushOn();
    }

    void FlushOn()
    {
        // The time of posting tells Flush how long the workers kept it waiting.
        asio::post(m_workers, [this, now = m_clock.Monotonic()] { Flush(now); });
    }

    // Most work is writing. So it stops after a while, and this thread reads.
    void Flush(Time waitingSince)
    {
        constexpr Time Shortest = std::chrono::microseconds(100);
        constexpr Time Longest = std::chrono::milliseconds(5); // Or all threads could write and none read.

        const Time now = m_clock.Monotonic();
        // The busier the workers, the longer a turn: after a wait of 20 µs it lasts 100 µs, after
        // 1 ms 4 ms, and after 3 ms no more than 5 ms.
        const Time end = now + std::clamp(4 * (now - waitingSince), Shortest, Longest);
        while (const SessionPointer session = NextToFlush())
        {
            Flush(session);
            // The new task takes over this one's place in m_flushers, so the count stays.
            if (m_clock.Monotonic() >= end)
                return FlushOn();
        }
    }

    SessionPointer NextToFlush()
    {
        const Lock lock(m_flushMutex);
        SessionPointer next = TakeFirst(m_toFlushLater);
        // Signs off under the lock under which FlushLater counts, so a session that is added right
        // after this gets a new thread.
        if (!next)
            --m_flushers;
        return next;
    }

    void Flush(const SessionPointer& session)
    {
        // When the socket is full, the handler runs on a worker once there is room and lines the
        // session up again.
        session->Flush([this, session](error_code) { FlushLater(std::span(&session, 1)); });
    }

    // Members are built in this order, so the count comes before the pool. Of 8 cores 7 work here;
    // a single core still gets one worker.
    const std::size_t m_workerCount = std::max<std::size_t>(Sockets::CountCores(), 2) - 1;
    asio::thread_pool m_workers{m_workerCount};
    asio::io_context m_context{1};
    asio::steady_timer m_timer{m_context};

    tcp::acceptor m_acceptor{m_context};

    Sockets::Mutex m_receivedMutex;
    Sessions m_received __attribute__((guarded_by(m_receivedMutex))); // Connections with news for the rooms' thread.
    bool m_isReceiving __attribute__((guarded_by(m_receivedMutex))) = false;
    Sessions m_toReadLater __attribute__((guarded_by(RoomsThread))); // From the next update on.
    Line m_toReceive __attribute__((guarded_by(RoomsThread)));
    Line m_toReceiveLater __attribute__((guarded_by(RoomsThread))); // Of clients that have asked for much.

    Sockets::Mutex m_flushMutex;
    Line m_toFlushLater __attribute__((guarded_by(m_flushMutex)));
    std::size_t m_flushers __attribute__((guarded_by(m_flushMutex))) = 0; // Threads that write.

    bool m_isAccepting __attribute__((guarded_by(RoomsThread))) = false;
    Server::ConnectionId m_lastConnection __attribute__((guarded_by(RoomsThread))) = 0;
    std::unordered_map<Server::ConnectionId, SessionPointer> m_sessions __attribute__((guarded_by(RoomsThread)));
    Sessions m_toFlush __attribute__((guarded_by(RoomsThread)));
    Sockets::Budgets m_newcomers; // By address.
    Engine::SystemClockSource m_clock;
    // Comes last, as it is given the clock and this host: it is built after the other members and
    // destroyed before them.
    Server m_server __attribute__((guarded_by(RoomsThread)));
};

TcpServer::TcpServer(std::uint16_t port, const ServerLimits& limits, const std::string& host)
    : m_host(std::make_unique<Host>(host, port, limits))
{
}
// Stands here because deleting a Host takes its full definition.
TcpServer::~TcpServer() = default;

std::uint16_t TcpServer::Port() const
{
    return m_host->Port();
}
void TcpServer::Run()
{
    m_host->Run();
}
// Any thread may call this. Run returns without finishing what waits, and later calls of Run
// return at once, since nothing restarts m_context.
void TcpServer::Stop()
{
    m_host->Stop();
}

} // namespace Rooms
