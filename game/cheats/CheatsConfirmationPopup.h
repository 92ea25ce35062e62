#pragma once

#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/UIText.h"

#include <functional>

namespace Game
{

// Asks developers before a cheat that can't be undone. Its buttons call the two handlers.
class CheatsConfirmationPopup : public Engine::Component
{
public:
    // A button without a callback isn't there.
    void Show(const std::string& message, std::function<void()> submitCallback, std::function<void()> cancelCallback);
    void Hide();

    void OnCancelButtonPressed();
    void OnSubmitButtonPressed();
    static void Describe(Engine::TypeBuilder<CheatsConfirmationPopup>& type);

private:
    Engine::Ref<Engine::UIText> m_text;
    Engine::Ref<Engine::Button> m_cancelButton;
    Engine::Ref<Engine::Button> m_submitButton;
    std::function<void()> m_onSubmitPressed;
    std::function<void()> m_onCancelPressed;
};

} // namespace Game
