#pragma once

#include "engine/time/DateTime.h"
#include "packages/localisation/LanguageDetails.h"

namespace Localisation
{

// Dates and clock times as a language writes them.
class DateFormatter
{
public:
    DateFormatter() = delete;

    static std::string
    FormatDate(const Engine::DateTime& date, bool shortMonth, const LanguageDetails& languageDetails);
    static std::string FormatTime(const Engine::DateTime& time, const LanguageDetails& languageDetails);
};

} // namespace Localisation
