#include "services/backend/server/Connection.h"

#include "services/backend/server/Limits.h"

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

std::string AddressOf(const tcp::socket& socket)
{
    error_code error;
    const auto address = socket.remote_endpoint(error).address();
    return address.is_loopback() ? "" : address.to_string();
}

} // namespace

Connections::Connections(std::size_t threads)
    : m_most(Limits::Connections / threads),
      m_mostHeld(Limits::Held / threads)
{
}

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

Connection::Connection(tcp::socket socket, TimeBudget& budget, const Others& others, Clerk* reader, Connections& all)
    : m_address(AddressOf(socket)),
      m_stream(std::move(socket)),
      m_longestWait(m_stream.get_executor()),
      m_budget(budget),
      m_others(others),
      m_reader(reader),
      m_all(all),
      m_held(all.m_held)
{
    m_buffer.reserve(Limits::Header); // As much as it reads at once.
}

std::string_view Connection::Header(std::string_view name) const
{
    const auto value = Request()[{name.data(), name.size()}];
    return {value.data(), value.size()};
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

// Those whose requests can't be understood. Others have left.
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
    if (Request().method() != http::verb::post)
    {
        const bool asksWhetherItRuns = Request().method() == http::verb::get && Request().target() == "/";
        m_response = {asksWhetherItRuns ? http::status::ok : http::status::method_not_allowed, Request().version()};
        return Send(Request().keep_alive());
    }
    m_payer = FindPayer();
    m_expected = LeastTime + Request().body().size() * TimePerByte;
    const TimeBudget::Time debt = m_budget.Charge(m_payer, m_expected, TimeBudget::Now());
    debt > 0ns ? WaitForOthers(debt) : Serve();
}

TimeBudget::Payer Connection::FindPayer() const
{
    if (const auto user = m_reader ? m_reader->FindSender(Request().body()) : std::nullopt)
        return {std::to_string(*user), true};
    if (!m_address.empty())
        return {m_address, false};
    const std::string_view addresses = Header("X-Forwarded-For"); // The last one is the proxy's own word.
    return {std::string(addresses.substr(addresses.find_last_of(" ,") + 1)) + ' ', false};
}

void Connection::Serve()
{
    if (m_reader && ErrandFor(*m_reader).IsDone())
        return Respond();
    m_others.m_write(shared_from_this());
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
    m_others.m_serveLater(weak_from_this(), debt);
}

Errand& Connection::ErrandFor(Clerk& clerk)
{
    if (!m_errand)
    {
        const auto path = Request().target();
        m_errand = clerk.Begin(
            {{path.data(), path.size()},
             Header("nonce"),
             Header("rhash"),
             Request().body(),
             Header("Accept-Language")});
    }
    return *m_errand;
}

void Connection::RespondLater(ConnectionPointer connection)
{
    const auto executor = connection->m_stream.get_executor();
    asio::post(executor, [connection = std::move(connection)] { connection->Respond(); });
}

void Connection::Respond()
{
    if (m_reader)
        m_reader->Complete(*m_errand);
    m_budget.Charge(m_payer, m_errand->Spent() - m_expected, TimeBudget::Now());
    m_longestWait.cancel();
    if (std::exchange(m_isLate, false))
        m_others.m_onServedLate(m_errand->Spent());
    m_response = {http::status::ok, Request().version()};
    m_response.set(http::field::content_type, "application/json");
    m_response.body() = m_errand->Reply();
    m_errand.reset();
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

// What still comes, since closing at once would take the response away from the client.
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
