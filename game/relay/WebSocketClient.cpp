/*
 * Runs a WebSocket on a thread of its own and trades messages with the caller through ring
 * buffers. On that thread each finished step starts the next: resolve, connect, greet, then a loop
 * of reads and, when woken, a loop of writes. Buffers circulate from the pool through one of the
 * queues and back. The two threads share only the queues, the pool and the atomic state; the rest
 * reaches the socket thread by posting to its context.
 */
#include "game/relay/WebSocketClient.h"

#include "packages/core/threading/ConcurrentRingBuffer.h"
#include "packages/core/threading/LockFreeRingBuffer.h"

#include <thread>

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>

namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;

namespace Realtime
{

namespace
{

// At 64 KiB a buffer, a full queue holds 64 MiB and a full pool 4 MiB.
constexpr std::size_t QueueCapacity = 1024;
constexpr std::size_t PoolCapacity = 64;

} // namespace

// All but the queues and the state is the socket thread's.
class WebSocketClient::Connection
{
public:
    Connection(std::string host, std::uint16_t port) : m_host(std::move(host))
    {
        m_resolver.async_resolve(
            m_host, std::to_string(port),
            [this](error_code error, const tcp::resolver::results_type& endpoints)
            {
                if (error)
                    return Close();
                asio::async_connect(
                    m_socket.next_layer(), endpoints, [this](error_code failure, const auto&) { Greet(failure); });
            });
        // Started last: run() returns as soon as it has no work, so the resolve has to be pending
        // already, and the members the thread uses have to exist.
        m_thread = std::thread([this] { Run(); });
    }

    ~Connection()
    {
        // Stopping lets run() return with operations still pending. The join then waits for a
        // handler in progress, which is what makes capturing a bare this possible in the handlers.
        m_context.stop();
        m_thread.join();
    }

    void WakeSender()
    {
        // Posted, because the socket and m_isSending may only be touched on the socket thread.
        asio::post(m_context, [this] { SendNext(); });
    }

    std::atomic<State> m_state = State::Opening;
    // Both threads take from the pool and give back to it, whereas each queue below has one side
    // that fills it and one that empties it.
    Core::ConcurrentRingBuffer<MessageBuffer> m_unusedBuffers{PoolCapacity};
    Core::LockFreeRingBuffer<MessageBuffer> m_sendBufferQueue{QueueCapacity};
    Core::LockFreeRingBuffer<MessageBuffer> m_receivedQueue{QueueCapacity};

private:
    // Whatever goes wrong here costs the connection, never the game.
    void Run()
    {
        // An exception that left the thread's function would end the whole process. run() isn't
        // entered again, so no handler follows.
        try
        {
            m_context.run();
        }
        catch (const std::exception&)
        {
            Close();
        }
    }

    void Close()
    {
        // Closing makes a pending read or write finish with an error, which leads here again. That
        // does no harm, as the state stays the same and the error is ignored.
        m_state = State::Closed;
        error_code ignored;
        m_socket.next_layer().close(ignored);
    }

    void Greet(error_code error)
    {
        if (error)
            return Close();
        m_socket.next_layer().set_option(tcp::no_delay(true), error); // Slower without, that's all.
        // A longer message fails the read and closes the connection, so the copy in ReceiveNext
        // can't run past its buffer.
        m_socket.read_message_max(BufferSize);
        m_socket.async_handshake(
            m_host, "/",
            [this](error_code failure)
            {
                if (failure)
                    return Close();
                m_state = State::Open;
                ReceiveNext();
            });
    }

    void SendNext()
    {
        // The stream allows one write at a time. A wake-up during a write can be dropped, since
        // the write's handler looks at the queue again.
        if (m_isSending)
            return;
        std::optional<MessageBuffer> next = m_sendBufferQueue.TryDequeue();
        if (!next)
            return;
        m_isSending = true;
        // Kept in a member because the write reads from it until its handler runs.
        m_sending = *std::move(next);
        m_socket.text(m_sending.m_isText);
        m_socket.async_write(
            asio::buffer(m_sending.m_buffer, m_sending.m_count),
            [this](error_code error, std::size_t)
            {
                m_isSending = false;
                m_unusedBuffers.TryEnqueue(std::move(m_sending));
                if (error)
                    return Close();
                SendNext();
            });
    }

    void ReceiveNext()
    {
        m_socket.async_read(
            m_incoming,
            [this](error_code error, std::size_t count)
            {
                if (error)
                    return Close();
                // An empty pool leads to a new buffer rather than a wait; the resize below
                // allocates only for such a one.
                m_received = m_unusedBuffers.TryDequeue().value_or(MessageBuffer());
                const auto* data = static_cast<const std::uint8_t*>(m_incoming.data().data());
                m_received.m_buffer.resize(BufferSize);
                std::copy_n(data, count, m_received.m_buffer.begin());
                m_received.m_count = count;
                m_received.m_isText = m_socket.got_text();
                // Empties the buffer, so the next message starts at its front again.
                m_incoming.consume(count);
                Deliver();
            });
    }

    // While the reader is far behind, the rest stays in the socket.
    void Deliver()
    {
        // The next read starts only once this message is queued, which keeps the order. When
        // refused, m_received has to stay intact, as the retry offers it again.
        if (m_receivedQueue.TryEnqueue(std::move(m_received)))
            return ReceiveNext();
        m_retry.expires_after(std::chrono::milliseconds(5));
        m_retry.async_wait([this](error_code) { Deliver(); });
    }

    std::string m_host;
    // Declared before the objects built on it, so it also outlives them.
    asio::io_context m_context;
    tcp::resolver m_resolver{m_context};
    websocket::stream<tcp::socket> m_socket{m_context};
    asio::steady_timer m_retry{m_context};
    boost::beast::flat_buffer m_incoming;
    MessageBuffer m_received;
    MessageBuffer m_sending;
    bool m_isSending = false;
    std::thread m_thread;
};

WebSocketClient::WebSocketClient(std::string host, std::uint16_t port)
    : m_connection(std::make_unique<Connection>(std::move(host), port))
{
}

// Defined here because unique_ptr needs the complete Connection to delete it.
WebSocketClient::~WebSocketClient() = default;

WebSocketClient::State WebSocketClient::GetState() const
{
    return m_connection->m_state;
}

WebSocketClient::MessageBuffer WebSocketClient::GetBuffer()
{
    // A reused buffer still has its old bytes, count and text flag, so the caller has to set them.
    MessageBuffer buffer = m_connection->m_unusedBuffers.TryDequeue().value_or(MessageBuffer());
    buffer.m_buffer.resize(BufferSize);
    return buffer;
}

void WebSocketClient::Release(MessageBuffer message)
{
    // If the pool is full, the buffer is simply freed.
    m_connection->m_unusedBuffers.TryEnqueue(std::move(message));
}

bool WebSocketClient::Send(MessageBuffer message)
{
    // True means queued, not sent: a connection lost afterwards takes the message with it.
    const bool isQueued = GetState() == State::Open && m_connection->m_sendBufferQueue.TryEnqueue(std::move(message));
    if (isQueued)
        m_connection->WakeSender();
    else
        Release(std::move(message));
    return isQueued;
}

std::optional<WebSocketClient::MessageBuffer> WebSocketClient::Receive()
{
    return m_connection->m_receivedQueue.TryDequeue();
}

} // namespace Realtime
