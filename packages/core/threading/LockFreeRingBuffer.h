#pragma once

#include "packages/core/threading/SpinWait.h"

#include <atomic>
#include <bit>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

namespace Core
{

// A queue of fixed capacity from exactly one producer thread to exactly one consumer thread, without locks. The
// capacity is rounded up to a power of two. Nothing is kept of items that were taken.
template<class T>
class LockFreeRingBuffer
{
public:
    explicit LockFreeRingBuffer(std::size_t capacity) : m_buffer(std::bit_ceil(capacity)) {}

    std::size_t Capacity() const { return m_buffer.size(); }

    // ---- The producer's -------------------------------------------------------------------------------------------

    // False when the ring is full; the item stays with the caller then.
    bool TryEnqueue(T&& item)
    {
        const std::uint64_t cursor = m_producer.m_cursor.load(std::memory_order_relaxed);
        if (cursor - m_producer.m_otherCursor == Capacity())
        {
            m_producer.m_otherCursor = m_consumer.m_cursor.load(std::memory_order_acquire);
            if (cursor - m_producer.m_otherCursor == Capacity())
                return false;
        }
        Slot(cursor) = std::move(item);
        m_producer.m_cursor.store(cursor + 1, std::memory_order_release);
        return true;
    }
    bool TryEnqueue(const T& item) { return TryEnqueue(T(item)); }

    // Waits, without sleeping, while the ring is full.
    void Enqueue(T item)
    {
        for (SpinWait wait; !TryEnqueue(std::move(item));)
            wait.SpinOnce();
    }

    // ---- The consumer's -------------------------------------------------------------------------------------------

    // The oldest item, or none when the ring is empty.
    std::optional<T> TryDequeue()
    {
        const std::uint64_t cursor = m_consumer.m_cursor.load(std::memory_order_relaxed);
        if (cursor == m_consumer.m_otherCursor)
        {
            m_consumer.m_otherCursor = m_producer.m_cursor.load(std::memory_order_acquire);
            if (cursor == m_consumer.m_otherCursor)
                return {};
        }
        std::optional<T> item = std::exchange(Slot(cursor), T());
        m_consumer.m_cursor.store(cursor + 1, std::memory_order_release);
        return item;
    }

    // Waits, without sleeping, while the ring is empty.
    T Dequeue()
    {
        for (SpinWait wait;; wait.SpinOnce())
        {
            if (std::optional<T> item = TryDequeue())
                return *std::move(item);
        }
    }

    void Clear()
    {
        while (TryDequeue())
            ;
    }

private:
    // What one thread writes: how many items it has added or taken, and how far it last saw the other. The other's
    // cache line is read only when that is no longer enough.
    struct alignas(CacheLineSize) Side
    {
        std::atomic<std::uint64_t> m_cursor = 0;
        std::uint64_t m_otherCursor = 0;
    };

    T& Slot(std::uint64_t cursor) { return m_buffer[cursor & (Capacity() - 1)]; }

    std::vector<T> m_buffer;
    Side m_producer;
    Side m_consumer;
};

} // namespace Core
