#pragma once

#include <chrono>
#include <cstdint>

namespace Rooms
{

// Tells the server's time from answered pings. The server read its clock somewhere within the round trip, so a quick
// one tells the time best: a slower one counts only once the better one has aged.
class ServerClock
{
public:
    using Time = std::chrono::nanoseconds;

    void AddAnswer(Time sent, Time received, std::chrono::milliseconds serverTime);

    // In milliseconds; 0 before the first answer.
    std::int64_t Now(Time localTime) const;

private:
    bool m_isReady = false;
    Time m_offset{};
    Time m_error{};
    Time m_measured{};
};

} // namespace Rooms
