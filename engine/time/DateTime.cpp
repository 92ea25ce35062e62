/*
 * Turns tick counts into calendar parts and back, and reads dates from text. Parse fills the parts
 * piece by piece, accepts them only if they name a real moment, and hands them to FromParts, which
 * counts from the Unix epoch and then shifts the count to start at the year 1. ToParts undoes that
 * shift before it splits the count. FromParts checks nothing itself, so its callers must bring
 * valid parts.
 */
#include "engine/time/DateTime.h"

#include <algorithm>
#include <chrono>

namespace Engine
{

namespace
{
using TickDuration = std::chrono::duration<std::int64_t, std::ratio<1, DateTime::TicksPerSecond>>;
using TickTime = std::chrono::sys_time<TickDuration>;

// A text that is read from its start.
struct Digits
{
    bool Take(char character)
    {
        if (!m_text.starts_with(character))
            return false;
        m_text.remove_prefix(1);
        return true;
    }
    // Takes exactly this many digits or changes nothing, neither the text nor the number.
    bool Take(std::size_t count, int& number)
    {
        const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
        if (m_text.size() < count || !std::ranges::all_of(m_text.substr(0, count), isDigit))
            return false;
        number = 0;
        for (const char digit : m_text.substr(0, count))
            number = number * 10 + (digit - '0');
        m_text.remove_prefix(count);
        return true;
    }

    std::string_view m_text;
};

bool IsReal(const DateTime::Parts& parts)
{
    using namespace std::chrono;
    const year_month_day date{year(parts.m_year), month(unsigned(parts.m_month)), day(unsigned(parts.m_day))};
    // The calendar check knows month lengths and leap years: 29 February passes in 2024 and fails
    // in 2023. It would accept the year 0, which lies before the first tick. Hours, minutes and
    // seconds need no lower bound, as parsed digits can't be negative.
    return date.ok() && parts.m_year > 0 && parts.m_hour < 24 && parts.m_minute < 60 && parts.m_second < 60;
}
} // namespace

DateTime DateTime::FromParts(Parts parts, Kind kind)
{
    using namespace std::chrono;
    const year_month_day date(year(parts.m_year), month(parts.m_month), day(parts.m_day));
    const TickTime time = sys_days(date) + hours(parts.m_hour) + minutes(parts.m_minute) + seconds(parts.m_second) +
                          milliseconds(parts.m_millisecond);
    return DateTime(time.time_since_epoch().count() + UnixEpochTicks, kind);
}

std::optional<DateTime> DateTime::Parse(std::string_view text)
{
    Parts parts{};
    Digits rest{text};
    if (!(rest.Take(4, parts.m_year) && rest.Take('-') && rest.Take(2, parts.m_month) && rest.Take('-') &&
          rest.Take(2, parts.m_day)))
    {
        // The first form may have taken characters before it failed, so the second starts from the
        // whole text again.
        rest = {text};
        if (!(rest.Take(2, parts.m_month) && rest.Take('/') && rest.Take(2, parts.m_day) && rest.Take('/') &&
              rest.Take(4, parts.m_year)))
            return std::nullopt;
    }

    std::int64_t fraction = 0;
    if (rest.Take('T') || rest.Take(' '))
    {
        if (!(rest.Take(2, parts.m_hour) && rest.Take(':') && rest.Take(2, parts.m_minute)))
            return std::nullopt;
        if (rest.Take(':') && !rest.Take(2, parts.m_second))
            return std::nullopt;
        int digit = 0;
        // The first digit is worth 1,000,000 ticks, so ".5" adds 5,000,000. After seven digits the
        // unit is 0, and further ones are read without effect.
        if (rest.Take('.'))
            for (std::int64_t unit = TicksPerSecond / 10; rest.Take(1, digit); unit /= 10)
                fraction += unit * digit;
    }

    const bool isUtc = rest.Take('Z');
    const int direction = rest.Take('+') ? 1 : rest.Take('-') ? -1 : 0;
    int zoneHours = 0;
    int zoneMinutes = 0;
    if (direction != 0 && !(rest.Take(2, zoneHours) && rest.Take(':') && rest.Take(2, zoneMinutes)))
        return std::nullopt;

    if (!rest.m_text.empty() || !IsReal(parts))
        return std::nullopt;
    // A reading minus its offset is UTC: 13:00+01:00 loses 36,000,000,000 ticks and becomes 12:00.
    const std::int64_t zone = direction * (zoneHours * 60 + zoneMinutes) * 60 * TicksPerSecond;
    return FromParts(parts, isUtc || direction != 0 ? Kind::Utc : Kind::Unspecified).AddTicks(fraction - zone);
}

DateTime::Parts DateTime::ToParts() const
{
    using namespace std::chrono;
    const TickTime time{TickDuration(m_ticks - UnixEpochTicks)};
    // Rounding down instead of towards zero keeps the time of day from being negative before 1970.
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
