#pragma once

#include "packages/core/singletons/Singleton.h"

#include <cstdint>

namespace Game
{

// The round-trip times to the room service during a level, in milliseconds. Minimum, maximum and average are -1 before
// the first sample.
class LatencyTracker : public Core::Singleton<LatencyTracker>
{
public:
    void BeginSampling()
    {
        ClearData();
        m_isRunning = true;
    }
    void EndSampling() { m_isRunning = false; } // Keeps the values.
    void ClearData()
    {
        m_minimum = m_maximum = -1;
        m_tally = m_count = 0;
    }

    // Counts the sample even while IsRunning is false.
    void OnSimulationUpdate(std::int64_t rtt)
    {
        m_minimum = m_count == 0 ? rtt : std::min(m_minimum, rtt);
        m_maximum = std::max(m_maximum, rtt);
        m_tally += rtt;
        ++m_count;
    }

    bool IsRunning() const { return m_isRunning; }
    bool HasData() const { return m_count > 0; }
    std::int64_t Minimum() const { return m_minimum; }
    std::int64_t Maximum() const { return m_maximum; }
    std::int64_t Average() const { return HasData() ? m_tally / m_count : -1; }

private:
    bool m_isRunning = false;
    std::int64_t m_minimum = -1;
    std::int64_t m_maximum = -1;
    std::int64_t m_tally = 0;
    std::int64_t m_count = 0;
};

} // namespace Game
