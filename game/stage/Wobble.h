#pragma once

#include "engine/time/Clock.h"

namespace Game
{

// The size of something that a ball has hit: it swings, and comes back to 1.
class Wobble
{
public:
    explicit Wobble(float strength) : m_strength(strength) {}

    void Hit() { m_sinceHit = 0; }
    // Once a frame.
    float Advance()
    {
        m_sinceHit += Engine::Clock::Current().DeltaTime();
        return 1 + m_strength * std::exp(-6 * m_sinceHit) * std::cos(30 * m_sinceHit);
    }

private:
    float m_strength;
    float m_sinceHit = 10; // Seconds.
};

} // namespace Game
