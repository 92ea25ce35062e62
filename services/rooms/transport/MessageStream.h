#pragma once

#include "services/rooms/protocol/Room.h"

#include <optional>
#include <span>

namespace Rooms
{

// Appends a message to a byte stream: its size in 32 bits, then the message.
void AppendMessage(Bytes& stream, std::span<const std::byte> message);

// Cuts such a stream into its messages again.
class MessageStream
{
public:
    explicit MessageStream(std::size_t maxMessageSize) : m_maxMessageSize(maxMessageSize) {}

    void Append(std::span<const std::byte> bytes);

    // Valid until the next Append.
    std::optional<std::span<const std::byte>> Next();

    // A message is longer than allowed; nothing follows any more.
    bool IsBroken() const { return m_isBroken; }

private:
    std::size_t m_maxMessageSize;
    Bytes m_bytes;
    std::size_t m_taken = 0;
    bool m_isBroken = false;
};

} // namespace Rooms
