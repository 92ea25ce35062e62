#include "engine/time/DateTime.h"

#include <chrono>

namespace Engine
{

namespace
{
using TickDuration = std::chrono::duration<std::int64_t, std::ratio<1, DateTime::TicksPerSecond>>;
using TickTime = std::chrono::sys_time<TickDuration>;
} // namespace

DateTime DateTime::FromParts(Parts parts, Kind kind)
{
    using namespace std::chrono;
    const year_month_day date(year(parts.m_year), month(parts.m_month), day(parts.m_day));
    const TickTime time = sys_days(date) + hours(parts.m_hour) + minutes(parts.m_minute) + seconds(parts.m_second) +
                          milliseconds(parts.m_millisecond);
    return DateTime(time.time_since_epoch().count() + UnixEpochTicks, kind);
}

DateTime::Parts DateTime::ToParts() const
{
    using namespace std::chrono;
    const TickTime time{TickDuration(m_ticks - UnixEpochTicks)};
    const auto midnight = floor<days>(time);
    const year_month_day date(midnight);
    const hh_mm_ss clock(time - midnight);
    return {
        int(date.year()),
        int(unsigned(date.month())),
        int(unsigned(date.day())),
        int(clock.hours().count()),
        int(clock.minutes().count()),
        int(clock.seconds().count()),
        int(duration_cast<milliseconds>(clock.subseconds()).count())};
}

} // namespace Engine
