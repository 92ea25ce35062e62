#include "game/remoteconfig/TimeFrame.h"

#include "engine/text/ParseInteger.h"
#include "game/utils/ServerTime.h"

namespace Game
{

using Engine::DateTime;

namespace
{

DateTime StartOfDay(int year, int month, int day)
{
    return DateTime::FromParts({year, month, day, 0, 0, 0, 0}, DateTime::Kind::Local);
}

bool IsDay(int year, int month, int day)
{
    return std::chrono::year_month_day(
               std::chrono::year(year), std::chrono::month(unsigned(month)), std::chrono::day(unsigned(day)))
        .ok();
}

DateTime AddYears(DateTime date, int years)
{
    const DateTime::Parts parts = date.ToParts();
    const int year = parts.m_year + years;
    // The 29th of February only comes in some years.
    return StartOfDay(year, parts.m_month, IsDay(year, parts.m_month, parts.m_day) ? parts.m_day : parts.m_day - 1);
}

} // namespace

DateTime TimeFrame::Parse(std::string_view data)
{
    constexpr std::string_view Form = "dd/MM/yyyy";
    if (data.size() != Form.size() || data[2] != '/' || data[5] != '/')
        return {};
    const auto day = Engine::ParseInteger<std::uint8_t>(data.substr(0, 2));
    const auto month = Engine::ParseInteger<std::uint8_t>(data.substr(3, 2));
    const auto year = Engine::ParseInteger<std::uint16_t>(data.substr(6));
    const bool isDay = day && month && year && *year > 0 && IsDay(*year, *month, *day);
    return isDay ? StartOfDay(*year, *month, *day) : DateTime();
}

TimeFrame::TimeFrame(std::string_view start, std::string_view end) : m_startDate(Parse(start)), m_endDate(Parse(end))
{
    if (m_startDate.ToParts().m_year > 1)
        return;
    const DateTime firstStart = m_startDate;
    const DateTime firstEnd = m_endDate;
    const DateTime now = Utils::GetServerTime();
    int years = now.ToParts().m_year - 1;
    do
    {
        m_startDate = AddYears(firstStart, years);
        m_endDate = AddYears(firstEnd, years);
        ++years;
    } while (m_endDate < now);
}

bool TimeFrame::IsActive() const
{
    const DateTime::Parts now = Utils::GetLocalServerTime().ToParts();
    const DateTime today = StartOfDay(now.m_year, now.m_month, now.m_day);
    return m_startDate <= today && today <= m_endDate;
}

} // namespace Game
