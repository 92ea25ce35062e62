#include "engine/text/Utf16.h"
#include "packages/localisation/CulturedCapitaliseFormatter.h"

#include <gtest/gtest.h>
#include <unicode/locid.h>
#include <unicode/unistr.h>

namespace Localisation
{

namespace
{

std::string ToUpper(std::string_view text, const char* culture)
{
    LanguageDetails language;
    language.m_cultureCode = culture;
    return CulturedCapitaliseFormatter::ToUpper(text, language);
}

} // namespace

TEST(CapitaliseTests, LettersBecomeCapitalsAsIcuHasThem)
{
    for (const char* culture : {"en-US", "tr-TR", "ru-RU"})
        for (char16_t letter = u'a'; letter < 0x0590; ++letter)
        {
            const bool isGreek = letter >= 0x0370 && letter < 0x0400;
            const icu::UnicodeString upper = icu::UnicodeString(letter).toUpper(icu::Locale(culture));
            if (isGreek || upper.length() != 1) // Some become two letters there: ß.
                continue;
            EXPECT_EQ(ToUpper(Engine::ToUtf8({&letter, 1}), culture), Engine::ToUtf8({upper.getBuffer(), 1}));
        }
}

TEST(CapitaliseTests, GreekKeepsAccentsOnlyWhereAWordBegins)
{
    for (const auto& [text, upper] : std::initializer_list<std::pair<const char*, const char*>>{
             {"ώρα", "ΏΡΑ"}, {"ρόδα", "ΡΟΔΑ"}, {"καλά, άλλα <b>", "ΚΑΛΑ, ΆΛΛΑ <B>"}, {"ΐϊ", "ΐΙ"}})
        EXPECT_EQ(ToUpper(text, "el-GR"), upper);
    EXPECT_EQ(ToUpper("ρόδα", "en-US"), "ΡΌΔΑ");
}

} // namespace Localisation
