/*
 * Turns a web colour into four floats from 0 to 1. Text that starts with '#' is brought to eight
 * hexadecimal digits and split into bytes; other text is looked up in a fixed table of names.
 * Blanks are not trimmed, and what fits neither way gives nullopt.
 */
#include "engine/text/HtmlColour.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>

namespace Engine
{

namespace
{

struct NamedColour
{
    std::string_view m_name;
    std::uint32_t m_rgb;
};

constexpr std::array Names{
    NamedColour{"red", 0xFF0000},      NamedColour{"cyan", 0x00FFFF},      NamedColour{"blue", 0x0000FF},
    NamedColour{"darkblue", 0x0000A0}, NamedColour{"lightblue", 0xADD8E6}, NamedColour{"purple", 0x800080},
    NamedColour{"yellow", 0xFFFF00},   NamedColour{"lime", 0x00FF00},      NamedColour{"fuchsia", 0xFF00FF},
    NamedColour{"white", 0xFFFFFF},    NamedColour{"silver", 0xC0C0C0},    NamedColour{"grey", 0x808080},
    NamedColour{"black", 0x000000},    NamedColour{"orange", 0xFFA500},    NamedColour{"brown", 0xA52A2A},
    NamedColour{"maroon", 0x800000},   NamedColour{"green", 0x008000},     NamedColour{"olive", 0x808000},
    NamedColour{"navy", 0x000080},     NamedColour{"teal", 0x008080},      NamedColour{"aqua", 0x00FFFF},
    NamedColour{"magenta", 0xFF00FF}};

bool EqualIgnoringCase(std::string_view a, std::string_view b)
{
    // The lengths must match too, so "blu" doesn't find "blue". The bytes go in as unsigned char
    // because tolower is undefined for negative values.
    return std::ranges::equal(
        a, b, {}, [](unsigned char c) { return std::tolower(c); }, [](unsigned char c) { return std::tolower(c); });
}

} // namespace

std::optional<Colour> ParseHtmlColour(std::string_view text)
{
    const auto channel = [](std::uint32_t value, int shift) { return float(value >> shift & 0xFF) / 255; };
    if (!text.starts_with('#'))
    {
        const auto named = std::ranges::find_if(
            Names, [&](const NamedColour& known) { return EqualIgnoringCase(known.m_name, text); });
        if (named == Names.end())
            return std::nullopt;
        return Colour{channel(named->m_rgb, 16), channel(named->m_rgb, 8), channel(named->m_rgb, 0), 1};
    }

    std::string digits;
    // The size counts the '#', so up to four digits are doubled: "#F80" becomes "FF8800".
    for (const char digit : text.substr(1))
        digits.append(text.size() <= 5 ? 2 : 1, digit);
    // Without an opacity the colour is opaque.
    if (digits.size() == 6)
        digits += "FF";
    std::uint32_t value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    // The length check is needed because from_chars also accepts fewer digits: "#12" becomes
    // "1122", which parses. The end check catches a bad digit further in, as in "#12345G".
    if (digits.size() != 8 || error != std::errc() || end != digits.data() + digits.size())
        return std::nullopt;
    return Colour{channel(value, 24), channel(value, 16), channel(value, 8), channel(value, 0)};
}

} // namespace Engine
