#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Rollback
{

// A ring that holds the latest bytes written. Positions count from the first byte ever written and never wrap.
class CircularBufferStream
{
public:
    explicit CircularBufferStream(int capacity) : m_buffer(std::size_t(capacity)) {}

    int BufferStart() const { return m_bufferStart; } // The oldest byte still held.
    int BufferEnd() const { return m_bufferEnd; }
    int ReadPosition() const { return m_readPos; }
    void Seek(int position) { m_readPos = position; }

    // At most the capacity at once. A read position that is overwritten moves up to the oldest byte.
    void Write(std::span<const std::uint8_t> bytes);

    // Returns how many bytes there were.
    std::size_t Read(std::span<std::uint8_t> bytes);

    void Reset();

private:
    std::vector<std::uint8_t> m_buffer;
    int m_bufferStart = 0;
    int m_bufferEnd = 0;
    int m_readPos = 0;
};

} // namespace Rollback
