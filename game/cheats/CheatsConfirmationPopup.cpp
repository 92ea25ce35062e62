#include "game/cheats/CheatsConfirmationPopup.h"

#include "engine/diagnostics/Console.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<CheatsConfirmationPopup> s_type;

void ShowIf(bool isThere, const Engine::Ref<Engine::Button>& button)
{
    if (button)
        button->GetGameObject().SetActive(isThere);
}

} // namespace

void CheatsConfirmationPopup::Describe(Engine::TypeBuilder<CheatsConfirmationPopup>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CheatsConfirmationPopup::m_text, &CheatsConfirmationPopup::m_cancelButton,
        &CheatsConfirmationPopup::m_submitButton>();
    type.Method<&CheatsConfirmationPopup::OnCancelButtonPressed>("_OnCancelButtonPressed");
    type.Method<&CheatsConfirmationPopup::OnSubmitButtonPressed>("_OnSubmitButtonPressed");
}

void CheatsConfirmationPopup::Show(
    const std::string& message, std::function<void()> submitCallback, std::function<void()> cancelCallback)
{
    Engine::Console::Current().Log("[Cheat]ConfirmationPopup] " + message);
    if (m_text)
        m_text->SetText(message);
    m_onSubmitPressed = std::move(submitCallback);
    m_onCancelPressed = std::move(cancelCallback);
    ShowIf(bool(m_onSubmitPressed), m_submitButton);
    ShowIf(bool(m_onCancelPressed), m_cancelButton);
    GetGameObject().SetActive(true);
}

void CheatsConfirmationPopup::Hide()
{
    GetGameObject().SetActive(false);
}

void CheatsConfirmationPopup::OnCancelButtonPressed()
{
    Hide();
    if (const std::function<void()> callback = m_onCancelPressed) // It may show the popup again.
        callback();
}

void CheatsConfirmationPopup::OnSubmitButtonPressed()
{
    Hide();
    if (const std::function<void()> callback = m_onSubmitPressed)
        callback();
}

} // namespace Game
