#pragma once

#include "engine/async/Task.h"
#include "engine/ui/canvas/Canvas.h"
#include "game/rooms/RequestResult.h"
#include "packages/ui/button/SuperButton.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

class GenericMessageButton : public Engine::Component
{
public:
    Engine::Ref<UI::SuperButton> m_button;
    Engine::Ref<UI::LocaliseSmartText> m_label;

    static void Describe(Engine::TypeBuilder<GenericMessageButton>& type);
};

// The game's one message box, over everything else. Messages wait for each other.
class GenericMessagePopup : public Engine::Component
{
public:
    struct ButtonContext
    {
        std::string m_key;
        bool m_success = false; // The answer when it is pressed.
        int m_type = UI::SuperButtonType::Default;
    };
    struct Context
    {
        std::string m_headerKey;
        std::string m_messageKey;
        std::string m_footerText{}; // As it stands.
        std::vector<ButtonContext> m_buttons;
    };

    // Ends with the answer.
    Engine::Task<bool> ShowAsync(Context context);
    // Tells what is wrong with the connection. The answer is whether to try again.
    Engine::Task<bool> ShowConnectionIssue(Realtime::ErrorCode error, bool canRetry);
    bool IsShowing() const { return m_isShowing; }

    static void Describe(Engine::TypeBuilder<GenericMessagePopup>& type);

private:
    void Show(const Context& context);
    void AddButton();
    void Press(std::size_t index);

    Engine::Ref<Engine::Canvas> m_canvas;
    Engine::Ref<UI::LocaliseSmartText> m_header;
    Engine::Ref<UI::LocaliseSmartText> m_message;
    Engine::Ref<UI::SmartText> m_footer;
    Engine::Ref<Engine::Transform> m_buttonContainer;
    Engine::Ref<GenericMessageButton> m_buttonTemplate;

    std::vector<GenericMessageButton*> m_buttons;
    std::vector<bool> m_answers; // By button.
    bool m_isShowing = false;
    bool m_isDone = false;
    bool m_successful = false;
};

} // namespace Game
