#pragma once

#include "services/rooms/server/Outbox.h"
#include "services/rooms/server/Server.h"
#include "services/rooms/transport/MessageStream.h"
#include "services/sockets/Mutex.h"

#include <array>

#include <boost/asio/ip/tcp.hpp>

namespace Rooms
{

// The one thread that may use the rooms.
inline const Sockets::ThreadRole RoomsThread;

// The server's side of one client's connection. Any thread may use it.
class Session
{
public:
    Session(Server::ConnectionId id, boost::asio::ip::tcp::socket socket) : m_id(id), m_socket(std::move(socket)) {}

    // From a closed socket comes an error, too, so that whoever reads hears of its end.
    template<class Handler>
    void Read(Handler&& handler)
    {
        const Sockets::Lock lock(m_mutex);
        m_socket.async_read_some(boost::asio::buffer(m_chunk), std::forward<Handler>(handler));
    }

    // Received bytes wait for the rooms' thread. Until it has fetched them, reading pauses, so that no client sends
    // faster than the rooms can follow. A client that sends too often is read from now and then.
    struct Reading
    {
        bool m_hasNews;
        bool m_goesOn;
    };
    Reading QueueReceived(std::size_t size, bool hasEnded, std::chrono::nanoseconds now);

    struct ReadingState
    {
        bool m_hasEnded;
        bool m_wasPaused;
        bool m_isTooOften;
    };
    ReadingState FetchReceived() __attribute__((requires_capability(RoomsThread)));

    // True when a flush has to follow.
    bool Send(const Outbox::Message& notice);

    // The handler hears when the socket, which didn't take everything, takes more. Errors show when reading.
    template<class Handler>
    void Flush(Handler&& handler)
    {
        const Sockets::Lock lock(m_mutex);
        Write();
        m_isFlushing = m_socket.is_open() && m_outgoing.Size() > 0;
        if (m_isFlushing)
            m_socket.async_wait(boost::asio::ip::tcp::socket::wait_write, std::forward<Handler>(handler));
    }

    // Sends first what the socket still takes.
    void Close();

    // How many bytes have yet to be sent, and how many it holds in all.
    std::size_t Outgoing();
    std::size_t Size() __attribute__((requires_capability(RoomsThread)));

    const Server::ConnectionId m_id;
    MessageStream m_messages __attribute__((guarded_by(RoomsThread))){MaxRequestSize};
    ReadingState m_reading __attribute__((guarded_by(RoomsThread))){}; // When m_messages was last filled.
    bool m_hasMore __attribute__((guarded_by(RoomsThread))) = false; // In m_messages, for the next turn of this client.

private:
    void Write() __attribute__((requires_capability(m_mutex)));
    void Shut() __attribute__((requires_capability(m_mutex)));

    Sockets::Mutex m_mutex;
    boost::asio::ip::tcp::socket m_socket __attribute__((guarded_by(m_mutex)));
    std::array<std::byte, 2048> m_chunk; // For the one thread that reads.
    Bytes m_received __attribute__((guarded_by(m_mutex)));
    bool m_hasEnded __attribute__((guarded_by(m_mutex))) = false;
    bool m_isWaiting __attribute__((guarded_by(m_mutex))) = false;     // For the rooms' thread.
    bool m_isPaused __attribute__((guarded_by(m_mutex))) = false;      // Until that thread has fetched what there is.
    bool m_isTooOften __attribute__((guarded_by(m_mutex))) = false;    // Whether the last reading came too soon.
    Allowance m_readings __attribute__((guarded_by(m_mutex))){30, 30}; // Players need about 12 a second.
    Outbox m_outgoing __attribute__((guarded_by(m_mutex)));
    bool m_isFlushing __attribute__((guarded_by(m_mutex))) = false;
};

} // namespace Rooms
