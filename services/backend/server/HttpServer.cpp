#include "services/backend/server/HttpServer.h"

#include "engine/time/ClockSource.h"
#include "services/sockets/Share.h"

#include <algorithm>
#include <chrono>
#include <sstream>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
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

constexpr std::size_t LargestHeader = 8 * 1024;
constexpr std::size_t LargestBody = 1024 * 1024;
constexpr auto LongestRequest = 30s; // From the end of the one before.
constexpr std::size_t MostConnections = 2048;
constexpr std::size_t MostHeld = 64 * 1024 * 1024; // Of requests and replies on their way.

class Connection;

// All that are open. However many say nothing, or too slowly, newcomers get a place.
class Connections
{
public:
    void Add(const std::shared_ptr<Connection>& connection);

    // Ends those who hold most, until the others fit.
    void KeepWithinMemory();

    std::size_t m_held = 0;

private:
    std::vector<std::weak_ptr<Connection>> m_open; // Some have ended.
};

// One client, who asks one thing after another.
class Connection : public std::enable_shared_from_this<Connection>
{
public:
    Connection(tcp::socket socket, Server& server, Connections& all)
        : m_stream(std::move(socket)),
          m_server(server),
          m_all(all),
          m_held(all.m_held)
    {
        m_buffer.reserve(LargestHeader); // As much as it reads at once.
    }

    void Read()
    {
        m_waitingSince = std::chrono::steady_clock::now();
        m_parser.emplace();
        m_parser->header_limit(LargestHeader);
        m_parser->body_limit(LargestBody);
        m_parser->eager(true);
        m_held.Resize(0);
        m_stream.expires_after(LongestRequest);
        ReadOn();
    }

    // For its next request.
    std::chrono::steady_clock::time_point WaitingSince() const { return m_waitingSince; }
    std::size_t Held() const { return m_held.Size(); }

    void Close()
    {
        m_stream.close();
        m_held.Resize(0);
    }

private:
    void ReadOn()
    {
        http::async_read_some(
            m_stream, m_buffer, *m_parser,
            [self = shared_from_this()](error_code error, std::size_t)
            {
                if (error)
                    return;
                if (self->m_parser->is_done())
                    return self->Answer();
                self->Hold(self->m_parser->get().body().size());
                self->ReadOn();
            });
    }

    void Hold(std::size_t size)
    {
        m_held.Resize(size);
        m_all.KeepWithinMemory();
    }

    void Answer()
    {
        const http::request<http::string_body>& request = m_parser->get();
        const auto header = [&request](std::string_view name) -> std::string_view
        {
            const auto value = request[{name.data(), name.size()}];
            return {value.data(), value.size()};
        };

        m_response = {http::status::ok, request.version()};
        m_response.keep_alive(request.keep_alive());
        if (request.method() == http::verb::post)
        {
            m_response.set(http::field::content_type, "application/json");
            const auto path = request.target();
            m_response.body() = m_server.Answer(
                {{path.data(), path.size()},
                 header("nonce"),
                 header("rhash"),
                 request.body(),
                 header("Accept-Language")});
        }
        else
            m_response.result(http::status::method_not_allowed);
        m_response.prepare_payload();
        Hold(m_response.body().size());
        http::async_write(
            m_stream, m_response,
            [self = shared_from_this()](error_code error, std::size_t)
            {
                if (!error && self->m_response.keep_alive())
                    self->Read();
            });
    }

    std::chrono::steady_clock::time_point m_waitingSince;
    boost::beast::tcp_stream m_stream;
    Server& m_server;
    Connections& m_all;
    Sockets::Share m_held;
    boost::beast::flat_buffer m_buffer;
    std::optional<http::request_parser<http::string_body>> m_parser; // Each is good for one request.
    http::response<http::string_body> m_response;
};

void Connections::Add(const std::shared_ptr<Connection>& connection)
{
    if (m_open.size() >= MostConnections)
        std::erase_if(m_open, [](const auto& open) { return open.expired(); });
    if (m_open.size() >= MostConnections)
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
    while (m_held > MostHeld)
        std::ranges::max_element(m_open, {}, held)->lock()->Close();
}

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
        std::shared_ptr<const Engine::ClockSource> clock)
        : m_acceptor(m_context, Resolve(m_context, host, port)),
          m_clock(std::move(clock)),
          m_server(WithAddress(std::move(settings), m_acceptor), *m_clock)
    {
        Accept();
        Tidy();
    }

    const Orvane::Deployment& Deployment() const { return m_server.Deployment(); }
    void Run() { m_context.run(); }
    void Stop() { m_context.stop(); }

private:
    void Accept()
    {
        m_acceptor.async_accept(
            [this](error_code error, tcp::socket socket)
            {
                if (error)
                    return AcceptLater();
                socket.set_option(tcp::no_delay(true), error);
                const auto connection = std::make_shared<Connection>(std::move(socket), m_server, m_connections);
                m_connections.Add(connection);
                connection->Read();
                Accept();
            });
    }

    // There may be too many open files, until some connections end.
    void AcceptLater()
    {
        m_acceptTimer.expires_after(50ms);
        m_acceptTimer.async_wait([this](error_code) { Accept(); });
    }

    // Little at a time, so that nobody waits for it.
    void Tidy()
    {
        m_tidyTimer.expires_after(m_server.Tidy() ? 20ms : 10s);
        m_tidyTimer.async_wait([this](error_code) { Tidy(); });
    }

    Connections m_connections; // They end with the context.
    asio::io_context m_context{1};
    asio::steady_timer m_acceptTimer{m_context};
    asio::steady_timer m_tidyTimer{m_context};
    tcp::acceptor m_acceptor;
    std::shared_ptr<const Engine::ClockSource> m_clock;
    Server m_server;
};

HttpServer::HttpServer(
    ServerSettings settings, const std::string& host, std::uint16_t port,
    std::shared_ptr<const Engine::ClockSource> clock)
    : m_host(std::make_unique<Host>(std::move(settings), host, port, std::move(clock)))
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
