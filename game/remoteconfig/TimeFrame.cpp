#include "game/remoteconfig/TimeFrame.h"

#include "engine/text/ParseInteger.h"
#include "game/utils/ServerTime.h"

namespace Game
{

using namespace std::chrono;
using Engine::DateTime;

namespace
{

constexpr year_month_day FirstDay = year(1) / January / 1;
constexpr year_month_day LastYearlyDay = year(2) / December / 31;

DateTime StartOfDay(year_month_day date)
{
    const int day = int(unsigned(date.day()));
    return DateTime::FromParts({int(date.year()), int(unsigned(date.month())), day, 0, 0, 0, 0}, DateTime::Kind::Local);
}

DateTime Today()
{
    const DateTime::Parts now = Utils::GetLocalServerTime().ToParts();
    return DateTime::FromParts({now.m_year, now.m_month, now.m_day, 0, 0, 0, 0}, DateTime::Kind::Local);
}

// Perhaps a 29th of February that isn't in its year.
std::optional<year_month_day> TryReadDay(std::string_view text)
{
    constexpr std::string_view Form = "dd/MM/yyyy";
    if (text.size() != Form.size() || text[2] != '/' || text[5] != '/')
        return std::nullopt;
    const auto day = Engine::ParseInteger<std::uint8_t>(text.substr(0, 2));
    const auto month = Engine::ParseInteger<std::uint8_t>(text.substr(3, 2));
    const auto written = Engine::ParseInteger<std::uint16_t>(text.substr(6));
    if (!day || !month || !written || *written == 0 || !(2000y / int(*month) / int(*day)).ok())
        return std::nullopt;
    return year(*written) / int(*month) / int(*day);
}

year_month_day ReadDay(std::string_view text)
{
    return TryReadDay(text).value_or(FirstDay);
}

DateTime AfterYears(year_month_day date, int count)
{
    const year_month_day later = date + years(count);
    return StartOfDay(later.ok() ? later : later.year() / later.month() / last);
}

} // namespace

DateTime TimeFrame::Parse(std::string_view data)
{
    const year_month_day date = ReadDay(data);
    return date.ok() ? StartOfDay(date) : DateTime();
}

bool TimeFrame::IsDay(std::string_view data)
{
    return TryReadDay(data).has_value();
}

TimeFrame::TimeFrame(std::string_view start, std::string_view end) : m_start(ReadDay(start)), m_end(ReadDay(end))
{
    if (m_start.year() == FirstDay.year())
        m_end = std::min(m_end, LastYearlyDay);
}

TimeFrame::Window TimeFrame::Days() const
{
    if (m_start.year() != FirstDay.year())
        return {AfterYears(m_start, 0), AfterYears(m_end, 0)};
    const DateTime today = Today();
    int count = std::max(today.ToParts().m_year - 2, 0); // What began last year may go on.
    while (AfterYears(m_end, count) < today)
        ++count;
    return {AfterYears(m_start, count), AfterYears(m_end, count)};
}

bool TimeFrame::IsActive() const
{
    const Window days = Days();
    const DateTime today = Today();
    return days.m_start <= today && today <= days.m_end;
}

} // namespace Game
