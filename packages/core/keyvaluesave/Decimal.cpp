/*
 * Checks the text of a decimal number on construction and keeps it almost as written, so trailing
 * zeros after the point survive. The limits are tested on the digits as text, without converting
 * them to a number. Equality trims both texts to their simplest form and leaves the stored ones
 * alone.
 */
#include "packages/core/keyvaluesave/Decimal.h"

#include <algorithm>
#include <stdexcept>

namespace Core
{

namespace
{

constexpr std::string_view MaximumDigits = "79228162514264337593543950335";
constexpr std::size_t MaximumScale = 28;

bool AreDigits(std::string_view text)
{
    return !text.empty() && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

std::string_view WithoutLeadingZeros(std::string_view digits)
{
    // For "000" the search finds nothing, and the minimum turns that into an empty view instead of
    // an out-of-range position.
    return digits.substr(std::min(digits.find_first_not_of('0'), digits.size()));
}

bool FitsIn96Bits(std::string_view digits)
{
    digits = WithoutLeadingZeros(digits);
    // Texts of equal length compare like numbers, which is why the leading zeros have to go first.
    return digits.size() < MaximumDigits.size() || (digits.size() == MaximumDigits.size() && digits <= MaximumDigits);
}

std::string_view Simplest(std::string_view text)
{
    if (text.find('.') != text.npos)
    {
        text = text.substr(0, text.find_last_not_of('0') + 1);
        if (text.ends_with('.'))
            text.remove_suffix(1);
    }
    // "-0.00" has become "-0" by now and must equal "0".
    return text == "-0" ? text.substr(1) : text;
}

} // namespace

Decimal::Decimal(std::string_view text)
{
    const std::string_view sign = text.substr(0, text.starts_with('-'));
    const std::string_view number = text.substr(sign.size());
    const std::size_t point = std::min(number.find('.'), number.size());
    const std::string_view whole = number.substr(0, point);
    const std::string_view fraction = number.substr(point); // With its point.

    const bool isNumber = AreDigits(whole) && (fraction.empty() || AreDigits(fraction.substr(1)));
    // The extra one is for the point that the fraction still carries. "12." has failed already, as
    // no digits follow its point.
    if (!isNumber || fraction.size() > MaximumScale + 1 ||
        !FitsIn96Bits(std::string(whole).append(fraction.empty() ? fraction : fraction.substr(1))))
        throw std::invalid_argument("Not a decimal number");

    const std::string_view digits = WithoutLeadingZeros(whole);
    // "-007.50" is stored as "-7.50".
    m_text = std::string(sign).append(digits.empty() ? "0" : digits).append(fraction);
}

bool Decimal::operator==(const Decimal& other) const
{
    return Simplest(m_text) == Simplest(other.m_text);
}

} // namespace Core
