#include "packages/ui/text/LanguageComponents.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

#include <algorithm>

namespace UI
{

using Localisation::BidiMode;
using Localisation::LocalisationManager;

namespace
{
const Engine::RegisteredType<JustifyByLanguageDirection> s_justify;
const Engine::RegisteredType<MirrorForRtl> s_mirror;
const Engine::RegisteredType<ShowForSpecificLanguage> s_show;
const Engine::RegisteredType<LanguageGlobalFontSwitcher> s_fonts;
} // namespace

void ALanguageFollower::OnEnable()
{
    LocalisationManager& texts = *LocalisationManager::Instance();
    m_languageChanged = {texts.OnLanguageChanged(), [this, &texts] { Apply(texts); }};
    Apply(texts);
}

void ShowForSpecificLanguage::OnWake()
{
    LocalisationManager& texts = *LocalisationManager::Instance();
    Listen(texts.OnLanguageChanged(), [this, &texts] { Apply(texts); });
    Apply(texts);
}

void JustifyByLanguageDirection::Describe(Engine::TypeBuilder<JustifyByLanguageDirection>& type)
{
    type.Base<ALanguageFollower>();
    type.Fields<&JustifyByLanguageDirection::m_justifyMode, &JustifyByLanguageDirection::m_text>();
}

void JustifyByLanguageDirection::Apply(const LocalisationManager& texts)
{
    SmartText* text = m_text ? m_text.Get() : GetComponent<SmartText>();
    if (!text)
        return;
    const bool isRtl = texts.GlobalBidiMode() == BidiMode::RightToLeft;
    const bool isLeft = (m_justifyMode == JustifyModes::LeftAlignedInEnglish) != isRtl;
    const int row = int(text->GetFontData().m_alignment) / 3;
    text->SetFontData(&FontData::m_alignment, Engine::TextAnchor(row * 3 + (isLeft ? 0 : 2)));
}

void MirrorForRtl::Apply(const LocalisationManager& texts)
{
    Engine::Vector3 scale = GetTransform().LocalScale();
    scale.x = std::abs(scale.x) * (texts.GlobalBidiMode() == BidiMode::RightToLeft ? -1.0F : 1.0F);
    GetTransform().SetLocalScale(scale);
}

void ShowForSpecificLanguage::Describe(Engine::TypeBuilder<ShowForSpecificLanguage>& type)
{
    type.Base<ALanguageFollower>();
    type.Fields<&ShowForSpecificLanguage::m_whichLanguages>();
}

void ShowForSpecificLanguage::Apply(const LocalisationManager& texts)
{
    GetGameObject().SetActive(std::ranges::find(m_whichLanguages, texts.CurrentLanguage()) != m_whichLanguages.end());
}

void LanguageGlobalFontSwitcher::LanguageFontOverride::Visit(Engine::Archive& archive)
{
    archive.Require("Language", m_language);
    archive.Require("Override", m_override);
}

void LanguageGlobalFontSwitcher::Describe(Engine::TypeBuilder<LanguageGlobalFontSwitcher>& type)
{
    type.Base<ALanguageFollower>();
    type.Fields<&LanguageGlobalFontSwitcher::m_languageFontOverrides>();
}

void LanguageGlobalFontSwitcher::Apply(const LocalisationManager& texts)
{
    GlobalFontList* fonts = GlobalFontList::Instance();
    if (!fonts)
        return;
    const auto found =
        std::ranges::find(m_languageFontOverrides, texts.CurrentLanguage(), &LanguageFontOverride::m_language);
    if (found == m_languageFontOverrides.end())
        fonts->UnsetActiveOverride();
    else
        fonts->SetActiveOverride(found->m_override);
}

} // namespace UI
