#include "services/backend/server/HttpServer.h"

#include "engine/time/ClockSource.h"

#include <algorithm>
#include <chrono>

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

// One client, who asks one thing after another.
class Connection : public std::enable_shared_from_this<Connection>
{
public:
    Connection(tcp::socket socket, Server& server) : m_stream(std::move(socket)), m_server(server) {}

    void Read()
    {
        m_waitingSince = std::chrono::steady_clock::now();
        m_parser.emplace();
        m_parser->header_limit(LargestHeader);
        m_parser->body_limit(LargestBody);
        m_stream.expires_after(LongestRequest);
        http::async_read(
            m_stream, m_buffer, *m_parser,
            [self = shared_from_this()](error_code error, std::size_t)
            {
                if (!error)
                    self->Answer();
            });
    }

    // For its next request.
    std::chrono::steady_clock::time_point WaitingSince() const { return m_waitingSince; }

    void Close() { m_stream.close(); }

private:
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
            m_response.body() =
                m_server.Answer({{path.data(), path.size()}, header("nonce"), header("rhash"), request.body()});
        }
        else
            m_response.result(http::status::method_not_allowed);
        m_response.prepare_payload();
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
    boost::beast::flat_buffer m_buffer;
    std::optional<http::request_parser<http::string_body>> m_parser; // Each is good for one request.
    http::response<http::string_body> m_response;
};

ServerSettings WithAddress(ServerSettings settings, const tcp::acceptor& acceptor)
{
    if (settings.m_address.empty())
        settings.m_address = "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port());
    return settings;
}

} // namespace

class HttpServer::Host
{
public:
    Host(ServerSettings settings, const std::string& host, std::uint16_t port)
        : m_acceptor(m_context, {asio::ip::make_address(host), port}),
          m_server(WithAddress(std::move(settings), m_acceptor), m_clock)
    {
        Accept();
        TidyLater();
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
                MakeWay();
                const auto connection = std::make_shared<Connection>(std::move(socket), m_server);
                m_connections.push_back(connection);
                connection->Read();
                Accept();
            });
    }

    // However many say nothing, or too slowly, newcomers get a place.
    void MakeWay()
    {
        if (m_connections.size() < MostConnections)
            return;
        std::erase_if(m_connections, [](const auto& connection) { return connection.expired(); });
        if (m_connections.size() < MostConnections)
            return;
        const auto slowest = std::ranges::min_element(
            m_connections, {}, [](const auto& connection) { return connection.lock()->WaitingSince(); });
        slowest->lock()->Close();
        m_connections.erase(slowest);
    }

    // There may be too many open files, until some connections end.
    void AcceptLater()
    {
        m_acceptTimer.expires_after(50ms);
        m_acceptTimer.async_wait([this](error_code) { Accept(); });
    }

    void TidyLater()
    {
        m_tidyTimer.expires_after(24h);
        m_tidyTimer.async_wait(
            [this](error_code)
            {
                m_server.Tidy();
                TidyLater();
            });
    }

    asio::io_context m_context{1};
    asio::steady_timer m_acceptTimer{m_context};
    asio::steady_timer m_tidyTimer{m_context};
    tcp::acceptor m_acceptor;
    std::vector<std::weak_ptr<Connection>> m_connections; // Some have ended.
    Engine::SystemClockSource m_clock;
    Server m_server;
};

HttpServer::HttpServer(ServerSettings settings, const std::string& host, std::uint16_t port)
    : m_host(std::make_unique<Host>(std::move(settings), host, port))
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
