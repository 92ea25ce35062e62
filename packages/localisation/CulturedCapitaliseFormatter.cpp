/*
 * Puts UTF-8 text in capitals one code point at a time, by the rules of the language's culture
 * code. Turkish gets its own mapping for i; Greek loses its accents except on a word's first
 * letter; the rest follows the general Unicode mapping.
 */
#include "packages/localisation/CulturedCapitaliseFormatter.h"

#include "engine/text/Utf16.h"
#include "engine/unicode/UnicodeData.h"

namespace Localisation
{

namespace
{

using ToUpperCase = char32_t (*)(char32_t);

// Languages of which each i keeps or lacks its dot.
char32_t ToTurkishUpper(char32_t character)
{
    return character == U'i' ? U'\u0130' : Engine::UnicodeData::ToUpper(character);
}

// The signs in this block, such as the Greek question mark, count as outside a word, so the letter
// after one starts a new word.
bool IsGreek(char32_t character)
{
    constexpr std::u32string_view Signs = U"\u0374\u0375\u037A\u037E\u0384\u0385\u0387";
    return character >= 0x0370 && character <= 0x03FF && Signs.find(character) == std::u32string_view::npos;
}

// The two tables match by place: U+03AC is at 1 in Accented and becomes Plain[1], U+0391. Accented
// capitals are listed too, so text that is already in capitals loses its accents as well.
char32_t ToGreekUpper(char32_t character)
{
    constexpr std::u32string_view Accented =
        U"\u0386\u03AC\u0388\u03AD\u0389\u03AE\u038A\u03AF\u03AA\u03CA\u0390\u038C\u03CC\u038E\u03CD\u03AB\u03CB\u03B0"
        U"\u038F\u03CE";
    constexpr std::u32string_view Plain =
        U"\u0391\u0391\u0395\u0395\u0397\u0397\u0399\u0399\u0399\u0399\u0399\u039F\u039F\u03A5\u03A5\u03A5\u03A5\u03A5"
        U"\u03A9\u03A9";
    static_assert(Accented.size() == Plain.size());
    const std::size_t place = Accented.find(character);
    return place != std::u32string_view::npos ? Plain[place] : Engine::UnicodeData::ToUpper(character);
}

} // namespace

std::string CulturedCapitaliseFormatter::ToUpper(std::string_view text, const LanguageDetails& languageDetails)
{
    const bool isGreek = languageDetails.m_cultureCode == "el-GR";
    const ToUpperCase toUpper =
        languageDetails.m_cultureCode.starts_with("tr") ? ToTurkishUpper : Engine::UnicodeData::ToUpper;
    std::string upper;
    upper.reserve(text.size());
    bool isInGreekWord = false;
    while (!text.empty())
    {
        const char32_t character = Engine::TakeCodePoint(text);
        Engine::AppendUtf8(upper, isGreek && isInGreekWord ? ToGreekUpper(character) : toUpper(character));
        // Set after the character is written, so that it tells the next one whether a Greek letter
        // came before it.
        isInGreekWord = IsGreek(character);
    }
    return upper;
}

} // namespace Localisation
