#pragma once

#include <array>
#include <cstdint>

namespace Game
{

// The numbers from which rewards are rolled: Knuth's subtractive generator. A seed has to go on giving the same reward,
// so neither the algorithm nor the rounding may change.
class PrizeRandom
{
public:
    explicit PrizeRandom(std::int32_t seed);

    // From 0 up to, but not including, 2147483647.
    std::int32_t NextRaw();

    // A whole number from 0 up to, but not including, the end; 0 when there is none between. Each draws once.
    std::int32_t Next(std::int32_t end) { return Next(0, end); }
    std::int32_t Next(std::int32_t least, std::int32_t end);

private:
    std::array<std::int32_t, 56> m_numbers{}; // The first is never used.
    std::size_t m_next = 0;
    std::size_t m_other = 21;
};

} // namespace Game
