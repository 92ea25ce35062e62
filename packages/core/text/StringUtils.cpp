/*
 * Formats numbers with separators, lowers Latin letters and reads hexadecimal text, without
 * keeping any state.
 */
#include "packages/core/text/StringUtils.h"

#include "engine/text/Format.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace Core::StringUtils
{

std::string FormatThousandSeperator(std::int64_t value)
{
    return Engine::Format("{0:#,0}", value);
}

std::string FormatThousandSeperator(float value)
{
    return Engine::Format("{0:#,0}", value);
}

std::string ToLower(std::string_view text)
{
    std::string lower(text);
    // Bytes outside A to Z stay as they are, so that UTF-8 sequences come through whole.
    std::ranges::transform(lower, lower.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; });
    return lower;
}

std::vector<std::uint8_t> HexToByteArray(std::string_view hex)
{
    // Rounded up, so that an odd length leaves a last pair of one character, which is refused
    // below: "abc" gives "ab" and "c".
    std::vector<std::uint8_t> bytes((hex.size() + 1) / 2);
    for (std::size_t i = 0; i < bytes.size(); ++i)
    {
        const std::string_view pair = hex.substr(i * 2, 2);
        const char* end = pair.data() + pair.size();
        // from_chars stops at the first character that is no digit, so "1g" parses as 1 but ends
        // short of the pair's end.
        if (pair.size() != 2 || std::from_chars(pair.data(), end, bytes[i], 16).ptr != end)
            throw std::invalid_argument("The text is not made of hexadecimal pairs");
    }
    return bytes;
}

} // namespace Core::StringUtils
