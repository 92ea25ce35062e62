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

// A queue of fixed capacity between any number of threads, without locks. The capacity is rounded up to a power of
// two. Nothing is kept of items that were taken.
template<class T>
class ConcurrentRingBuffer
{
public:
    explicit ConcurrentRingBuffer(std::size_t capacity) : m_slots(std::bit_ceil(capacity)) {}

    std::size_t Capacity() const { return m_slots.size(); }

    // False when the ring is full; the item stays with the caller then.
    bool TryEnqueue(T&& item)
    {
        Slot* slot = Claim(m_tail, 0);
        if (!slot)
            return false;
        slot->m_item = std::move(item);
        slot->PassOn();
        return true;
    }
    bool TryEnqueue(const T& item) { return TryEnqueue(T(item)); }

    // Waits, without sleeping, while the ring is full.
    void Enqueue(T item)
    {
        for (SpinWait wait; !TryEnqueue(std::move(item));)
            wait.SpinOnce();
    }

    // The oldest item, or none when the ring is empty or that item is still being added.
    std::optional<T> TryDequeue()
    {
        Slot* slot = Claim(m_head, 1);
        if (!slot)
            return {};
        std::optional<T> item = std::exchange(slot->m_item, T());
        slot->PassOn();
        return item;
    }

    // Waits, without sleeping, until there is an item.
    T Dequeue()
    {
        for (SpinWait wait;; wait.SpinOnce())
        {
            if (std::optional<T> item = TryDequeue())
                return *std::move(item);
        }
    }

private:
    // Tickets count the items, in and out. A slot serves one ticket on each lap around the ring; its turn is twice the
    // lap while it is free for that lap's item, and one more while it holds the item.
    struct alignas(CacheLineSize) Slot
    {
        std::atomic<std::uint64_t> m_turn = 0;
        T m_item{};

        void PassOn() { m_turn.store(m_turn.load(std::memory_order_relaxed) + 1, std::memory_order_release); }
    };
    struct alignas(CacheLineSize) Cursor
    {
        std::atomic<std::uint64_t> m_ticket = 0;
    };

    // Takes the cursor's next ticket, or null when its slot isn't ready yet.
    Slot* Claim(Cursor& cursor, std::uint64_t holdsItem)
    {
        std::uint64_t ticket = cursor.m_ticket.load(std::memory_order_acquire);
        for (;;)
        {
            Slot& slot = m_slots[ticket & (Capacity() - 1)];
            const std::uint64_t lap = ticket >> m_lapShift;
            if (slot.m_turn.load(std::memory_order_acquire) == lap * 2 + holdsItem)
            {
                if (cursor.m_ticket.compare_exchange_weak(ticket, ticket + 1))
                    return &slot;
                continue;
            }
            // A slot of a ticket that another thread took meanwhile says nothing about the ring.
            const std::uint64_t seen = std::exchange(ticket, cursor.m_ticket.load(std::memory_order_acquire));
            if (ticket == seen)
                return nullptr;
        }
    }

    std::vector<Slot> m_slots;
    int m_lapShift = std::countr_zero(m_slots.size());
    Cursor m_head;
    Cursor m_tail;
};

} // namespace Core
