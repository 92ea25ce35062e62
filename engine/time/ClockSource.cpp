/*
 * Supplies time from the operating system or from a counter that is moved by hand. Wall clock
 * times are ticks of 100 ns, and local time is UTC with an offset added.
 */
#include "engine/time/ClockSource.h"

#include <ctime>

namespace Engine
{

namespace
{
constexpr std::int64_t TicksIn(std::chrono::nanoseconds time)
{
    // Rounds towards zero: 250 ns are 2 ticks.
    return time.count() / 100;
}
} // namespace

std::chrono::nanoseconds SystemClockSource::Monotonic() const
{
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time); // Others stand still while the machine sleeps.
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

DateTime SystemClockSource::UtcNow() const
{
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return DateTime(DateTime::UnixEpochTicks + TicksIn(sinceEpoch), DateTime::Kind::Utc);
}

DateTime SystemClockSource::LocalNow() const
{
    const DateTime utc = UtcNow();
    const std::time_t seconds = (utc.Ticks() - DateTime::UnixEpochTicks) / DateTime::TicksPerSecond;
    std::tm local{};
    localtime_r(&seconds, &local);
    // tm_gmtoff is in seconds east of UTC and includes daylight saving at that moment, so 3600
    // adds one hour.
    return DateTime(utc.Ticks() + local.tm_gmtoff * DateTime::TicksPerSecond, DateTime::Kind::Local);
}

VirtualClockSource::VirtualClockSource(DateTime utc) : m_utcAtStart(utc) {}

DateTime VirtualClockSource::UtcNow() const
{
    return DateTime(m_utcAtStart.Ticks() + TicksIn(m_elapsed), DateTime::Kind::Utc);
}

DateTime VirtualClockSource::LocalNow() const
{
    return DateTime(UtcNow().Ticks() + TicksIn(m_localOffset), DateTime::Kind::Local);
}

void VirtualClockSource::SetUtcNow(DateTime utc)
{
    // UtcNow adds the elapsed time again, so it is taken off here: after 5 s, setting 12:00:00
    // stores 11:59:55. Monotonic is not affected.
    m_utcAtStart = utc.AddTicks(-TicksIn(m_elapsed));
}

} // namespace Engine
