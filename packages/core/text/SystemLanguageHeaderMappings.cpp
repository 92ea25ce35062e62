/*
 * Turns the device's language into a code and into an Accept-Language value. The header is built
 * on the code lookup, so a language without an entry in the table comes out as plain English in
 * both.
 */
#include "packages/core/text/SystemLanguageHeaderMappings.h"

#include <algorithm>
#include <utility>

namespace Core::SystemLanguageHeaderMappings
{

using Engine::SystemLanguage;

namespace
{
// English has no entry, since the lookup falls back to it. Chinese and ChineseSimplified share a
// code. The order of the entries doesn't matter, as each language stands here once.
constexpr std::pair<SystemLanguage, std::string_view> Codes[] = {
    {SystemLanguage::Afrikaans, "af"},
    {SystemLanguage::Arabic, "ar"},
    {SystemLanguage::Basque, "eu"},
    {SystemLanguage::Belarusian, "be"},
    {SystemLanguage::Bulgarian, "bg"},
    {SystemLanguage::Catalan, "ca"},
    {SystemLanguage::Chinese, "zh-CN"},
    {SystemLanguage::Czech, "cs"},
    {SystemLanguage::Danish, "da"},
    {SystemLanguage::Dutch, "nl"},
    {SystemLanguage::Estonian, "et"},
    {SystemLanguage::Faroese, "fo"},
    {SystemLanguage::Finnish, "fi"},
    {SystemLanguage::French, "fr"},
    {SystemLanguage::German, "de"},
    {SystemLanguage::Greek, "el"},
    {SystemLanguage::Hebrew, "he"},
    {SystemLanguage::Hungarian, "hu"},
    {SystemLanguage::Icelandic, "is"},
    {SystemLanguage::Indonesian, "id"},
    {SystemLanguage::Italian, "it"},
    {SystemLanguage::Japanese, "ja"},
    {SystemLanguage::Korean, "ko"},
    {SystemLanguage::Latvian, "lv"},
    {SystemLanguage::Lithuanian, "lt"},
    {SystemLanguage::Norwegian, "no"},
    {SystemLanguage::Polish, "pl"},
    {SystemLanguage::Portuguese, "pt"},
    {SystemLanguage::Romanian, "ro"},
    {SystemLanguage::Russian, "ru"},
    {SystemLanguage::SerboCroatian, "sh"},
    {SystemLanguage::Slovak, "sk"},
    {SystemLanguage::Slovenian, "sl"},
    {SystemLanguage::Spanish, "es"},
    {SystemLanguage::Swedish, "sv"},
    {SystemLanguage::Thai, "th"},
    {SystemLanguage::Turkish, "tr"},
    {SystemLanguage::Ukrainian, "uk"},
    {SystemLanguage::Vietnamese, "vi"},
    {SystemLanguage::ChineseSimplified, "zh-CN"},
    {SystemLanguage::ChineseTraditional, "zh-TW"},
};
} // namespace

// Compares only the first half of each pair. The result views a string literal, so it stays valid
// however long the caller keeps it.
std::string_view GetCodeFromSystemLanguage(SystemLanguage language)
{
    const auto* entry = std::ranges::find(Codes, language, &std::pair<SystemLanguage, std::string_view>::first);
    return entry == std::end(Codes) ? "en" : entry->second;
}

std::string GetHeaderStringFromSystemLanguage(SystemLanguage language)
{
    // A language without a q weighs 1, so German gives "de,en;q=0.7,*;q=0.5": German first, then
    // English, then anything else. English takes the shorter form, which doesn't name it twice.
    const std::string code(GetCodeFromSystemLanguage(language));
    return code == "en" ? "en,*;q=0.5" : code + ",en;q=0.7,*;q=0.5";
}

} // namespace Core::SystemLanguageHeaderMappings
