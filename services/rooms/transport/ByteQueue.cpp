#include "services/rooms/transport/ByteQueue.h"

namespace Rooms
{

void ByteQueue::Append(std::span<const std::byte> bytes)
{
    constexpr std::size_t KeptCapacity = 16 * 1024;

    if (2 * m_taken >= m_bytes.size()) // Else it costs more to move the rest than was gained.
    {
        m_bytes.erase(m_bytes.begin(), m_bytes.begin() + std::ptrdiff_t(m_taken));
        m_taken = 0;
        if (m_bytes.empty() && m_bytes.capacity() > KeptCapacity)
            m_bytes = {};
    }
    m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end());
}

} // namespace Rooms
