#include "services/rooms/client/ServerClock.h"

namespace Rooms
{

void ServerClock::AddAnswer(Time sent, Time received, std::chrono::milliseconds serverTime)
{
    constexpr int DriftDivisor = 10'000; // Clocks of phones part by less than 100 millionths.

    const Time error = (received - sent) / 2;
    if (m_isReady && error > m_error + (received - m_measured) / DriftDivisor)
        return;
    m_isReady = true;
    m_offset = serverTime - (sent + error);
    m_error = error;
    m_measured = received;
}

std::int64_t ServerClock::Now(Time localTime) const
{
    return m_isReady ? std::chrono::floor<std::chrono::milliseconds>(localTime + m_offset).count() : 0;
}

} // namespace Rooms
