#pragma once

#include <array>
#include <span>
#include <string_view>

namespace Localisation
{

// How people name months and write numbers somewhere.
struct Culture
{
    std::string_view m_code; // "en-US"
    std::array<std::string_view, 12> m_longMonths;
    std::array<std::string_view, 12> m_shortMonths;
    std::string_view m_decimalSeparator;
    std::string_view m_groupSeparator;
    int m_higherGroupSize;
};

extern const std::span<const Culture> Cultures;

} // namespace Localisation
