#pragma once

#include "services/rooms/protocol/Room.h"

#include <span>

namespace Rooms
{

// Bytes on their way through a socket: added at the end, taken from the front.
class ByteQueue
{
public:
    void Append(std::span<const std::byte> bytes);

    // What there is to take, valid until the next Append.
    std::span<const std::byte> Content() const { return std::span(m_bytes).subspan(m_taken); }
    void Take(std::size_t size) { m_taken += size; }
    bool IsEmpty() const { return m_taken == m_bytes.size(); }

    // The memory that it holds, which outlives a rush for a while.
    std::size_t Capacity() const { return m_bytes.capacity(); }

private:
    Bytes m_bytes;
    std::size_t m_taken = 0;
};

} // namespace Rooms
