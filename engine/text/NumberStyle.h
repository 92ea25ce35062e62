#pragma once

#include "engine/text/Format.h"

#include <span>
#include <string>
#include <string_view>

namespace Engine
{

// How a language writes numbers: 1,234,567.8 or 12 34 567,8.
struct NumberStyle
{
    std::string m_decimalSeparator = ".";
    std::string m_groupSeparator = ",";
    int m_higherGroupSize = 3; // Of the groups above the first one, which has three digits.

    void Visit(auto& archive)
    {
        archive.Field("m_decimalSeparator", m_decimalSeparator);
        archive.Field("m_groupSeparator", m_groupSeparator);
        archive.Field("m_higherGroupSize", m_higherGroupSize);
    }
};

// Composite formatting with numbers as a language writes them.
void AppendFormat(
    const NumberStyle& style, std::string& text, std::string_view format, std::span<const FormatArgument> arguments);

// A number as the invariant culture writes it, in a language's style.
std::string WriteNumber(std::string_view invariant, const NumberStyle& style);

} // namespace Engine
