#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/settings/EnterNameContext.h"
#include "packages/ui/button/SuperButton.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Asks for the name that others see. It may have letters and digits of any script, a few marks, and single blanks.
class EnterNamePopup : public RIROPopup
{
public:
    using IContext = IEnterNameContext;
    static constexpr std::size_t MinCharacters = 3; // Without the blanks around them.

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;

    // For the field and the button.
    void OnInputValueChanged();
    void OnOkayButtonPressed();

    static void Describe(Engine::TypeBuilder<EnterNamePopup>& type);

private:
    static char16_t ValidateInput(std::u16string_view text, std::size_t position, char16_t added);
    Engine::Task<> ChangeNameAsync();

    Engine::Ref<UI::SmartTextInputField> m_inputField;
    Engine::Ref<UI::SuperButton> m_button;
    Engine::Ref<UI::LocaliseSmartText> m_explanation; // Also of what went wrong.
    bool m_continueToGame = false;
};

} // namespace Game
