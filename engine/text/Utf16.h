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

// Adds one 16-bit unit; the second half of a surrogate pair joins the first one, if that is the text's end.
void AppendUtf16Unit(std::string& text, char16_t unit);

// Takes one code point off the front of a text that isn't empty.
char32_t TakeCodePoint(std::string_view& utf8);

// The number of 16-bit units that a text takes, without converting it.
std::size_t Utf16Length(std::string_view utf8);

// A character beyond U+FFFF takes two units, a high and a low surrogate.
constexpr bool IsHighSurrogate(char32_t unit)
{
    return (unit & ~0x3FFU) == 0xD800;
}
constexpr bool IsLowSurrogate(char32_t unit)
{
    return (unit & ~0x3FFU) == 0xDC00;
}
constexpr bool IsSurrogate(char32_t unit)
{
    return (unit & ~0x7FFU) == 0xD800;
}
constexpr char16_t HighSurrogate(char32_t codePoint)
{
    return char16_t(0xD7C0 + (codePoint >> 10));
}
constexpr char16_t LowSurrogate(char32_t codePoint)
{
    return char16_t(0xDC00 | (codePoint & 0x3FF));
}
constexpr char32_t JoinSurrogates(char32_t high, char32_t low)
{
    return 0x10000 + ((high & 0x3FF) << 10) + (low & 0x3FF);
}

} // namespace Engine
