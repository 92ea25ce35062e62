#include "game/screens/menu/JoinFriendsPopup.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "engine/text/Trim.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/online/RealtimeManager.h"
#include "game/player/NUFManager.h"
#include "game/start/RIROLinkManager.h"
#include "packages/tutorial/view/TutorialViewController.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<JoinFriendsPopup> s_type;
} // namespace

Engine::Task<> JoinFriendsPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    m_currentRoomText->SetText(UI::SmartTextParser::Escape(CurrentRoom()));
    OnJoinRoomCodeInputTextChanged();
    const auto* wish = context.UserDataOrNull<IContext>();
    Game().m_live.m_analytics.MenuTracking(
        wish && wish->JoinFriendsPopup_Forced(), RIROAnalytics::TrackedMenu::JoinFriendsMenu);
    NUFManager::FriendsModeViewed.Set(true);
    Game().m_tutorial.HideAll();
    SetState(wish ? wish->JoinFriendsPopup_State() : State::Main);
}

std::string JoinFriendsPopup::CurrentRoom() const
{
    return Game().m_realtime.Layer().GetRoom().RoomName();
}

void JoinFriendsPopup::SetState(State state)
{
    m_mainContainer->SetActive(state == State::Main);
    m_sendCodeContainer->SetActive(state == State::SendCode);
    m_joinRoomContainer->SetActive(state == State::JoinRoom);
    if (state != State::JoinRoom)
        return;
    m_joinRoomInputField->Select();
    m_joinRoomInputField->ActivateInputField();
}

void JoinFriendsPopup::OnJoinRoomCodeInputTextChanged()
{
    const std::string& typed = m_joinRoomInputField->GetText();
    m_joinRoomButton->SetInteractable(int(typed.size()) >= Game().m_realtime.RealtimeConfig().m_roomNameMaxCharacters);
    std::string code(Engine::Trim(typed));
    std::ranges::transform(code, code.begin(), [](unsigned char c) { return char(std::toupper(c)); });
    m_joinRoomInputField->SetTextWithoutNotify(code);
}

void JoinFriendsPopup::OnJoinRoomButtonPressed()
{
    Flow()
        .EnterRoom(
            {.m_isPrivateRoom = true,
             .m_privateRoomName = m_joinRoomInputField->GetText(),
             .m_createRoomIfMissing = false},
            ToyRoomController::EntryContext::RoomCode)
        .Forget();
}

void JoinFriendsPopup::OnCreateRoomButtonPressed()
{
    Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget();
}

void JoinFriendsPopup::OnSendLinkButtonPressed()
{
    Game().m_links.ShareGameLink(CurrentRoom());
    if (Engine::Device::Current().m_platform == Engine::Platform::Desktop) // Nothing else shows that it has worked.
        m_sendCodeText->SetKey("friends.copied");
}

void JoinFriendsPopup::Describe(Engine::TypeBuilder<JoinFriendsPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &JoinFriendsPopup::m_currentRoomText, &JoinFriendsPopup::m_sendCodeText,
        &JoinFriendsPopup::m_joinRoomInputField, &JoinFriendsPopup::m_joinRoomButton,
        &JoinFriendsPopup::m_mainContainer, &JoinFriendsPopup::m_sendCodeContainer,
        &JoinFriendsPopup::m_joinRoomContainer>();
    type.Method<&JoinFriendsPopup::ShowJoinRoomUI>("_ShowJoinRoomUI");
    type.Method<&JoinFriendsPopup::OnJoinRoomButtonPressed>("_OnJoinRoomButtonPressed");
    type.Method<&JoinFriendsPopup::OnCreateRoomButtonPressed>("_OnCreateRoomButtonPressed");
    type.Method<&JoinFriendsPopup::OnSendLinkButtonPressed>("_OnSendLinkButtonPressed");
    type.Method<&JoinFriendsPopup::OnJoinRoomCodeInputTextChanged>("_OnJoinRoomCodeInputTextChanged");
}

} // namespace Game
