#pragma once

#include <string>
#include <string_view>

namespace Engine
{

// Texts are UTF-8. Where a format or a rule counts 16-bit units, it converts here. Half of a surrogate pair survives
// the round trip, in the three bytes that its number would take; malformed bytes become U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);

void AppendUtf8(std::string& text, char32_t codePoint);

// The number of 16-bit units that a text takes, without converting it.
std::size_t Utf16Length(std::string_view utf8);

constexpr bool IsHighSurrogate(char16_t unit)
{
    return (unit & 0xFC00) == 0xD800;
}
constexpr bool IsLowSurrogate(char16_t unit)
{
    return (unit & 0xFC00) == 0xDC00;
}

} // namespace Engine
