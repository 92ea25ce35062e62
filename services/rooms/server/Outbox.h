#pragma once

#include "services/rooms/transport/ByteQueue.h"

#include <deque>
#include <memory>

#include <boost/asio/buffer.hpp>

namespace Rooms
{

// Messages that a client has yet to hear. A long one is in memory once, however many clients wait for it.
class Outbox
{
public:
    class Message;
    void Append(const Message& message);

    // The next bytes, as many as one call can write.
    std::vector<boost::asio::const_buffer> Content() const;
    void Take(std::size_t size);

    std::size_t Size() const { return m_short.Content().size() + m_restSize; }

    // The memory that it holds.
    std::size_t Capacity() const { return m_short.Capacity() + m_restSize; }

private:
    using SharedBytes = std::shared_ptr<const ByteQueue>;

    ByteQueue m_short;
    std::deque<SharedBytes> m_rest; // From the first long message on.
    std::size_t m_taken = 0;        // Bytes of m_rest.
    std::size_t m_restSize = 0;
};

// A message on its way into some outboxes.
class Outbox::Message
{
public:
    explicit Message(std::span<const std::byte> content);

private:
    friend class Outbox;
    SharedBytes Share() const;

    std::span<const std::byte> m_content;
    SharedBytes m_shared; // For long messages.
};

} // namespace Rooms
