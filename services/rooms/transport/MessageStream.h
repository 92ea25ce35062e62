#pragma once

#include "services/rooms/transport/ByteQueue.h"

#include <optional>

namespace Rooms
{

// Appends a message to a byte stream: its size in 32 bits, then the message.
void AppendMessage(ByteQueue& stream, std::span<const std::byte> message);

// Cuts such a stream into its messages again.
class MessageStream
{
public:
    explicit MessageStream(std::size_t maxMessageSize) : m_maxMessageSize(maxMessageSize) {}

    void Append(std::span<const std::byte> bytes) { m_bytes.Append(bytes); }

    // Valid until the next Append.
    std::optional<std::span<const std::byte>> Next();

    // A message is longer than allowed; nothing follows any more.
    bool IsBroken() const { return m_isBroken; }

    std::size_t Capacity() const { return m_bytes.Capacity(); }

private:
    std::size_t m_maxMessageSize;
    ByteQueue m_bytes;
    bool m_isBroken = false;
};

} // namespace Rooms
