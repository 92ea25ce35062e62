/*
 * Compares formatted text with expected results, checks that malformed formats throw, and takes
 * text from UTF-16 to UTF-8 and back.
 */
#include "engine/text/Format.h"
#include "engine/text/Utf16.h"
#include "engine/time/DateTime.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Engine;

namespace Fruit
{
enum class Kind
{
    Apple
};
// Found through the enum's namespace, which lets Format write a type it doesn't know.
std::string ToText(Kind)
{
    return "Apple";
}
} // namespace Fruit

TEST(Format, GivesTheKnownResults)
{
    const DateTime moment = DateTime::FromParts({2024, 2, 29, 15, 4, 5, 678});
    // Halves round away from zero on the shortest decimal digits: 2.675F is stored slightly below
    // 2.675 but still gives 2.68. Hex width follows the argument's type, so -1 makes 8 or 16
    // digits, and in D3 the sign doesn't count, so -7 becomes -007. With F2, -0.001 rounds to zero
    // and loses its minus sign.
    const std::pair<std::string, std::string> cases[] = {
        {Format("{0} and {1} and {0}", "a", std::string("b")), "a and b and a"},
        {Format("{{0}} {{{0}}}", 1), "{0} {1}"},
        {Format("[{0,4}|{0,-4}]", 12), "[  12|12  ]"},
        {Format("{0} {1}", true, Fruit::Kind::Apple), "True Apple"},
        {Format("{0:X2}{1:X2}{2:x}", std::uint8_t(7), 255, 0xAB), "07FFab"},
        {Format("{0:X} {1:X}", -1, std::int64_t(-1)), "FFFFFFFF FFFFFFFFFFFFFFFF"},
        {Format("{0:D2} {1:D2} {2:D3}", 5, 123, -7), "05 123 -007"},
        {Format("{0:F4} {1:f2} {2:F1} {3:F0}", 3.14159265, 2.675F, 0.25, 0.5), "3.1416 2.68 0.3 1"},
        {Format("{0:F2} {1:F2}", 9.999, -0.001), "10.00 0.00"},
        {Format("{0:N0} {1:N2} {2:P1}", 1234567, -1234.5, 0.125), "1,234,567 -1,234.50 12.5 %"},
        {Format("{0:#,0} {1:#,0} {2:#,0} {3:#,0}", 0, 999, -1234567, 1234.5), "0 999 -1,234,567 1,235"},
        {Format("{0:0.00} {1:0.##} {2:#.##} {3:000} {4:0.#}%", 1.5, 1.5, 0.25, 7, 99.96), "1.50 1.5 .25 007 100%"},
        {Format("{0} {1} {2} {3}", 0.1F, 0.1, 100.0, 1e15), "0.1 0.1 100 1E+15"},
        {Format("{0} {1}", 1.5e-5, std::numeric_limits<double>::infinity()), "1.5E-05 Infinity"},
        {Format("{0}", std::numeric_limits<std::int64_t>::min()), "-9223372036854775808"},
        {Format("{0:HH:mm:ss.fff}", moment), "15:04:05.678"},
        {Format("{0:ddd d MMM yyyy h:mm tt}", moment), "Thu 29 Feb 2024 3:04 PM"},
        {Format("{0}", moment), "02/29/2024 15:04:05"},
    };
    for (const auto& [actual, expected] : cases)
        EXPECT_EQ(actual, expected);
}

TEST(Format, RefusesWhatDoesNotFit)
{
    // One argument is passed, so index 1 is already out of range.
    for (const char* format : {"{1}", "{", "}", "{0", "{x}", "{0:Q5}", "{}", "{0,}"})
        EXPECT_THROW(Format(format, 1), FormatError) << format;
}

TEST(Utf16, KeepsEveryUnitThroughTheRoundTrip)
{
    // The x keeps the last two surrogate halves apart, so they stay unpaired and have to survive
    // the trip alone.
    const std::u16string text = u"a\u00e9\u20ac\U0001F600" + std::u16string{0xD83D, u'x', 0xDE00};
    const std::string utf8 = ToUtf8(text);
    EXPECT_EQ(ToUtf16(utf8), text);
    EXPECT_EQ(Utf16Length(utf8), text.size());
    // These malformed sequences give one U+FFFD for each byte, so two for the cut-off E2 82.
    EXPECT_EQ(ToUtf16("\xC0\x80|\xE2\x82|\xFF"), u"\uFFFD\uFFFD|\uFFFD\uFFFD|\uFFFD");
}
