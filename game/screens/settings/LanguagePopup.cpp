#include "game/screens/settings/LanguagePopup.h"

#include "engine/objects/Values.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/interface/widgets/ButtonContents.h"
#include "game/interface/widgets/RIROSuperButton.h"

namespace Game
{

using Localisation::LocalisationManager;

namespace
{
const Engine::RegisteredType<LanguagePopup> s_type;
} // namespace

void LanguagePopup::SupportedLanguage::Visit(Engine::Archive& archive)
{
    archive.Require("index", m_index);
    archive.Require("name", m_name);
}

std::string LanguagePopup::SupportedLanguage::NameKey() const
{
    return Engine::Format("settings.language_name_{0:00}", m_index);
}

Engine::Task<> LanguagePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    m_grid->SetProvider(this);
    ShowCurrentLanguage();
    const auto current = FindCurrentLanguage();
    if (current != m_supportedLanguages.end())
        m_grid->MoveToIndex(int(current - m_supportedLanguages.begin()), 0.5F);
}

std::vector<LanguagePopup::SupportedLanguage>::const_iterator LanguagePopup::FindCurrentLanguage() const
{
    return std::ranges::find(
        m_supportedLanguages, LocalisationManager::Instance()->CurrentLanguage(), &SupportedLanguage::m_name);
}

void LanguagePopup::UpdateScrollGridObject(UI::ScrollGridObject& object, int itemIndex)
{
    const SupportedLanguage& language = m_supportedLanguages[std::size_t(itemIndex)];
    const bool isCurrent = language.m_name == LocalisationManager::Instance()->CurrentLanguage();
    auto& button = *object.GetComponent<RIROSuperButton>();
    button.SetName(language.m_name);
    button.SetButtonType(isCurrent ? UI::SuperButtonType::CTA : UI::SuperButtonType::Default);
    button.SetContent(SuperButtonLocalisedTextContent(language.NameKey()));
    button.m_onClick.Clear();
    button.m_onClick.Add([this, name = language.m_name] { AsyncSelectLanguage(name).Forget(); });
}

Engine::Task<> LanguagePopup::AsyncSelectLanguage(std::string language)
{
    const Engine::Ref<LanguagePopup> self = this;
    RIROInboxManager* inbox = Game().m_inbox;
    LocalisationManager& texts = *LocalisationManager::Instance();
    co_await texts.ChangeLanguage(std::move(language));
    texts.SaveLanguageSetting();
    if (inbox)
        inbox->RefreshMessages(true); // The back-end sends them in the player's language.
    if (self)
        ShowCurrentLanguage();
}

void LanguagePopup::ShowCurrentLanguage()
{
    const auto current = FindCurrentLanguage();
    m_currentLanguageText->SetKey(
        current != m_supportedLanguages.end() ? current->NameKey() : SupportedLanguage().NameKey());
    m_grid->RefreshVisibleObjects();
}

void LanguagePopup::Describe(Engine::TypeBuilder<LanguagePopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &LanguagePopup::m_supportedLanguages, &LanguagePopup::m_currentLanguageText, &LanguagePopup::m_grid,
        &LanguagePopup::m_buttonTemplate>();
}

} // namespace Game
