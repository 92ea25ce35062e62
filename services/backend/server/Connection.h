#pragma once

#include "services/backend/server/RequestHandler.h"
#include "services/backend/server/TimeBudget.h"
#include "services/sockets/Origin.h"
#include "services/sockets/Share.h"

#include <functional>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>

namespace Backend
{

class Connection;
using ConnectionPointer = std::shared_ptr<Connection>;

// The connections of one thread. However many say nothing, or too slowly, newcomers get a place: those go first who
// come from where most are from.
class Connections
{
public:
    explicit Connections(std::size_t threads);

    void Add(const ConnectionPointer& connection);

    // Ends those who hold most, of whoever holds most together, until the others fit.
    void KeepWithinMemory();

    std::size_t m_held = 0;

private:
    struct Burden
    {
        std::size_t m_weight;
        std::int64_t m_fault;
    };
    static constexpr std::size_t Spare = 32; // Such a part more makes way than has to: it takes a look at all.

    void MakeWay(std::size_t excess, std::size_t usual, Burden (*judge)(const Connection& connection));

    const std::size_t m_most;
    const std::size_t m_mostHeld;
    std::vector<std::weak_ptr<Connection>> m_open; // Some have ended.
};

// What a connection's own thread can't or shouldn't do. Each takes over a request until the connection responds.
struct Callbacks
{
    std::function<void(ConnectionPointer connection)> m_write;
    // For somebody who owes so much, and may close the connection meanwhile.
    std::function<void(std::weak_ptr<Connection> connection, TimeBudget::Time debt)> m_serveLater;
    std::function<void(TimeBudget::Time spent)> m_onServedLate;
};

// One client, who asks one thing after another. The last four functions are for whoever has taken over its request,
// the others for its own thread.
class Connection : public std::enable_shared_from_this<Connection>
{
public:
    // Without a reader, only one handler can use the database.
    Connection(
        boost::asio::ip::tcp::socket socket, const Sockets::Proxy& proxy, TimeBudget& budget,
        const Callbacks& callbacks, RequestHandler* reader, Connections& all);

    void Read();
    void Close();

    // Where the socket leads: a proxy is a place, too.
    const std::string& Place() const { return m_place; }
    // For its next request.
    std::chrono::nanoseconds WaitingSince() const { return m_waitingSince; }
    std::size_t Held() const { return m_held.Size(); }

    std::size_t RequestSize() const { return Request().body().size(); }
    // False when something has to be written. Without a reader, that is for whoever writes to find out.
    bool IsAnsweredBy(RequestHandler* reader);
    // By a request handler that may have to open it first.
    PendingRequest& PendingFor(RequestHandler& handler);
    static void RespondLater(ConnectionPointer connection);

private:
    using HttpRequest = boost::beast::http::request<boost::beast::http::string_body>;

    const HttpRequest& Request() const { return m_parser->get(); }
    std::string_view Header(std::string_view name) const; // The last one of that name.
    std::string_view Path() const { return {Request().target().data(), Request().target().size()}; }
    Payer FindPayer() const;

    void ReadOn();
    void Refuse(boost::system::error_code error);
    void Answer();
    void WaitForOthers(TimeBudget::Time debt);
    void Respond();
    void Send(bool keepsAlive);
    void Ignore();
    void Hold(std::size_t size);

    const boost::asio::ip::address m_address;
    const std::string m_place = Sockets::OriginOf(m_address);
    const Sockets::Proxy& m_proxy;
    std::chrono::nanoseconds m_waitingSince{};
    boost::beast::tcp_stream m_stream;
    boost::asio::steady_timer m_longestWait;
    TimeBudget& m_budget;
    const Callbacks& m_callbacks;
    RequestHandler* m_reader;
    Connections& m_all;
    Sockets::Share m_held;
    boost::beast::flat_buffer m_buffer;
    std::optional<boost::beast::http::request_parser<boost::beast::http::string_body>>
        m_parser; // Each for one request.
    boost::beast::http::response<boost::beast::http::string_body> m_response;

    Payer m_payer;
    std::chrono::nanoseconds m_expected{};
    bool m_isLate = false; // Others come first.
    std::optional<PendingRequest> m_pending;
};

} // namespace Backend
