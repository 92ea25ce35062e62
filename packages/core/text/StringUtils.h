#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What texts need beyond the standard library and Engine::Format.
namespace Core::StringUtils
{

// "1,234,567"; a fraction is rounded to a whole number.
std::string FormatThousandSeperator(std::int64_t value);
std::string FormatThousandSeperator(float value);

// Latin letters only.
std::string ToLower(std::string_view text);

// "07fF" as the bytes 7 and 255. Anything but pairs of hexadecimal digits is a std::invalid_argument.
std::vector<std::uint8_t> HexToByteArray(std::string_view hex);

// The first position from `startIndex` on whose character matches, or -1. A start past the end finds nothing.
template<class Text, class Match>
int IndexOf(const Text& text, int startIndex, Match match)
{
    for (int i = startIndex; i < int(std::size(text)); ++i)
    {
        if (match(text[std::size_t(i)]))
            return i;
    }
    return -1;
}

// The last position up to `startIndex` whose character matches, or -1. A start below 0 finds nothing.
template<class Text, class Match>
int LastIndexOf(const Text& text, int startIndex, Match match)
{
    int i = startIndex;
    while (i >= 0 && !match(text[std::size_t(i)]))
        --i;
    return i;
}

} // namespace Core::StringUtils
