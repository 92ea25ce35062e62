#pragma once

#include "engine/text/EnumNames.h"
#include "game/screens/flow/RIROPopup.h"
#include "packages/ui/button/SuperButton.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The way into matches with friends: a room of one's own, its code to send around, and a friend's code to come in by.
class JoinFriendsPopup : public RIROPopup
{
public:
    enum class State : int
    {
        Main = 0,
        SendCode = 1,
        JoinRoom = 2
    };
    friend constexpr auto EnumNames(State) { return Engine::NamesBetween<State::Main, State::JoinRoom>(); }

    // What its trigger may bring. Without it the popup opens on its main panel.
    class IContext
    {
    public:
        virtual ~IContext() = default;
        virtual bool JoinFriendsPopup_Forced() const = 0; // A guide has led the player here.
        virtual State JoinFriendsPopup_State() const = 0;
    };

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void SetState(State state);

    // For buttons, and the field of the code.
    void ShowJoinRoomUI() { SetState(State::JoinRoom); }
    void OnJoinRoomButtonPressed();
    void OnCreateRoomButtonPressed();
    void OnSendLinkButtonPressed();
    void OnJoinRoomCodeInputTextChanged();

    static void Describe(Engine::TypeBuilder<JoinFriendsPopup>& type);

private:
    std::string CurrentRoom() const;

    Engine::Ref<UI::SmartText> m_currentRoomText;
    Engine::Ref<UI::LocaliseSmartText> m_sendCodeText; // Tells what to do with it.
    Engine::Ref<UI::SmartTextInputField> m_joinRoomInputField;
    Engine::Ref<UI::SuperButton> m_joinRoomButton;
    Engine::Ref<Engine::GameObject> m_mainContainer;
    Engine::Ref<Engine::GameObject> m_sendCodeContainer;
    Engine::Ref<Engine::GameObject> m_joinRoomContainer;
};

} // namespace Game
