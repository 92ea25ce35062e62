#include "packages/localisation/LanguageDetails.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "packages/localisation/Culture.h"

#include <algorithm>

namespace Localisation
{

namespace
{

const Engine::RegisteredType<LanguageTable> s_table;
const Engine::ApplicationState<Engine::Ref<LanguageTable>> s_none;

} // namespace

const LanguageTable& LanguageTable::Current()
{
    if (const auto* table = Engine::LoadResource<LanguageTable>("Languages"))
        return *table;
    if (!*s_none)
        *s_none = &Create<LanguageTable>();
    return **s_none;
}

const LanguageDetails* LanguageTable::Find(std::string_view key) const
{
    const auto found = std::ranges::find(m_languages, key, &LanguageDetails::m_key);
    return found != m_languages.end() ? &*found : nullptr;
}

void LanguageTable::Describe(Engine::TypeBuilder<LanguageTable>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&LanguageTable::m_languages>();
}

void LanguageDetails::DateTimeFormat::Visit(Engine::Archive& archive)
{
    archive.Require("m_dateFormat", m_dateFormat);
    archive.Require("m_timeFormat", m_timeFormat);
    archive.Require("m_is24Hour", m_is24Hour);
    archive.Field("m_am", m_am);
    archive.Field("m_pm", m_pm);
    archive.Require("m_useMonthNames", m_useMonthNames);
    archive.Field("m_longMonths", m_longMonths);
    archive.Field("m_shortMonths", m_shortMonths);
}

void LanguageDetails::TakeFrom(const Culture& culture)
{
    if (m_dateFormat.m_longMonths.empty())
        m_dateFormat.m_longMonths.assign(culture.m_longMonths.begin(), culture.m_longMonths.end());
    if (m_dateFormat.m_shortMonths.empty())
        m_dateFormat.m_shortMonths.assign(culture.m_shortMonths.begin(), culture.m_shortMonths.end());
    m_numbers = {
        std::string(culture.m_decimalSeparator), std::string(culture.m_groupSeparator), culture.m_higherGroupSize};
}

void LanguageDetails::Visit(Engine::Archive& archive)
{
    archive.Require("m_key", m_key);
    archive.Require("m_title", m_title);
    archive.Require("m_acceptHeader", m_acceptHeader);
    archive.Require("m_cultureCode", m_cultureCode);
    archive.Require("m_bidiMode", m_bidiMode);
    archive.Require("m_timeSpanDelimeter", m_timeSpanDelimeter);
    archive.Require("m_timeSpanFormatLong", m_timeSpanFormatLong);
    archive.Require("m_timeSpanFormatShort", m_timeSpanFormatShort);
    archive.Require("m_dateFormat", m_dateFormat);

    const auto culture = std::ranges::find(Cultures, m_cultureCode, &Culture::m_code);
    if (culture == Cultures.end())
        archive.Fail("nothing is known of the culture " + m_cultureCode);
    TakeFrom(*culture);
    if (m_dateFormat.m_longMonths.size() != 12 || m_dateFormat.m_shortMonths.size() != 12)
        archive.Fail("a year has twelve months");
}

} // namespace Localisation
