#pragma once

#include "engine/async/Task.h"
#include "engine/ui/canvas/Canvas.h"
#include "game/interface/EnableInputScope.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/online/OnlineServices.h"
#include "packages/treeflowmanager/window/IWindowTransition.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "packages/ui/text/LocaliseText.h"

#include <deque>

namespace Game
{

// The game's one message box, over everything else. Messages wait for each other:
//
//     GenericMessagePopup::Context question{"settings.return_to_menu_title", "settings.return_to_menu_desc"};
//     question.m_buttons = {{"settings.button_return_to_game", false}, {"settings.button_return_to_menu", true}};
//     if (co_await messages.ShowAsync(std::move(question)))
//         ...
class GenericMessagePopup : public Engine::Component
{
public:
    struct ButtonResult
    {
        bool m_success = false;
        bool m_closePopup = true;
    };
    struct ButtonContext
    {
        std::string m_key;
        bool m_success = false; // The answer when it is pressed.
        int m_type = UI::SuperButtonType::Default;
        std::function<Engine::Task<ButtonResult>()> m_onPressedAsync{}; // Decides in place of the fixed answer.
    };
    // Leads out of the game, and leaves the message as it is.
    struct LinkContext
    {
        std::string m_key;
        std::function<void()> m_open;
    };
    struct InputFieldContext
    {
        std::string m_inputDefaultText{};
        int m_minCharacters = 0; // Without so many, no button can be pressed.
        int m_maxCharacters = 0; // 0 for any number.
        bool m_autoTrim = true;
        std::function<bool(const std::string& text)> m_validation{};
    };
    struct Context
    {
        std::string m_headerKey;
        std::string m_messageKey{};
        std::string m_messageText{}; // As it stands, in place of the key's.
        std::string m_footerText{};  // As it stands.
        std::vector<ButtonContext> m_buttons{};
        std::vector<LinkContext> m_links{}; // Two or none.
        std::optional<InputFieldContext> m_inputField{};
        std::string m_debugMessageText{}; // For reports only.
        bool m_staysOnTop = false;        // In place of whatever is shown, and of all that follows.
        std::string m_headerText{};       // As it stands, in place of the key's.
        std::function<bool()> m_isOver{}; // Then it closes by itself, as with success.
    };

    // Ends with the answer.
    Engine::Task<bool> ShowAsync(Context context);
    // Tells what is wrong with the connection. The answer is whether to try again.
    Engine::Task<bool> ShowConnectionIssue(const ConnectionIssue& issue);
    bool IsShowing() const { return !m_messages.empty(); }
    // The phone's key to go back is a message's "no", or its only button.
    void GoBack();
    // What the player has typed into the message that closed last.
    const std::string& InputText() const { return m_inputText; }

    void OnWake() override;
    void OnUpdate() override;
    void OnDestroy() override { m_inputScope.reset(); }
    static void Describe(Engine::TypeBuilder<GenericMessagePopup>& type);

private:
    struct Message
    {
        Context m_context;
        Engine::Completion<bool> m_answer;
    };

    void ShowFirst();
    void FitCard(const Context& context);
    void TakeInput();
    void ShowLinks(const std::vector<LinkContext>& links);
    void ShowButtons(const std::vector<ButtonContext>& buttons);
    void AddButton();
    Engine::Task<> Press(std::size_t index);
    void Close(const std::shared_ptr<Message>& message, bool success);
    std::string TypedText() const;
    void OnInputValueChanged();

    Engine::Ref<Engine::Canvas> m_canvas;
    Engine::Ref<UI::LocaliseSmartText> m_header;
    Engine::Ref<UI::LocaliseSmartText> m_message;
    Engine::Ref<UI::SmartText> m_footer;
    Engine::Ref<UI::SmartTextInputField> m_inputField;
    Engine::Ref<Engine::RectTransform> m_card;
    Engine::Ref<Engine::GameObject> m_linkContainer;
    std::vector<Engine::Ref<RIROSuperButton>> m_links;
    Engine::Ref<Engine::Transform> m_buttonContainer;
    Engine::Ref<RIROSuperButton> m_buttonTemplate;

    std::deque<std::shared_ptr<Message>> m_messages; // The first one shows.
    std::vector<RIROSuperButton*> m_buttons;
    std::string m_inputText;
    std::optional<EnableInputScope> m_inputScope;
    Flow::WindowTransitions m_enter;
};

} // namespace Game
