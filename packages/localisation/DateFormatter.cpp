#include "packages/localisation/DateFormatter.h"

namespace Localisation
{

std::string
DateFormatter::FormatDate(const Engine::DateTime& date, bool shortMonth, const LanguageDetails& languageDetails)
{
    const auto parts = date.ToParts();
    const LanguageDetails::DateTimeFormat& format = languageDetails.m_dateFormat;
    if (!format.m_useMonthNames)
        return Engine::Format(format.m_dateFormat, parts.m_day, parts.m_month, parts.m_year);
    const std::vector<std::string>& months = shortMonth ? format.m_shortMonths : format.m_longMonths;
    return Engine::Format(format.m_dateFormat, parts.m_day, months[std::size_t(parts.m_month - 1)], parts.m_year);
}

std::string DateFormatter::FormatTime(const Engine::DateTime& time, const LanguageDetails& languageDetails)
{
    const auto parts = time.ToParts();
    const LanguageDetails::DateTimeFormat& format = languageDetails.m_dateFormat;
    if (format.m_is24Hour)
        return Engine::Format(format.m_timeFormat, parts.m_hour, parts.m_minute);
    const int hour = (parts.m_hour + 11) % 12 + 1; // Noon and midnight are 12.
    return Engine::Format(format.m_timeFormat, hour, parts.m_minute, parts.m_hour < 12 ? format.m_am : format.m_pm);
}

} // namespace Localisation
