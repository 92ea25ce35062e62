#include "services/backend/server/HttpServer.h"

#include "services/backend/server/Limits.h"
#include "services/backend/server/LowPriorityQueue.h"
#include "services/sockets/Mutex.h"

#include <algorithm>
#include <chrono>
#include <deque>
#include <sstream>
#include <thread>

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <netinet/tcp.h>

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

namespace Backend
{

namespace
{

using namespace std::chrono_literals;

// Newcomers wait outside until they say something.
void ListenFirst(tcp::acceptor& acceptor)
{
    const int seconds = int(std::chrono::seconds(Limits::LongestRequest).count());
    setsockopt(acceptor.native_handle(), IPPROTO_TCP, TCP_DEFER_ACCEPT, &seconds, sizeof seconds);
}

// At the door, until somebody lets them in. Whoever is turned away there costs the workers nothing.
class Newcomer
{
public:
    // The next who waits, if there is one.
    explicit Newcomer(tcp::acceptor& acceptor)
    {
        auto size = socklen_t(m_client.capacity());
        m_socket = accept4(acceptor.native_handle(), m_client.data(), &size, SOCK_CLOEXEC);
        if (IsThere())
            m_client.resize(size);
    }
    Newcomer(Newcomer&& other) noexcept
        : m_socket(std::exchange(other.m_socket, -1)),
          m_client(std::move(other.m_client))
    {
    }
    ~Newcomer()
    {
        if (IsThere())
            close(m_socket);
    }

    bool IsThere() const { return m_socket >= 0; }
    asio::ip::address Address() const { return m_client.address(); }

    // Perhaps after half a word.
    bool HasLeft() const
    {
        char byte = 0;
        const auto size = recv(m_socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT);
        return size == 0 || (size < 0 && errno != EAGAIN);
    }

    tcp::socket LetIn(asio::io_context& context)
    {
        tcp::socket socket(context, m_client.protocol(), std::exchange(m_socket, -1));
        error_code ignored;
        socket.set_option(tcp::no_delay(true), ignored);
        return socket;
    }

private:
    int m_socket;
    tcp::endpoint m_client;
};

// One thread with its connections, and a request handler that reads for them.
class Worker
{
public:
    Worker(
        const SharedState& shared, const Sockets::Proxy& proxy, TimeBudget& budget, const Callbacks& callbacks,
        std::size_t threads)
        : m_proxy(proxy),
          m_budget(budget),
          m_callbacks(callbacks),
          m_connections(threads)
    {
        if (!shared.DatabaseFile().empty())
            m_reader.emplace(shared, Database::Use::Read);
        m_thread = std::jthread([this] { m_context.run(); });
    }
    ~Worker() { End(); }

    // For one more newcomer.
    bool HasTime() const { return m_entering < 64; }

    void Add(Newcomer newcomer)
    {
        ++m_entering;
        asio::post(
            m_context,
            [this, newcomer = std::move(newcomer)]() mutable
            {
                --m_entering;
                const auto connection = std::make_shared<Connection>(
                    newcomer.LetIn(m_context), m_proxy, m_budget, m_callbacks, m_reader ? &*m_reader : nullptr,
                    m_connections);
                m_connections.Add(connection);
                connection->Read();
            });
    }

    void End()
    {
        m_context.stop();
        if (m_thread.joinable())
            m_thread.join();
        m_reader.reset();
    }

private:
    const Sockets::Proxy& m_proxy;
    TimeBudget& m_budget;
    const Callbacks& m_callbacks;
    Connections m_connections; // They end with the context.
    std::optional<RequestHandler> m_reader;
    std::atomic<int> m_entering = 0;
    asio::io_context m_context{1};
    asio::executor_work_guard<asio::io_context::executor_type> m_work{m_context.get_executor()};
    std::jthread m_thread;
};

tcp::endpoint Resolve(asio::io_context& context, const std::string& host, std::uint16_t port)
{
    tcp::resolver resolver(context);
    const auto flags = tcp::resolver::flags();
    error_code error;
    auto found = resolver.resolve(tcp::v4(), host, std::to_string(port), flags, error);
    if (error)
        found = resolver.resolve(tcp::v6(), host, std::to_string(port), flags, error);
    if (error)
        throw std::runtime_error("There is no host " + host);
    return *found.begin();
}

ServerSettings WithAddress(ServerSettings settings, const tcp::acceptor& acceptor)
{
    if (settings.m_address.empty())
    {
        tcp::endpoint endpoint = acceptor.local_endpoint();
        if (endpoint.address().is_unspecified())
            endpoint.address(asio::ip::address_v4::loopback());
        std::ostringstream address;
        address << "http://" << endpoint;
        settings.m_address = address.str();
    }
    return settings;
}

} // namespace

class HttpServer::Host
{
public:
    Host(
        ServerSettings settings, const std::string& host, std::uint16_t port,
        std::shared_ptr<const Engine::ClockSource> clock, std::size_t readers)
        : m_acceptor(m_door.Context(), Resolve(m_context, host, port)),
          m_clock(std::move(clock)),
          m_shared(WithAddress(std::move(settings), m_acceptor), *m_clock),
          m_budget(readers)
    {
        for (std::size_t i = 0; i < readers; ++i)
            m_workers.push_back(std::make_unique<Worker>(m_shared, m_proxy, m_budget, m_callbacks, readers));
        ListenFirst(m_acceptor);
        m_acceptor.non_blocking(true);
        Accept();
        Tidy();
    }
    ~Host()
    {
        m_door.End();
        m_lowPriority.End();
        for (const auto& worker : m_workers)
            worker->End();
        const Sockets::Lock lock(m_mutex);
        m_waiting.clear(); // Before the workers whose they are.
    }

    const Orvane::Deployment& Deployment() const { return m_shared.m_deployment; }
    void Run() { m_context.run(); }
    void Stop() { m_context.stop(); }

private:
    // Newcomers wait outside while nobody has time to hear them, or some would have to leave again for the next ones.
    void Accept()
    {
        constexpr int Together = 100; // Then it looks whether the server ends.
        m_acceptor.async_wait(
            tcp::acceptor::wait_read,
            [this](error_code)
            {
                for (int i = 0; i < Together; ++i)
                {
                    if (std::ranges::none_of(m_workers, [](const auto& worker) { return worker->HasTime(); }))
                        return AcceptLater();
                    Newcomer newcomer(m_acceptor);
                    if (!newcomer.IsThere() && errno != EAGAIN && errno != ECONNABORTED)
                        return AcceptLater(); // There may be too many open files, until some connections end.
                    if (!newcomer.IsThere())
                        break;
                    if (!newcomer.HasLeft() && !ComesTooOften(newcomer.Address()))
                        NextWorker().Add(std::move(newcomer));
                }
                Accept();
            });
    }

    Worker& NextWorker()
    {
        do
            ++m_accepted;
        while (!m_workers[m_accepted % m_workers.size()]->HasTime());
        return *m_workers[m_accepted % m_workers.size()];
    }

    // Turned away at once, so that nobody else waits behind them.
    bool ComesTooOften(const asio::ip::address& client)
    {
        return !m_proxy.Is(client) && !m_newcomers.Take(Sockets::OriginOf(client), 1, TimeBudget::Now());
    }

    void AcceptLater()
    {
        m_acceptTimer.expires_after(5ms);
        m_acceptTimer.async_wait([this](error_code) { Accept(); });
    }

    void Announce(ConnectionPointer connection)
    {
        const Sockets::Lock lock(m_mutex);
        if (m_waiting.empty())
            asio::post(m_context, [this] { Write(); });
        m_waiting.push_back(std::move(connection));
    }

    void Write()
    {
        constexpr std::size_t Together = 16; // The first has to wait for the last.
        constexpr std::size_t Much = 32 * 1024;

        std::vector<ConnectionPointer> waiting;
        {
            const Sockets::Lock lock(m_mutex);
            for (std::size_t size = 0; !m_waiting.empty() && waiting.size() < Together && size < Much;)
            {
                size += m_waiting.front()->RequestSize();
                waiting.push_back(std::move(m_waiting.front()));
                m_waiting.pop_front();
            }
            if (!m_waiting.empty())
                asio::post(m_context, [this] { Write(); });
        }
        std::vector<PendingRequest*> requests;
        for (const ConnectionPointer& connection : waiting)
            if (PendingRequest& pending = connection->PendingFor(m_writer); !pending.IsDone())
                requests.push_back(&pending);
        m_writer.Finish(requests);
        for (ConnectionPointer& connection : waiting)
            Connection::RespondLater(std::move(connection));
    }

    // Little at a time, so that nobody waits for it.
    void Tidy()
    {
        m_tidyTimer.expires_after(m_writer.Tidy() ? 20ms : 10s);
        m_tidyTimer.async_wait([this](error_code) { Tidy(); });
    }

    std::vector<std::unique_ptr<Worker>> m_workers; // The context may hold sockets of theirs to its end.
    asio::io_context m_context{1};
    PatientThread m_door; // Newcomers wait for those who are there.
    asio::steady_timer m_acceptTimer{m_door.Context()};
    asio::steady_timer m_tidyTimer{m_context};
    tcp::acceptor m_acceptor;
    std::shared_ptr<const Engine::ClockSource> m_clock;
    const SharedState m_shared;
    RequestHandler m_writer{m_shared, Database::Use::Write};
    const Sockets::Proxy m_proxy{m_shared.m_settings.m_proxy};
    TimeBudget m_budget;
    const Callbacks m_callbacks{
        .m_write = [this](ConnectionPointer connection) { Announce(std::move(connection)); },
        .m_serveLater = [this](std::weak_ptr<Connection> connection, TimeBudget::Time debt)
        { m_lowPriority.Join(std::move(connection), debt); },
        .m_onServedLate = [this](TimeBudget::Time spent) { m_lowPriority.GoOn(spent); }};
    LowPriorityQueue m_lowPriority{m_shared, m_callbacks};
    Sockets::Budgets m_newcomers{Limits::NewcomersOfOrigin};
    std::size_t m_accepted = 0;
    Sockets::Mutex m_mutex;
    std::deque<ConnectionPointer> m_waiting __attribute__((guarded_by(m_mutex))); // To have something written.
};

HttpServer::HttpServer(
    ServerSettings settings, const std::string& host, std::uint16_t port,
    std::shared_ptr<const Engine::ClockSource> clock, std::size_t readers)
    : m_host(std::make_unique<Host>(std::move(settings), host, port, std::move(clock), readers))
{
}
HttpServer::~HttpServer() = default;

const Orvane::Deployment& HttpServer::Deployment() const
{
    return m_host->Deployment();
}
void HttpServer::Run()
{
    m_host->Run();
}
void HttpServer::Stop()
{
    m_host->Stop();
}

} // namespace Backend
