#pragma once

#include <cstdint>

namespace Game
{

// Random numbers that all peers of a match draw alike: a seed gives the same ones on every machine.
class MatchRandom
{
public:
    explicit constexpr MatchRandom(std::uint32_t seed) : m_state(seed) { Step(); }
    // For seeds that are small or next to each other: their first draws would be nearly the same.
    static constexpr MatchRandom Spread(std::uint32_t seed) { return MatchRandom(seed * 0x9E3779B1); }

    // What the next draws follow from, to save and restore it.
    constexpr std::uint32_t State() const { return m_state; }
    constexpr void SetState(std::uint32_t state) { m_state = state; }

    constexpr std::uint32_t Next()
    {
        const std::uint32_t drawn = m_state - 1;
        Step();
        return drawn;
    }

    // A number from 0 up to, but not including, the end.
    constexpr std::uint32_t Below(std::uint32_t end)
    {
        const auto drawn = std::uint32_t(std::uint64_t(end) * m_state >> 32);
        Step();
        return drawn;
    }

private:
    constexpr void Step()
    {
        m_state ^= m_state << 13;
        m_state ^= m_state >> 17;
        m_state ^= m_state << 5;
    }

    std::uint32_t m_state;
};

} // namespace Game
