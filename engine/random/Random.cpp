#include "engine/random/Random.h"

#include "engine/context/Context.h"

#include <algorithm>
#include <bit>
#include <random>

namespace Engine
{

namespace
{
const ApplicationState<Random> s_random;
} // namespace

Random::Random()
{
    std::random_device entropy;
    SetSeed(std::uint64_t(entropy()) << 32 | entropy());
}

Random& Random::Current()
{
    return *s_random;
}

void Random::SetSeed(std::uint64_t seed)
{
    m_state = seed;
    Next(); // Neighbouring seeds would begin with like numbers.
}

// PCG-XSH-RR: a linear congruential step whose high bits choose how far the output is rotated.
std::uint32_t Random::Next()
{
    const std::uint64_t state = m_state;
    m_state = state * 6'364'136'223'846'793'005U + 1'442'695'040'888'963'407U;
    return std::rotr(std::uint32_t((state >> 18 ^ state) >> 27), int(state >> 59));
}

std::int32_t Random::Range(std::int32_t least, std::int32_t end)
{
    if (end <= least)
        return least;

    // Scales a draw to the range. Draws of the incomplete last share are thrown away, so that no number is favoured.
    const std::uint32_t count = std::uint32_t(end) - std::uint32_t(least);
    const std::uint32_t unfair = -count % count;
    std::uint64_t scaled;
    do
        scaled = std::uint64_t(Next()) * count;
    while (std::uint32_t(scaled) < unfair);
    return std::int32_t(std::uint32_t(least) + std::uint32_t(scaled >> 32));
}

float Random::Value()
{
    constexpr std::uint32_t Most = (1U << 24) - 1; // A float counts so far without gaps.
    return float(Next() >> 8) / float(Most);
}

float Random::Range(float least, float most)
{
    return std::min(least + (most - least) * Value(), most);
}

} // namespace Engine
