#pragma once

#include "packages/core/threading/ConcurrentRingBuffer.h"

#include <vector>

namespace Core
{

// Spare lists for any thread.
template<class T>
class ConcurrentListPool
{
public:
    explicit ConcurrentListPool(std::size_t capacity) : m_pool(capacity) {}

    // An empty list, with the storage of one that was released if there is any.
    std::vector<T> Get() { return m_pool.TryDequeue().value_or(std::vector<T>()); }

    // Lists beyond the capacity are not kept.
    void Release(std::vector<T> list)
    {
        list.clear();
        m_pool.TryEnqueue(std::move(list));
    }

private:
    ConcurrentRingBuffer<std::vector<T>> m_pool;
};

} // namespace Core
