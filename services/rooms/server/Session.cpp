/*
 * Passes bytes between the threads that work the socket and the rooms' thread, under one mutex per
 * connection. Received bytes collect in m_received until FetchReceived moves them to m_messages,
 * which belongs to the rooms' thread; notices collect in m_outgoing until Write hands them to the
 * socket. m_isWaiting and m_isFlushing mark work that was asked for already, so that a session is
 * announced or flushed once, not once for each piece.
 */
#include "services/rooms/server/Session.h"

using boost::system::error_code;

namespace Rooms
{

using Sockets::Lock;

Session::Reading Session::QueueReceived(std::size_t size, bool hasEnded, std::chrono::nanoseconds now)
{
    const Lock lock(m_mutex);
    m_received.insert(m_received.end(), m_chunk.begin(), m_chunk.begin() + std::ptrdiff_t(size));
    if (size == m_chunk.size()) // A long message comes in few pieces.
    {
        std::array<std::byte, 32 * 1024> more;
        error_code ignored; // The next reading fails, too.
        // The socket doesn't block, so this gives 0 when nothing is left.
        size = m_socket.read_some(boost::asio::buffer(more), ignored);
        m_received.insert(m_received.end(), more.begin(), more.begin() + std::ptrdiff_t(size));
    }
    m_hasEnded = hasEnded;
    m_isTooOften = !m_readings.Take(1, now);
    // The first reading since the last fetch is news, and unless it came too soon, reading goes
    // on. A second one before the fetch pauses it, and FetchReceived then tells its caller to
    // resume.
    const bool hasNews = !std::exchange(m_isWaiting, true);
    m_isPaused = !hasNews || m_isTooOften;
    return {hasNews, !m_isPaused};
}

Session::ReadingState Session::FetchReceived()
{
    const Lock lock(m_mutex);
    m_messages.Append(m_received);
    m_received.clear();
    m_isWaiting = false;
    return {m_hasEnded, std::exchange(m_isPaused, false), m_isTooOften};
}

bool Session::Send(const Outbox::Message& notice)
{
    constexpr std::size_t MaxBacklog = 1024 * 1024; // A client that reads this far behind never catches up.

    const Lock lock(m_mutex);
    if (m_outgoing.Size() > MaxBacklog)
    {
        Shut(); // The pending read then ends with an error.
        return false;
    }
    m_outgoing.Append(notice);
    return !std::exchange(m_isFlushing, true);
}

void Session::Close()
{
    const Lock lock(m_mutex);
    Write();
    Shut();
}

std::size_t Session::Outgoing()
{
    const Lock lock(m_mutex);
    return m_outgoing.Size();
}

std::size_t Session::Size()
{
    const Lock lock(m_mutex);
    return m_messages.Capacity() + m_received.capacity() + m_outgoing.Capacity();
}

void Session::Write()
{
    if (!m_socket.is_open())
        return;
    error_code error;
    const std::vector<boost::asio::const_buffer> content = m_outgoing.Content();
    // On an error write_some returns 0, so what a full socket refuses stays queued.
    m_outgoing.Take(
        content.size() == 1 ? m_socket.write_some(content.front(), error) : m_socket.write_some(content, error));
    if (error == boost::asio::error::broken_pipe || error == boost::asio::error::connection_reset)
        m_outgoing = {}; // The client is gone.
}

void Session::Shut()
{
    error_code ignored;
    m_socket.shutdown(boost::asio::ip::tcp::socket::shutdown_send, ignored);
    m_socket.close(ignored);
}

} // namespace Rooms
