#pragma once

#include "engine/objects/Asset.h"
#include "engine/text/EnumNames.h"
#include "engine/text/NumberStyle.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace Localisation
{

struct Culture;

// Which way a text runs.
enum class BidiMode : int
{
    Off, // As it stands, without the rules of other scripts.
    DetectFromText,
    LeftToRight,
    RightToLeft
};
constexpr auto EnumNames(BidiMode)
{
    return Engine::NamesBetween<BidiMode::Off, BidiMode::RightToLeft>();
}

// What a language calls itself, and its words for times and dates. All formats take their values as {0}, {1}, ...
struct LanguageDetails
{
    // "{0} days", from days down to seconds.
    using TimeSpanFormat = std::array<std::string, 4>;

    struct DateTimeFormat
    {
        std::string m_dateFormat; // Day, month, year.
        std::string m_timeFormat; // Hour, minute, and the word for the half of the day.
        bool m_is24Hour = true;
        std::string m_am;
        std::string m_pm;
        bool m_useMonthNames = false; // Otherwise months are numbers.
        // The culture's, unless the language says otherwise.
        std::vector<std::string> m_longMonths;
        std::vector<std::string> m_shortMonths;

        void Visit(Engine::Archive& archive);
    };

    std::string m_key; // "english"
    std::string m_title;
    std::string m_acceptHeader; // For HTTP.
    std::string m_cultureCode;  // "en-US"
    BidiMode m_bidiMode = BidiMode::Off;
    std::string m_timeSpanDelimeter;
    TimeSpanFormat m_timeSpanFormatLong;
    TimeSpanFormat m_timeSpanFormatShort;
    DateTimeFormat m_dateFormat;
    Engine::NumberStyle m_numbers; // Of the culture.

    void Visit(Engine::Archive& archive);

private:
    void TakeFrom(const Culture& culture);
};

// All languages that the game knows of, out of its settings "Languages".
class LanguageTable : public Engine::Asset
{
public:
    std::vector<LanguageDetails> m_languages;

    static const LanguageTable& Current();
    // None for an unknown key.
    const LanguageDetails* Find(std::string_view key) const;

    static void Describe(Engine::TypeBuilder<LanguageTable>& type);
};

} // namespace Localisation
