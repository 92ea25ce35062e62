#include "packages/rollback/replay/CircularBufferStream.h"

#include <algorithm>
#include <stdexcept>

namespace Rollback
{

void CircularBufferStream::Write(std::span<const std::uint8_t> bytes)
{
    if (bytes.size() > m_buffer.size())
        throw std::length_error("More bytes at once than the ring can hold");
    const std::size_t slot = std::size_t(m_bufferEnd) % m_buffer.size();
    const std::size_t first = std::min(bytes.size(), m_buffer.size() - slot);
    std::copy_n(bytes.begin(), first, m_buffer.begin() + std::ptrdiff_t(slot));
    std::ranges::copy(bytes.subspan(first), m_buffer.begin());

    m_bufferEnd += int(bytes.size());
    m_bufferStart = std::max(m_bufferStart, m_bufferEnd - int(m_buffer.size()));
    m_readPos = std::max(m_readPos, m_bufferStart);
}

std::size_t CircularBufferStream::Read(std::span<std::uint8_t> bytes)
{
    const std::size_t count = std::min(bytes.size(), std::size_t(m_bufferEnd - m_readPos));
    for (std::size_t i = 0; i < count; ++i)
        bytes[i] = m_buffer[std::size_t(m_readPos++) % m_buffer.size()];
    return count;
}

void CircularBufferStream::Reset()
{
    m_bufferStart = 0;
    m_bufferEnd = 0;
    m_readPos = 0;
}

} // namespace Rollback
