#pragma once

#include <algorithm>
#include <chrono>

namespace Engine
{

// What somebody may take of something: grows with time up to its burst, shrinks by what is taken.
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

    // How long it takes to have so much again, if nothing is taken meanwhile.
    std::chrono::nanoseconds TimeUntil(double amount, std::chrono::nanoseconds now) const
    {
        const std::chrono::duration<double> missing((amount - m_left) / m_rate);
        return std::max(std::chrono::duration_cast<std::chrono::nanoseconds>(missing) - (now - m_lastTaken), {});
    }

private:
    double m_rate;
    double m_burst;
    double m_left;
    std::chrono::nanoseconds m_lastTaken{};
};

} // namespace Engine
