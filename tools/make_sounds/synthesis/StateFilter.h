/*
 * Filters a sound sample by sample, with one low, one band and one high output to choose from.
 * Tune turns a cutoff into factors and must come before the first Next. It leaves the two
 * remembered values alone, so the cutoff can change in the middle of a sound without a break.
 */
#pragma once

#include "tools/make_sounds/synthesis/Instrument.h"

#include <cmath>
#include <numbers>

namespace Tools
{

// A filter whose cutoff may move while it runs.
class StateFilter
{
public:
    void Tune(float cutoff, float resonance, float samplesPerSecond)
    {
        // The tangent grows without bound towards half the sample rate, so the cutoff stops at
        // 0.45 of it.
        const float g = std::tan(std::numbers::pi_v<float> * std::min(cutoff / samplesPerSecond, 0.45F));
        m_damping = 1 / resonance;
        m_a1 = 1 / (1 + g * (g + m_damping));
        m_a2 = g * m_a1;
        m_a3 = g * m_a2;
    }

    float Next(float value, Filter kind)
    {
        const float high = value - m_low;
        const float band = m_a1 * m_band + m_a2 * high;
        const float low = m_low + m_a2 * m_band + m_a3 * high;
        m_band = 2 * band - m_band;
        m_low = 2 * low - m_low;
        switch (kind)
        {
        case Filter::LowPass:
            return low;
        case Filter::BandPass:
            // The damping takes back what the resonance adds, so the cutoff itself passes at its
            // own strength.
            return band * m_damping;
        case Filter::HighPass:
            return value - m_damping * band - low;
        default:
            return value;
        }
    }

private:
    float m_damping = 1;
    float m_a1 = 0;
    float m_a2 = 0;
    float m_a3 = 0;
    float m_band = 0;
    float m_low = 0;
};

} // namespace Tools
