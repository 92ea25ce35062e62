#include "services/backend/server/Dates.h"

#include "engine/text/ParseInteger.h"
#include "engine/time/DateTime.h"

namespace Backend
{

using Engine::DateTime;

std::string ToDate(Time time)
{
    const DateTime date(DateTime::UnixEpochTicks + time * DateTime::TicksPerSecond, DateTime::Kind::Utc);
    return Engine::Format("{0:yyyy-MM-ddTHH:mm:ss}Z", date);
}

Time ParseDate(std::string_view date)
{
    const auto number = [date](std::size_t start, std::size_t length)
    { return date.size() < start ? 0 : Engine::ParseInteger<int>(date.substr(start, length)).value_or(0); };

    const DateTime::Parts parts{number(0, 4),  number(5, 2),  number(8, 2), number(11, 2),
                                number(14, 2), number(17, 2), 0};
    const bool isInRange = parts.m_year >= 1970 && parts.m_month >= 1 && parts.m_month <= 12 && parts.m_day >= 1;
    const Time time =
        isInRange ? (DateTime::FromParts(parts).Ticks() - DateTime::UnixEpochTicks) / DateTime::TicksPerSecond : 0;
    if (ToDate(time) != date)
        throw std::invalid_argument(std::string(date) + " is no date such as 2024-01-31T12:00:00Z");
    return time;
}

} // namespace Backend
