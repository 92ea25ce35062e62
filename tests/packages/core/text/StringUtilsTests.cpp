/*
 * Checks number formatting, hexadecimal reading, searches by predicate and language headers
 * against fixed expected values.
 */
#include "packages/core/text/StringUtils.h"
#include "packages/core/text/SystemLanguageHeaderMappings.h"

#include <gmock/gmock.h>

using namespace Core;

TEST(StringUtils, SeparatesThousands)
{
    EXPECT_EQ(StringUtils::FormatThousandSeperator(std::int64_t(-1234567)), "-1,234,567");
    EXPECT_EQ(StringUtils::FormatThousandSeperator(std::int64_t(0)), "0");
    // Fractions are rounded: 1234.5 becomes 1,235.
    EXPECT_EQ(StringUtils::FormatThousandSeperator(1234.5F), "1,235");
}

TEST(StringUtils, ReadsHexadecimalPairs)
{
    EXPECT_THAT(StringUtils::HexToByteArray("07fFa0"), testing::ElementsAre(0x07, 0xFF, 0xA0));
    EXPECT_THAT(StringUtils::HexToByteArray(""), testing::IsEmpty());
    // Odd lengths fail, as does a wrong character in either place of a pair. Signs, spaces and
    // "0x" are refused too, though common number parsers accept them.
    for (const char* hex : {"0", "123", "0g", "g0", "-1", " 1", "0x12"})
        EXPECT_THROW(StringUtils::HexToByteArray(hex), std::invalid_argument) << hex;
}

TEST(StringUtils, FindsByPredicateFromEitherSide)
{
    const std::u16string text = u"  ab  ";
    const auto isLetter = [](char16_t c) { return c != u' '; };
    // The letters stand at 2 and 3 of 6 characters. A start at 4 is behind them and 9 is past the
    // end: both give -1.
    EXPECT_EQ(StringUtils::IndexOf(text, 0, isLetter), 2);
    EXPECT_EQ(StringUtils::IndexOf(text, 4, isLetter), -1);
    EXPECT_EQ(StringUtils::IndexOf(text, 9, isLetter), -1);
    // Searches backwards from the given index, so 5 leads to 3. A start of -1 finds nothing.
    EXPECT_EQ(StringUtils::LastIndexOf(text, 5, isLetter), 3);
    EXPECT_EQ(StringUtils::LastIndexOf(text, 1, isLetter), -1);
    EXPECT_EQ(StringUtils::LastIndexOf(text, -1, isLetter), -1);
}

TEST(SystemLanguageHeaderMappings, AsksForTheLanguageAndThenEnglish)
{
    using namespace SystemLanguageHeaderMappings;
    using Engine::SystemLanguage;
    EXPECT_EQ(GetHeaderStringFromSystemLanguage(SystemLanguage::French), "fr,en;q=0.7,*;q=0.5");
    // English is not listed twice, and Hindi is served as English here, just like Unknown.
    for (const SystemLanguage english : {SystemLanguage::English, SystemLanguage::Hindi, SystemLanguage::Unknown})
        EXPECT_EQ(GetHeaderStringFromSystemLanguage(english), "en,*;q=0.5");
    EXPECT_EQ(GetCodeFromSystemLanguage(SystemLanguage::ChineseTraditional), "zh-TW");
}
