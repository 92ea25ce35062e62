#include "packages/localisation/TimeSpanFormatter.h"

#include <cmath>

namespace Localisation
{

namespace
{

// The seconds come written, since they may have decimals.
std::string Write(
    std::int64_t whole, std::string_view seconds, bool hasSeconds, bool useShort, bool keepZeros,
    const LanguageDetails& details)
{
    const LanguageDetails::TimeSpanFormat& words =
        useShort ? details.m_timeSpanFormatShort : details.m_timeSpanFormatLong;
    const std::array<std::int64_t, 3> units{whole / 86'400, whole % 86'400 / 3600, whole % 3600 / 60};
    const auto isZero = [&](std::size_t unit) { return unit < 3 ? units[unit] == 0 : !hasSeconds; };

    std::size_t first = 0;
    while (first < 3 && units[first] <= 0)
        ++first;
    std::string text;
    for (std::size_t unit = first; unit <= std::min<std::size_t>(first + 1, 3); ++unit)
    {
        if (isZero(unit) && !keepZeros)
            continue;
        if (!text.empty())
            text += details.m_timeSpanDelimeter;
        if (unit < 3)
            Engine::AppendFormat(text, words[unit], units[unit]);
        else
            Engine::AppendFormat(text, words[unit], seconds);
    }
    return text;
}

} // namespace

std::string
TimeSpanFormatter::ToString(std::int64_t seconds, bool useShort, bool keepZeros, const LanguageDetails& languageDetails)
{
    return Write(seconds, std::to_string(seconds % 60), seconds % 60 != 0, useShort, keepZeros, languageDetails);
}

std::string TimeSpanFormatter::ToString(
    double seconds, std::string_view secondsDecimalFormat, bool useShort, bool keepZeros,
    const LanguageDetails& languageDetails)
{
    const double rest = std::fmod(seconds, 60);
    const std::string written = Engine::WriteNumber(
        Engine::Format("{0:" + std::string(secondsDecimalFormat) + "}", rest), languageDetails.m_numbers);
    return Write(std::int64_t(seconds), written, rest != 0, useShort, keepZeros, languageDetails);
}

} // namespace Localisation
