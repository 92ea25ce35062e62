#pragma once

#include "engine/time/DateTime.h"

#include <chrono>

namespace Game
{

// The back-end's clock, which counts where players could gain by changing their own. Whoever talks to the back-end
// keeps it up to date.
struct ServerTime
{
    enum class Reliability : int
    {
        NoTime = 0,
        TimeUnreliableDisconnected = 1,
        TimeUnreliableLostFocus = 2,
        TimeReliable = 3
    };

    std::int64_t m_localToServerOffset = 0; // Seconds to add to the device's UTC time.
    Reliability m_reliability = Reliability::NoTime;

    static ServerTime& Current();
};

namespace Utils
{

// In UTC and whole seconds.
Engine::DateTime GetServerTime();
// Negative once it has passed.
std::chrono::milliseconds TimeUntil(const Engine::DateTime& time);

// True once in each second of the server's clock, for a caller that keeps the second, 0 to 59, between the calls.
bool ShouldUpdateTimer(int& lastCheckedSecond);

} // namespace Utils

} // namespace Game
