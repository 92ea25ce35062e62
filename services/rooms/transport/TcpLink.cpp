#include "services/rooms/transport/TcpLink.h"

#include "services/rooms/protocol/Messages.h"
#include "services/rooms/transport/MessageStream.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <thread>

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <sys/socket.h>
#include <unistd.h>

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

namespace Rooms
{

namespace
{

// Looks a host up on a thread of its own, since that may take seconds and can't be called off.
class Lookup
{
public:
    Lookup(std::string host, std::string port) : m_result(std::make_shared<Result>())
    {
        std::thread(
            [result = m_result, host = std::move(host), port = std::move(port)]
            {
                asio::io_context context;
                error_code error;
                for (const auto& entry : tcp::resolver(context).resolve(host, port, error))
                    result->m_endpoints.push_back(entry.endpoint());
                result->m_isReady.store(true, std::memory_order_release);
            })
            .detach();
    }

    // Null while it goes on; empty when the host is unknown.
    const std::vector<tcp::endpoint>* Endpoints() const
    {
        return m_result->m_isReady.load(std::memory_order_acquire) ? &m_result->m_endpoints : nullptr;
    }

private:
    struct Result
    {
        std::vector<tcp::endpoint> m_endpoints;
        std::atomic<bool> m_isReady = false;
    };

    std::shared_ptr<Result> m_result;
};

// Addresses of IPv6 have colons of their own, and stand in brackets.
std::string HostOf(const std::string& text)
{
    return text.starts_with('[') && text.ends_with(']') ? text.substr(1, text.size() - 2) : text;
}

// A socket on its way to the first of a host's addresses that takes it.
class Opening
{
public:
    Opening(std::string host, std::string port) : m_lookup(std::move(host), std::move(port)) {}

    // Goes on as far as it can without waiting.
    LinkState Update()
    {
        if (m_state == LinkState::Opening && !m_isConnecting && m_lookup.Endpoints())
            Connect(*m_lookup.Endpoints());
        m_context.restart();
        m_context.poll();
        return m_state;
    }

    int TakeSocket() { return m_socket.release(); }

private:
    void Connect(const std::vector<tcp::endpoint>& endpoints)
    {
        m_isConnecting = true;
        asio::async_connect(
            m_socket, endpoints,
            [this](error_code error, const tcp::endpoint&)
            {
                if (!error)
                    m_socket.set_option(tcp::no_delay(true), error);
                if (!error)
                    m_socket.non_blocking(true, error);
                m_state = error ? LinkState::Closed : LinkState::Open;
            });
    }

    Lookup m_lookup;
    asio::io_context m_context;
    tcp::socket m_socket{m_context};
    bool m_isConnecting = false;
    LinkState m_state = LinkState::Opening;
};

// An open one keeps a single file open, so that a program can have thousands.
class TcpLink : public Link
{
public:
    explicit TcpLink(const std::string& address)
    {
        const std::size_t colon = address.rfind(':');
        if (colon == std::string::npos)
            m_state = LinkState::Closed;
        else
            m_opening = std::make_unique<Opening>(HostOf(address.substr(0, colon)), address.substr(colon + 1));
    }
    ~TcpLink() override
    {
        if (m_socket >= 0)
            close(m_socket);
    }

    void Send(std::span<const std::byte> message) override
    {
        AppendMessage(m_outgoing, message);
        Flush();
    }

    bool Receive(Bytes& message) override
    {
        if (m_opening)
            Open();
        if (m_state == LinkState::Open)
            Flush();
        do
        {
            if (const auto next = m_incoming.Next())
            {
                message.assign(next->begin(), next->end());
                return true;
            }
            if (m_incoming.IsBroken())
                m_state = LinkState::Closed;
        } while (m_state == LinkState::Open && Read());
        return false;
    }

    LinkState State() const override { return m_state; }

private:
    void Open()
    {
        m_state = m_opening->Update();
        if (m_state == LinkState::Open)
            m_socket = m_opening->TakeSocket();
        if (m_state != LinkState::Opening)
            m_opening.reset();
    }

    // Only reading tells that the connection ended: its last messages may still wait there.
    void Flush()
    {
        if (m_outgoing.IsEmpty() || m_state != LinkState::Open)
            return;
        const std::span<const std::byte> rest = m_outgoing.Content();
        if (const ssize_t size = send(m_socket, rest.data(), rest.size(), MSG_NOSIGNAL); size > 0)
            m_outgoing.Take(std::size_t(size));
    }

    bool Read()
    {
        std::array<std::byte, 16 * 1024> chunk;
        const ssize_t size = recv(m_socket, chunk.data(), chunk.size(), 0);
        if (size > 0)
            m_incoming.Append(std::span(chunk).first(std::size_t(size)));
        else if (size == 0 || (errno != EAGAIN && errno != EINTR))
            m_state = LinkState::Closed;
        return size > 0;
    }

    std::unique_ptr<Opening> m_opening;
    int m_socket = -1;
    MessageStream m_incoming{MaxNoticeSize};
    ByteQueue m_outgoing;
    LinkState m_state = LinkState::Opening;
};

} // namespace

std::unique_ptr<Link> OpenTcpLink(const std::string& address)
{
    return std::make_unique<TcpLink>(address);
}

} // namespace Rooms
