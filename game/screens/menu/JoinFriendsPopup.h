#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/menu/JoinFriendsContext.h"
#include "packages/ui/button/SuperButton.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The way into matches with friends: a room of one's own, its code to send around, and a friend's code to come in by.
class JoinFriendsPopup : public RIROPopup
{
public:
    using State = JoinFriendsState;
    using IContext = IJoinFriendsContext;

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
