#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <utility>

namespace Rooms
{

// Grows with time up to its burst, shrinks by what is taken.
class Allowance
{
public:
    Allowance(double rate, double burst) : m_rate(rate), m_burst(burst), m_left(burst) {}

    // False when that was more than there is. What is missing has to grow back first.
    bool Take(double amount, std::chrono::nanoseconds now)
    {
        const std::chrono::duration<double> passed = now - m_lastTaken;
        m_lastTaken = now;
        m_left = std::min(m_burst, m_left + passed.count() * m_rate) - amount;
        return m_left >= 0;
    }

private:
    double m_rate;
    double m_burst;
    double m_left;
    std::chrono::nanoseconds m_lastTaken{};
};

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

} // namespace Rooms
