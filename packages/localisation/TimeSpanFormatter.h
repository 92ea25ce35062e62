#pragma once

#include "packages/localisation/LanguageDetails.h"

#include <cstdint>

namespace Localisation
{

// Durations as a language writes them: the largest unit that isn't 0, and the next one.
class TimeSpanFormatter
{
public:
    TimeSpanFormatter() = delete;

    // "1d 1h". Zeros are kept for timers that run, so that they don't jump: "1m 0s".
    static std::string
    ToString(std::int64_t seconds, bool useShort, bool keepZeros, const LanguageDetails& languageDetails);
    // With parts of a second: "1m 1.5s", by a number format such as "0.0".
    static std::string ToString(
        double seconds, std::string_view secondsDecimalFormat, bool useShort, bool keepZeros,
        const LanguageDetails& languageDetails);
};

} // namespace Localisation
