#pragma once

#include "services/rooms/protocol/Room.h"

#include <span>
#include <utility>

namespace Rooms
{

class SlicePool;

// Bytes to write an event's content into, given back to their pool when this goes. The pool has to outlive it.
class ByteSlice
{
public:
    ByteSlice(ByteSlice&& other) noexcept
        : m_pool(std::exchange(other.m_pool, nullptr)),
          m_bytes(std::move(other.m_bytes)),
          m_count(other.m_count)
    {
    }
    ByteSlice& operator=(ByteSlice&& other) noexcept
    {
        std::swap(m_pool, other.m_pool);
        std::swap(m_bytes, other.m_bytes);
        std::swap(m_count, other.m_count);
        return *this;
    }
    ~ByteSlice();

    // All that there is to write to.
    std::span<std::byte> Array() { return m_bytes; }

    // What was written.
    void SetCount(std::size_t count) { m_count = count; }
    std::span<const std::byte> Content() const { return std::span(m_bytes).first(m_count); }

private:
    friend class SlicePool;
    ByteSlice(SlicePool& pool, Bytes bytes) : m_pool(&pool), m_bytes(std::move(bytes)) {}

    SlicePool* m_pool;
    Bytes m_bytes;
    std::size_t m_count = 0;
};

class SlicePool
{
public:
    ByteSlice Acquire(std::size_t minimumSize)
    {
        Bytes bytes;
        if (!m_free.empty())
        {
            bytes = std::move(m_free.back());
            m_free.pop_back();
        }
        if (bytes.size() < minimumSize)
            bytes.resize(minimumSize);
        return ByteSlice(*this, std::move(bytes));
    }

private:
    friend class ByteSlice;

    std::vector<Bytes> m_free;
};

inline ByteSlice::~ByteSlice()
{
    if (m_pool)
        m_pool->m_free.push_back(std::move(m_bytes));
}

} // namespace Rooms
