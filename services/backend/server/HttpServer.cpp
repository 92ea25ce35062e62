#include "services/backend/server/HttpServer.h"

#include "services/backend/server/Clerk.h"
#include "services/backend/server/Limits.h"
#include "services/backend/server/TimeBudget.h"
#include "services/sockets/Cores.h"
#include "services/sockets/Mutex.h"
#include "services/sockets/Share.h"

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
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;
using boost::system::error_code;

namespace Backend
{

namespace
{

using namespace std::chrono_literals;

class Connection;
using ConnectionPointer = std::shared_ptr<Connection>;

std::chrono::nanoseconds Now()
{
    return std::chrono::steady_clock::now().time_since_epoch();
}

// The connections of one thread. However many say nothing, or too slowly, newcomers get a place.
class Connections
{
public:
    explicit Connections(std::size_t threads)
        : m_most(Limits::Connections / threads),
          m_mostHeld(Limits::Held / threads)
    {
    }

    void Add(const ConnectionPointer& connection);

    // Ends those who hold most, until the others fit.
    void KeepWithinMemory();

    std::size_t m_held = 0;

private:
    const std::size_t m_most;
    const std::size_t m_mostHeld;
    std::vector<std::weak_ptr<Connection>> m_open; // Some have ended.
};

// What the threads that have connections share.
struct Common
{
    TimeBudget m_budget{Sockets::CountCores()};
    std::function<void(ConnectionPointer connection)> m_write; // Takes over an errand, until the connection responds.
};

// One client, who asks one thing after another.
class Connection : public std::enable_shared_from_this<Connection>
{
public:
    Connection(tcp::socket socket, Common& common, Clerk* reader, Connections& all)
        : m_address(AddressOf(socket)),
          m_stream(std::move(socket)),
          m_timer(m_stream.get_executor()),
          m_common(common),
          m_reader(reader),
          m_all(all),
          m_held(all.m_held)
    {
        m_buffer.reserve(Limits::Header); // As much as it reads at once.
    }

    void Read()
    {
        m_waitingSince = Now();
        m_parser.emplace();
        m_parser->header_limit(Limits::Header);
        m_parser->body_limit(Limits::Body);
        m_parser->eager(true);
        m_held.Resize(0);
        m_stream.expires_after(Limits::LongestRequest);
        ReadOn();
    }

    // For its next request.
    std::chrono::nanoseconds WaitingSince() const { return m_waitingSince; }
    std::size_t Held() const { return m_held.Size(); }

    void Close()
    {
        m_stream.close();
        m_held.Resize(0);
    }

    // By a clerk who may have to open it first.
    Errand& ErrandFor(Clerk& clerk)
    {
        if (!m_errand)
            Begin(clerk);
        return *m_errand;
    }

    auto Executor() { return m_stream.get_executor(); }

    void Respond()
    {
        const std::chrono::nanoseconds now = Now();
        m_common.m_budget.Settle(m_payer, m_errand->Spent() - m_expected, now - m_begin - m_errand->Spent(), now);
        m_response = {http::status::ok, Request().version()};
        m_response.set(http::field::content_type, "application/json");
        m_response.body() = m_errand->Reply();
        m_errand.reset();
        Send(Request().keep_alive());
    }

private:
    using HttpRequest = http::request<http::string_body>;

    static std::string AddressOf(const tcp::socket& socket)
    {
        error_code error;
        const auto address = socket.remote_endpoint(error).address();
        return address.is_loopback() ? "" : address.to_string();
    }

    const HttpRequest& Request() const { return m_parser->get(); }
    std::string_view Header(std::string_view name) const
    {
        const auto value = Request()[{name.data(), name.size()}];
        return {value.data(), value.size()};
    }

    void ReadOn()
    {
        http::async_read_some(
            m_stream, m_buffer, *m_parser,
            [self = shared_from_this()](error_code error, std::size_t)
            {
                if (error)
                    return self->Refuse(error);
                if (self->m_parser->is_done())
                    return self->Answer();
                self->Hold(self->Request().body().size());
                self->ReadOn();
            });
    }

    // Those whose requests can't be understood. Others have left.
    void Refuse(error_code error)
    {
        static const auto& ofHttp = error_code(http::error::bad_target).category();
        if (error.category() != ofHttp || error == http::error::end_of_stream || error == http::error::partial_message)
            return;
        const bool isLarge = error == http::error::body_limit || error == http::error::header_limit ||
                             error == http::error::buffer_overflow;
        m_response = {isLarge ? http::status::payload_too_large : http::status::bad_request, 11};
        Send(false);
    }

    void Hold(std::size_t size)
    {
        m_held.Resize(size);
        m_all.KeepWithinMemory();
    }

    void Answer()
    {
        constexpr auto LeastTime = 200us;
        constexpr auto TimePerByte = 20ns;
        if (Request().method() != http::verb::post)
        {
            const bool asksWhetherItRuns = Request().method() == http::verb::get && Request().target() == "/";
            m_response = {asksWhetherItRuns ? http::status::ok : http::status::method_not_allowed, Request().version()};
            return Send(Request().keep_alive());
        }
        m_payer = FindPayer();
        m_expected = LeastTime + Request().body().size() * TimePerByte;
        const std::chrono::nanoseconds wait = m_common.m_budget.Reserve(m_payer, m_expected, Now());
        if (wait <= 0ns)
            return Serve();
        m_timer.expires_after(wait);
        m_timer.async_wait([self = shared_from_this()](error_code) { self->Serve(); });
    }

    TimeBudget::Payer FindPayer() const
    {
        if (const auto user = m_reader ? m_reader->FindSender(Request().body()) : std::nullopt)
            return {std::to_string(*user), true};
        if (!m_address.empty())
            return {m_address, false};
        const std::string_view addresses = Header("X-Forwarded-For"); // The last one is the proxy's own word.
        return {std::string(addresses.substr(addresses.find_last_of(" ,") + 1)) + ' ', false};
    }

    void Serve()
    {
        if (!m_stream.socket().is_open())
            return;
        m_begin = Now();
        if (m_reader)
            Begin(*m_reader);
        if (m_errand && m_errand->IsDone())
            return Respond();
        m_common.m_write(shared_from_this());
    }

    void Begin(Clerk& clerk)
    {
        const auto path = Request().target();
        m_errand = clerk.Begin(
            {{path.data(), path.size()},
             Header("nonce"),
             Header("rhash"),
             Request().body(),
             Header("Accept-Language")});
    }

    void Send(bool keepsAlive)
    {
        if (!m_stream.socket().is_open()) // It had to make way for others meanwhile.
            return;
        m_response.keep_alive(keepsAlive);
        m_response.prepare_payload();
        Hold(m_response.body().size());
        http::async_write(
            m_stream, m_response,
            [self = shared_from_this()](error_code error, std::size_t)
            {
                if (error)
                    return;
                if (self->m_response.keep_alive())
                    return self->Read();
                self->m_stream.socket().shutdown(tcp::socket::shutdown_send, error);
                self->m_stream.expires_after(1s);
                self->Ignore();
            });
    }

    // What still comes, since closing at once would take the response away from the client.
    void Ignore()
    {
        m_buffer.clear();
        m_stream.async_read_some(
            m_buffer.prepare(Limits::Header),
            [self = shared_from_this()](error_code error, std::size_t)
            {
                if (!error)
                    self->Ignore();
            });
    }

    const std::string m_address; // Empty on this machine, where a proxy may be.
    std::chrono::nanoseconds m_waitingSince{};
    boost::beast::tcp_stream m_stream;
    asio::steady_timer m_timer;
    Common& m_common;
    Clerk* m_reader; // Null where only one clerk can use the database.
    Connections& m_all;
    Sockets::Share m_held;
    boost::beast::flat_buffer m_buffer;
    std::optional<http::request_parser<http::string_body>> m_parser; // Each is good for one request.
    http::response<http::string_body> m_response;

    TimeBudget::Payer m_payer;
    std::chrono::nanoseconds m_expected{};
    std::chrono::nanoseconds m_begin{};
    std::optional<Errand> m_errand;
};

void Connections::Add(const ConnectionPointer& connection)
{
    if (m_open.size() >= m_most)
        std::erase_if(m_open, [](const auto& open) { return open.expired(); });
    if (m_open.size() >= m_most)
    {
        const auto slowest =
            std::ranges::min_element(m_open, {}, [](const auto& open) { return open.lock()->WaitingSince(); });
        slowest->lock()->Close();
        m_open.erase(slowest);
    }
    m_open.push_back(connection);
}

void Connections::KeepWithinMemory()
{
    const auto held = [](const auto& open)
    {
        const auto connection = open.lock();
        return connection ? connection->Held() : 0;
    };
    while (m_held > m_mostHeld)
    {
        const auto largest = std::ranges::max_element(m_open, {}, held);
        if (largest == m_open.end() || held(*largest) == 0)
            return;
        largest->lock()->Close();
    }
}

// One thread with its connections, and a clerk who reads for them.
class Worker
{
public:
    Worker(const Premises& premises, Common& common, std::size_t threads) : m_common(common), m_connections(threads)
    {
        if (!premises.DatabaseFile().empty())
            m_reader.emplace(premises, Database::Use::Read);
        m_thread = std::jthread([this] { m_context.run(); });
    }
    ~Worker() { End(); }

    asio::io_context& Context() { return m_context; }

    void Add(tcp::socket socket)
    {
        asio::post(
            m_context,
            [this, socket = std::move(socket)]() mutable
            {
                const auto connection = std::make_shared<Connection>(
                    std::move(socket), m_common, m_reader ? &*m_reader : nullptr, m_connections);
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
    Common& m_common;
    Connections m_connections; // They end with the context.
    std::optional<Clerk> m_reader;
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
        : m_acceptor(m_context, Resolve(m_context, host, port)),
          m_clock(std::move(clock)),
          m_premises(WithAddress(std::move(settings), m_acceptor), *m_clock)
    {
        m_common.m_write = [this](ConnectionPointer connection) { Announce(std::move(connection)); };
        for (std::size_t i = 0; i < readers; ++i)
            m_workers.push_back(std::make_unique<Worker>(m_premises, m_common, readers));
        Accept();
        Tidy();
    }
    ~Host()
    {
        for (const auto& worker : m_workers)
            worker->End();
        const Sockets::Lock lock(m_mutex);
        m_waiting.clear(); // Before the workers whose they are.
    }

    const Orvane::Deployment& Deployment() const { return m_premises.m_deployment; }
    void Run() { m_context.run(); }
    void Stop() { m_context.stop(); }

private:
    void Accept()
    {
        Worker& worker = *m_workers[m_accepted++ % m_workers.size()];
        m_acceptor.async_accept(
            worker.Context(),
            [this, &worker](error_code error, tcp::socket socket)
            {
                if (error)
                    return AcceptLater();
                socket.set_option(tcp::no_delay(true), error);
                worker.Add(std::move(socket));
                Accept();
            });
    }

    // There may be too many open files, until some connections end.
    void AcceptLater()
    {
        m_acceptTimer.expires_after(50ms);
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

        std::vector<ConnectionPointer> waiting;
        {
            const Sockets::Lock lock(m_mutex);
            const auto end = m_waiting.begin() + std::ptrdiff_t(std::min(m_waiting.size(), Together));
            waiting.assign(std::move_iterator(m_waiting.begin()), std::move_iterator(end));
            m_waiting.erase(m_waiting.begin(), end);
            if (!m_waiting.empty())
                asio::post(m_context, [this] { Write(); });
        }
        std::vector<Errand*> errands;
        for (const ConnectionPointer& connection : waiting)
            if (Errand& errand = connection->ErrandFor(m_writer); !errand.IsDone())
                errands.push_back(&errand);
        m_writer.Finish(errands);
        for (ConnectionPointer& connection : waiting)
        {
            const auto executor = connection->Executor();
            asio::post(executor, [connection = std::move(connection)] { connection->Respond(); });
        }
    }

    // Little at a time, so that nobody waits for it.
    void Tidy()
    {
        m_common.m_budget.Tidy(Now());
        m_tidyTimer.expires_after(m_writer.Tidy() ? 20ms : 10s);
        m_tidyTimer.async_wait([this](error_code) { Tidy(); });
    }

    std::vector<std::unique_ptr<Worker>> m_workers; // The context may hold sockets of theirs to its end.
    asio::io_context m_context{1};
    asio::steady_timer m_acceptTimer{m_context};
    asio::steady_timer m_tidyTimer{m_context};
    tcp::acceptor m_acceptor;
    std::shared_ptr<const Engine::ClockSource> m_clock;
    const Premises m_premises;
    Clerk m_writer{m_premises, Database::Use::Write};
    Common m_common;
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
