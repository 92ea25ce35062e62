#pragma once

#include "packages/localisation/LanguageDetails.h"

namespace Localisation
{

// Capital letters as a language writes them. Greek drops the accents inside a word: "ρόδα" becomes "ΡΟΔΑ".
class CulturedCapitaliseFormatter
{
public:
    CulturedCapitaliseFormatter() = delete;

    static std::string ToUpper(std::string_view text, const LanguageDetails& languageDetails);
};

} // namespace Localisation
