#pragma once

#include "engine/random/Random.h"
#include "tools/make_sounds/synthesis/Instrument.h"

#include <span>
#include <vector>

namespace Tools
{

// The raw wave of a layer, between -1 and 1.
class Oscillator
{
public:
    // The frequency is that of its pitch.
    Oscillator(Wave wave, float frequency, float samplesPerSecond, Engine::Random& random);

    // Moves on by that part of a wave's length.
    float Next(float step);

private:
    float NextOfString(float step);

    Engine::Random& m_random;
    std::span<const float> m_table; // One wave; empty for noise and strings.
    std::vector<float> m_string;
    std::size_t m_place = 0;
    float m_lastOfString = 0;
    float m_phase = 0;
};

} // namespace Tools
