#pragma once

#include <cstddef>
#include <utility>

namespace Sockets
{

// What one thing adds to a total, as long as it lives.
class Share
{
public:
    explicit Share(std::size_t& total, std::size_t size = 0) : m_total(&total) { Resize(size); }
    Share(Share&& other) noexcept : m_total(other.m_total), m_size(std::exchange(other.m_size, 0)) {}
    Share& operator=(Share&& other) noexcept
    {
        std::swap(m_total, other.m_total);
        std::swap(m_size, other.m_size);
        return *this;
    }
    ~Share() { Resize(0); }

    std::size_t Size() const { return m_size; }
    void Resize(std::size_t size)
    {
        *m_total += size - m_size;
        m_size = size;
    }

private:
    std::size_t* m_total;
    std::size_t m_size = 0;
};

} // namespace Sockets
