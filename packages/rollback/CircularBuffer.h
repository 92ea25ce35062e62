#pragma once

#include "engine/text/Format.h"

#include <iterator>
#include <span>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Rollback
{

// A ring buffer of fixed capacity. A push onto a full one overwrites the element at the other end; check IsFull before
// where none may be lost. Iterates from front to back.
template<class T>
class CircularBuffer
{
public:
    explicit CircularBuffer(int capacity, std::vector<T> items = {})
    {
        if (capacity <= 0)
            throw std::invalid_argument("Circular buffer cannot have negative or zero capacity.");
        if (items.size() > std::size_t(capacity))
            throw std::invalid_argument("Too many items to fit circular buffer");
        m_size = items.size();
        m_buffer = std::move(items);
        m_buffer.resize(std::size_t(capacity));
    }

    std::size_t Capacity() const { return m_buffer.size(); }
    std::size_t Size() const { return m_size; }
    bool IsEmpty() const { return m_size == 0; }
    bool IsFull() const { return m_size == Capacity(); }

    T& Front() { return const_cast<T&>(std::as_const(*this).Front()); }
    T& Back() { return const_cast<T&>(std::as_const(*this).Back()); }
    const T& Front() const
    {
        ThrowIfEmpty("Cannot access an empty buffer.");
        return m_buffer[m_start];
    }
    const T& Back() const
    {
        ThrowIfEmpty("Cannot access an empty buffer.");
        return m_buffer[Slot(m_size - 1)];
    }

    // 0 is the front.
    T& operator[](std::size_t index) { return const_cast<T&>(std::as_const(*this)[index]); }
    const T& operator[](std::size_t index) const
    {
        if (IsEmpty())
            throw std::out_of_range(Engine::Format("Cannot access index {0}. Buffer is empty", index));
        if (index >= m_size)
            throw std::out_of_range(Engine::Format("Cannot access index {0}. Buffer size is {1}", index, m_size));
        return m_buffer[Slot(index)];
    }

    void PushBack(T item)
    {
        m_buffer[Slot(m_size)] = std::move(item);
        if (IsFull())
            m_start = Slot(1);
        else
            ++m_size;
    }
    void PushFront(T item)
    {
        m_start = Slot(Capacity() - 1);
        m_buffer[m_start] = std::move(item);
        if (!IsFull())
            ++m_size;
    }
    void PopBack()
    {
        ThrowIfEmpty("Cannot take elements from an empty buffer.");
        m_buffer[Slot(--m_size)] = T();
    }
    void PopFront()
    {
        ThrowIfEmpty("Cannot take elements from an empty buffer.");
        m_buffer[m_start] = T();
        m_start = Slot(1);
        --m_size;
    }
    void Clear()
    {
        while (!IsEmpty())
            PopBack();
        m_start = 0;
    }

    // All elements without a copy. The second span is the part that continues at the start of the storage.
    std::pair<std::span<const T>, std::span<const T>> ToArraySegments() const
    {
        const std::span<const T> storage = m_buffer;
        const std::size_t first = std::min(m_size, Capacity() - m_start);
        return {storage.subspan(m_start, first), storage.first(m_size - first)};
    }

    class Iterator
    {
    public:
        using value_type = T;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;
        Iterator(const CircularBuffer& buffer, std::size_t index) : m_buffer(&buffer), m_index(index) {}
        const T& operator*() const { return (*m_buffer)[m_index]; }
        Iterator& operator++()
        {
            ++m_index;
            return *this;
        }
        Iterator operator++(int) { return {*m_buffer, m_index++}; }
        bool operator==(const Iterator&) const = default;

    private:
        const CircularBuffer* m_buffer = nullptr;
        std::size_t m_index = 0;
    };
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, m_size}; }

private:
    std::size_t Slot(std::size_t index) const
    {
        const std::size_t slot = m_start + index;
        return slot < Capacity() ? slot : slot - Capacity();
    }
    void ThrowIfEmpty(const char* message) const
    {
        if (IsEmpty())
            throw std::logic_error(message);
    }

    std::vector<T> m_buffer;
    std::size_t m_start = 0;
    std::size_t m_size = 0;
};

} // namespace Rollback
