#include "game/economy/PrizeRandom.h"

#include <limits>

namespace Game
{

namespace
{

constexpr std::int32_t Max = std::numeric_limits<std::int32_t>::max();

// Wraps around on overflow, then brings a negative result back into the range.
std::int32_t Subtract(std::int32_t a, std::int32_t b)
{
    const auto difference = std::int32_t(std::uint32_t(a) - std::uint32_t(b));
    return difference < 0 ? difference + Max : difference;
}

std::size_t After(std::size_t index)
{
    return index == 55 ? 1 : index + 1;
}

} // namespace

PrizeRandom::PrizeRandom(std::int32_t seed)
{
    constexpr std::int32_t GoldenRatio = 161'803'398;
    const std::int32_t distance = seed == std::numeric_limits<std::int32_t>::min() ? Max : seed < 0 ? -seed : seed;

    std::int32_t last = GoldenRatio - distance;
    std::int32_t number = 1;
    m_numbers[55] = last;
    for (std::size_t n = 1; n < 55; ++n)
    {
        m_numbers[21 * n % 55] = number;
        number = Subtract(std::exchange(last, number), number);
    }
    for (int round = 0; round < 4; ++round)
        for (std::size_t n = 1; n <= 55; ++n)
            m_numbers[n] = Subtract(m_numbers[n], m_numbers[1 + (n + 30) % 55]);
}

std::int32_t PrizeRandom::NextRaw()
{
    m_next = After(m_next);
    m_other = After(m_other);
    const auto difference = std::int32_t(std::uint32_t(m_numbers[m_next]) - std::uint32_t(m_numbers[m_other]));
    const std::int32_t drawn = difference == Max ? Max - 1 : difference < 0 ? difference + Max : difference;
    m_numbers[m_next] = drawn;
    return drawn;
}

std::int32_t PrizeRandom::Next(std::int32_t least, std::int32_t end)
{
    const double fraction = NextRaw() * (1.0 / Max);
    return least + std::int32_t(fraction * std::max(end - least, 0));
}

} // namespace Game
