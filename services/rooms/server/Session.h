#pragma once

#include "services/rooms/server/Outbox.h"
#include "services/rooms/server/Server.h"
#include "services/rooms/transport/MessageStream.h"
#include "services/sockets/Mutex.h"

#include <array>

#include <boost/asio/ip/tcp.hpp>

namespace Rooms
{

// The one that has the rooms to itself.
inline const Sockets::ThreadRole RoomsThread;

// One client's end, which any thread may use.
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

    // What has been read waits for the thread that has the rooms. While that hasn't fetched the last of it yet, reading
    // pauses, so that nobody sends faster than the rooms can follow. Who sends too often is read from now and then.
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

    // With what still fits.
    void Close();

    // How many bytes have yet to be sent, and how many it holds in all.
    std::size_t Outgoing();
    std::size_t Size() __attribute__((requires_capability(RoomsThread)));

    const Server::ConnectionId m_id;
    MessageStream m_messages __attribute__((guarded_by(RoomsThread))){MaxRequestSize};
    ReadingState m_reading __attribute__((guarded_by(RoomsThread))){}; // When these were fetched.
    bool m_hasMore __attribute__((guarded_by(RoomsThread))) = false;   // Of these, for its next turn.

private:
    void Write() __attribute__((requires_capability(m_mutex)));
    void Shut() __attribute__((requires_capability(m_mutex)));

    Sockets::Mutex m_mutex;
    boost::asio::ip::tcp::socket m_socket __attribute__((guarded_by(m_mutex)));
    std::array<std::byte, 2048> m_chunk; // Whoever reads has it to itself.
    Bytes m_received __attribute__((guarded_by(m_mutex)));
    bool m_hasEnded __attribute__((guarded_by(m_mutex))) = false;
    bool m_isWaiting __attribute__((guarded_by(m_mutex))) = false;     // For the thread that has the rooms.
    bool m_isPaused __attribute__((guarded_by(m_mutex))) = false;      // Nobody reads until that thread has been there.
    bool m_isTooOften __attribute__((guarded_by(m_mutex))) = false;    // The last reading was.
    Allowance m_readings __attribute__((guarded_by(m_mutex))){30, 30}; // Players need about 12 a second.
    Outbox m_outgoing __attribute__((guarded_by(m_mutex)));
    bool m_isFlushing __attribute__((guarded_by(m_mutex))) = false;
};

} // namespace Rooms
