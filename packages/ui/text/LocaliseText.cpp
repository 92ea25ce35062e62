#include "packages/ui/text/LocaliseText.h"

#include "engine/objects/Values.h"
#include "engine/text/Utf16.h"
#include "packages/localisation/CulturedCapitaliseFormatter.h"

#include <ranges>

namespace UI
{

using Localisation::CulturedCapitaliseFormatter;
using Localisation::LocalisationManager;

namespace
{

const Engine::RegisteredType<LocaliseText> s_text;
const Engine::RegisteredType<LocaliseSmartText> s_smartText;

void ReplaceAll(std::string& text, std::string_view from, std::string_view to)
{
    for (std::size_t place = 0; (place = text.find(from, place)) != std::string::npos; place += to.size())
        text.replace(place, from.size(), to);
}

} // namespace

void LocaliseTextBase::Describe(Engine::TypeBuilder<LocaliseTextBase>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LocaliseTextBase::m_key, &LocaliseTextBase::m_capitalise>();
    type.Method<&LocaliseTextBase::SetKey>("SetKey");
}

void LocaliseTextBase::OnStart()
{
    m_started = true;
    Localise();
}

void LocaliseTextBase::OnEnable()
{
    LocalisationManager& texts = *LocalisationManager::Instance();
    m_languageChanged = {texts.OnLanguageChanged(), [this] { Localise(); }};
    if (m_started)
        Localise();
}

void LocaliseTextBase::SetKey(std::string key)
{
    m_key = std::move(key);
    Localise();
}

void LocaliseTextBase::SetText(std::string key, Parameters parameters)
{
    m_key = std::move(key);
    UpdateParameters(std::move(parameters));
}

void LocaliseTextBase::UpdateParameters(Parameters parameters)
{
    m_parameters = std::move(parameters);
    Localise();
}

void LocaliseTextBase::AddReplacement(std::string tag, std::string value, bool localiseValue)
{
    if (tag.empty())
        throw std::invalid_argument("A replacement needs a tag.");
    m_replacements.push_back({std::move(tag), std::move(value), localiseValue});
}

void LocaliseTextBase::RemoveReplacement(std::string_view tag)
{
    std::erase_if(m_replacements, [tag](const Replacement& replacement) { return replacement.m_tag == tag; });
}

void LocaliseTextBase::Localise()
{
    SetValue(m_key.empty() ? "" : Translate());
    m_onLocalisationCompleted.Raise();
}

std::string LocaliseTextBase::Translate() const
{
    const LocalisationManager& texts = *LocalisationManager::Instance();
    std::string text = texts.Translate(m_key, m_parameters);
    for (const Replacement& replacement : std::views::reverse(m_replacements))
        ReplaceAll(
            text, replacement.m_tag,
            replacement.m_localiseValue ? texts.Translate(replacement.m_value) : replacement.m_value);
    return m_capitalise ? CapitaliseText(text) : text;
}

std::string LocaliseTextBase::CapitaliseText(const std::string& text) const
{
    return CulturedCapitaliseFormatter::ToUpper(text, LocalisationManager::Instance()->CurrentLanguageDetails());
}

// ---- For each kind of text -----------------------------------------------------------------------------------------

void LocaliseText::Describe(Engine::TypeBuilder<LocaliseText>& type)
{
    type.Base<LocaliseTextBase>();
    type.Fields<&LocaliseText::m_text>();
}

void LocaliseText::SetValue(std::string text)
{
    if (Engine::UIText* target = m_text ? m_text.Get() : GetComponent<Engine::UIText>())
        target->SetText(std::move(text));
}

void LocaliseSmartText::Describe(Engine::TypeBuilder<LocaliseSmartText>& type)
{
    type.Base<LocaliseTextBase>();
    type.Fields<&LocaliseSmartText::m_text>();
}

void LocaliseSmartText::SetValue(std::string text)
{
    if (SmartText* target = TextComponent())
        target->SetText(std::move(text));
}

std::string LocaliseSmartText::CapitaliseText(const std::string& text) const
{
    const SmartText* target = TextComponent();
    if (!target || !target->GetFontData().m_richText)
        return LocaliseTextBase::CapitaliseText(text);
    return RichTextCapitalise::ToUpperRichText(text, LocalisationManager::Instance()->CurrentLanguageDetails());
}

std::string RichTextCapitalise::ToUpperRichText(std::string_view text, const Localisation::LanguageDetails& language)
{
    const std::u16string units = Engine::ToUtf16(text);
    std::vector<SmartTextParser::Tag> tags;
    SmartTextParser::Parse(units, tags);

    std::string upper;
    std::size_t position = 0;
    const auto take = [&](std::size_t end)
    {
        const std::size_t start = std::exchange(position, end);
        return Engine::ToUtf8(std::u16string_view(units).substr(start, end - start));
    };
    for (const SmartTextParser::Tag& tag : tags)
    {
        upper += CulturedCapitaliseFormatter::ToUpper(take(tag.m_tagStart), language);
        upper += take(tag.m_contentStart);
    }
    return upper + CulturedCapitaliseFormatter::ToUpper(take(units.size()), language);
}

} // namespace UI
