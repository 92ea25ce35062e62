#include "services/backend/server/Connection.h"

#include "services/backend/server/Limits.h"
#include "services/sockets/SocketLimit.h"

#include <algorithm>

#include <boost/asio/post.hpp>

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;
using boost::system::error_code;

namespace Backend
{

namespace
{

using namespace std::chrono_literals;

asio::ip::address AddressOf(const tcp::socket& socket)
{
    error_code error;
    return socket.remote_endpoint(error).address();
}

} // namespace

// The database needs files, too.
Connections::Connections(std::size_t threads)
    : m_most(std::min(Limits::Connections, Sockets::RaiseLimit() / 4 * 3) / threads),
      m_mostHeld(Limits::Held / threads)
{
}

void Connections::Add(const ConnectionPointer& connection)
{
    constexpr std::size_t OfPhone = 8;

    if (m_open.size() >= m_most)
        std::erase_if(m_open, [](const auto& open) { return open.expired(); });
    if (m_open.size() >= m_most)
        MakeWay(
            m_most / Spare + 1, OfPhone,
            [](const Connection& each) { return Burden(1, -each.WaitingSince().count()); });
    m_open.push_back(connection);
}

void Connections::KeepWithinMemory()
{
    if (m_held > m_mostHeld)
        MakeWay(
            m_held - m_mostHeld + m_mostHeld / Spare, 0,
            [](const Connection& each) { return Burden(each.Held(), std::int64_t(each.Held())); });
}

// Ends connections until so much is gone: each time the worst one of the place that has most, in the network that does.
// Places that have no more than usual count alike.
void Connections::MakeWay(std::size_t excess, std::size_t usual, Burden (*judge)(const Connection& connection))
{
    struct Candidate
    {
        ConnectionPointer m_connection;
        Burden m_burden;
        // What is left there once all worse ones have gone.
        std::size_t m_ofPlace = 0;
        std::size_t m_ofNetwork = 0;
    };
    std::vector<Candidate> candidates;
    for (const auto& open : m_open)
        if (const ConnectionPointer connection = open.lock())
            candidates.push_back({connection, judge(*connection)});

    const auto sort = [&]
    {
        std::ranges::sort(
            candidates, {},
            [](const Candidate& each) { return std::tuple(each.m_ofNetwork, each.m_ofPlace, each.m_burden.m_fault); });
    };
    const auto sum = [&](std::size_t Candidate::*total, const auto& nameOf)
    {
        sort();
        std::unordered_map<std::string_view, std::size_t> totals;
        for (Candidate& each : candidates)
            each.*total = std::max(usual, totals[nameOf(each.m_connection->Place())] += each.m_burden.m_weight);
    };
    sum(&Candidate::m_ofPlace, std::identity());
    sum(&Candidate::m_ofNetwork, Sockets::NetworkOf);
    sort();

    for (std::size_t ended = 0; ended < excess && !candidates.empty(); candidates.pop_back())
    {
        ended += candidates.back().m_burden.m_weight;
        candidates.back().m_connection->Close();
    }
    m_open.clear();
    std::ranges::transform(candidates, std::back_inserter(m_open), &Candidate::m_connection);
}

Connection::Connection(
    tcp::socket socket, const Sockets::Proxy& proxy, TimeBudget& budget, const Callbacks& callbacks,
    RequestHandler* reader, Connections& all)
    : m_address(AddressOf(socket)),
      m_proxy(proxy),
      m_stream(std::move(socket)),
      m_longestWait(m_stream.get_executor()),
      m_budget(budget),
      m_callbacks(callbacks),
      m_reader(reader),
      m_all(all),
      m_held(all.m_held)
{
    m_buffer.reserve(Limits::Header); // As much as it reads at once.
}

std::string_view Connection::Header(std::string_view name) const
{
    std::string_view last;
    for (auto [next, end] = Request().equal_range({name.data(), name.size()}); next != end; ++next)
        last = {next->value().data(), next->value().size()};
    return last;
}

void Connection::Read()
{
    m_waitingSince = TimeBudget::Now();
    m_parser.emplace();
    m_parser->header_limit(Limits::Header);
    m_parser->body_limit(Limits::Body);
    m_parser->eager(true);
    m_held.Resize(0);
    m_stream.expires_after(Limits::LongestRequest);
    ReadOn();
}

void Connection::ReadOn()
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

// Answers a request that isn't HTTP. Other errors mean that the client has left.
void Connection::Refuse(error_code error)
{
    static const auto& ofHttp = error_code(http::error::bad_target).category();
    if (error.category() != ofHttp || error == http::error::end_of_stream || error == http::error::partial_message)
        return;
    const bool isLarge =
        error == http::error::body_limit || error == http::error::header_limit || error == http::error::buffer_overflow;
    m_response = {isLarge ? http::status::payload_too_large : http::status::bad_request, 11};
    Send(false);
}

void Connection::Answer()
{
    constexpr auto LeastTime = 200us;
    constexpr auto TimePerByte = 20ns;
    m_payer = FindPayer();
    m_expected = m_budget.Expect(m_payer, Path(), LeastTime + Request().body().size() * TimePerByte);
    const TimeBudget::Time debt = m_budget.Charge(m_payer, m_expected, TimeBudget::Now());
    if (debt > debt.zero())
        return WaitForOthers(debt);
    IsAnsweredBy(m_reader) ? Respond() : m_callbacks.m_write(shared_from_this());
}

Payer Connection::FindPayer() const
{
    Payer payer{Sockets::OriginOf(m_address, m_proxy, Header("X-Forwarded-For"))};
    if (const auto user = m_reader ? m_reader->FindSender(Request().body()) : std::nullopt)
        payer.m_user = std::to_string(*user);
    return payer;
}

bool Connection::IsAnsweredBy(RequestHandler* reader)
{
    const auto tell = [this](http::status status)
    {
        m_response = {status, Request().version()};
        return true;
    };
    if (Request().method() != http::verb::post)
    {
        const bool asksWhetherItRuns = Request().method() == http::verb::get && Path() == "/";
        return tell(asksWhetherItRuns ? http::status::ok : http::status::method_not_allowed);
    }
    if (!reader)
        return false;
    if (reader->MakesUsers(Path()) && !m_budget.MayMakeUser(m_payer, TimeBudget::Now()))
        return tell(http::status::too_many_requests);
    return PendingFor(*reader).IsDone();
}

void Connection::WaitForOthers(TimeBudget::Time debt)
{
    m_isLate = true;
    m_longestWait.expires_after(Limits::LongestWait);
    m_longestWait.async_wait(
        [self = shared_from_this()](error_code error)
        {
            if (!error)
                self->Close();
        });
    m_callbacks.m_serveLater(weak_from_this(), debt);
}

PendingRequest& Connection::PendingFor(RequestHandler& handler)
{
    if (!m_pending)
        m_pending = handler.Begin(
            {Path(), Header("nonce"), Header("rhash"), Request().body(), Header("Accept-Language"), m_payer.m_origin});
    return *m_pending;
}

void Connection::RespondLater(ConnectionPointer connection)
{
    const auto executor = connection->m_stream.get_executor();
    asio::post(executor, [connection = std::move(connection)] { connection->Respond(); });
}

void Connection::Respond()
{
    std::chrono::nanoseconds spent = m_expected;
    if (m_pending)
    {
        if (m_reader)
            m_reader->Complete(*m_pending);
        spent = m_pending->Spent();
        m_response = {http::status::ok, Request().version()};
        m_response.set(http::field::content_type, "application/json");
        m_response.body() = m_pending->Reply();
        m_pending.reset();
    }
    m_budget.Settle(m_payer, Path(), m_expected, spent, TimeBudget::Now());
    m_longestWait.cancel();
    if (std::exchange(m_isLate, false))
        m_callbacks.m_onServedLate(spent);
    Send(Request().keep_alive());
}

void Connection::Send(bool keepsAlive)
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

// Reads what the client still sends: closing at once would take the response away from it.
void Connection::Ignore()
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

void Connection::Close()
{
    m_stream.close();
    m_longestWait.cancel();
    m_held.Resize(0);
}

void Connection::Hold(std::size_t size)
{
    m_held.Resize(size);
    m_all.KeepWithinMemory();
}

} // namespace Backend
