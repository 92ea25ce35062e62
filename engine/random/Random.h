#pragma once

#include <cstdint>

namespace Engine
{

// Random numbers for play and effects, not for secrets. A seed gives the same numbers on every machine.
class Random
{
public:
    // Begins somewhere else each time.
    Random();
    explicit Random(std::uint64_t seed) { SetSeed(seed); }

    // The current application's shared source.
    static Random& Current();

    void SetSeed(std::uint64_t seed);

    // Every 32-bit number is equally likely.
    std::uint32_t Next();

    // A whole number from `least` up to, but not including, `end`; `least` when there is none between.
    std::int32_t Range(std::int32_t least, std::int32_t end);

    // From 0 to 1, both included.
    float Value();

    // From `least` to `most`, both included.
    float Range(float least, float most);

private:
    std::uint64_t m_state;
};

} // namespace Engine
