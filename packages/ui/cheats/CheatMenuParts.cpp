#include "packages/ui/cheats/CheatMenuParts.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<CheatMenuContext> s_context;
const Engine::RegisteredType<CustomCheatScreen> s_customScreen;
const Engine::RegisteredType<CheatValueInput> s_valueInput;
const Engine::RegisteredType<BreadcrumbButton> s_breadcrumb;
const Engine::RegisteredType<CheatButton> s_cheat;
const Engine::RegisteredType<NavigationButton> s_navigation;
} // namespace

void CheatMenuContext::Describe(Engine::TypeBuilder<CheatMenuContext>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&CheatMenuContext::m_path>();
}

void CustomCheatScreen::Describe(Engine::TypeBuilder<CustomCheatScreen>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CustomCheatScreen::m_label, &CustomCheatScreen::m_path, &CustomCheatScreen::m_priority,
        &CustomCheatScreen::m_tint, &CustomCheatScreen::m_validator>();
}

void CheatValueInput::Describe(Engine::TypeBuilder<CheatValueInput>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&CheatValueInput::m_label, &CheatValueInput::m_input, &CheatValueInput::m_submitButton>();
}

void BreadcrumbButton::Describe(Engine::TypeBuilder<BreadcrumbButton>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&BreadcrumbButton::m_button>();
}

void CheatButton::Describe(Engine::TypeBuilder<CheatButton>& type)
{
    type.Base<ScrollGridObject>();
    type.Fields<&CheatButton::m_button>();
}

// ---- Asking for a value --------------------------------------------------------------------------------------------

void CheatValueInput::OnWake()
{
    m_submitButton->m_onClick.Add([this] { Submit(); });
    m_input->m_onSubmit.Add([this](const std::string&) { Submit(); });
    m_input->m_onValueChanged.Add([this](const std::string& value)
                                  { m_submitButton->SetInteractable(m_check && m_check(value)); });
    Hide();
}

void CheatValueInput::Ask(const std::string& label, Check check, std::function<void(const std::string& value)> onSubmit)
{
    m_check = std::move(check);
    m_onSubmit = std::move(onSubmit);
    m_label->SetText(label);
    m_input->SetTextWithoutNotify("");
    m_submitButton->SetInteractable(m_check(""));
    GetGameObject().SetActive(true);
    m_input->ActivateInputField();
}

void CheatValueInput::Submit()
{
    const std::string value = m_input->GetText();
    if (!m_check(value))
        return;
    Hide();
    m_onSubmit(value);
}

} // namespace UI
