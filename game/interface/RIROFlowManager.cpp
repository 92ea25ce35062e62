#include "game/interface/RIROFlowManager.h"

#include "engine/device/Input.h"
#include "engine/ui/events/EventSystem.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/online/RealtimeManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/start/RIROLinkManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using JoinRoomContext = ToyRoomController::JoinRoomContext;
using EntryContext = ToyRoomController::EntryContext;

// ---- Into a match and out of it ------------------------------------------------------------------------------------

Engine::Task<> RIROFlowManager::CreatePublicRoom(GameMode mode)
{
    SetCourse(mode);
    return EnterRoom({.m_gameMode = mode}, EntryContext::PublicRoom);
}

Engine::Task<> RIROFlowManager::CreatePrivateRoom(GameMode mode)
{
    SetCourse(mode);
    return EnterRoom({.m_isPrivateRoom = true, .m_gameMode = mode}, EntryContext::Host);
}

Engine::Task<> RIROFlowManager::CreateGuidedMatch()
{
    const bool isFirst = NUFManager::GetCurrentPart() == NUFManager::FIRST_GAME;
    m_services->m_live.m_analytics.FunnelNufEvent(isFirst ? FunnelStep::PartABegins : FunnelStep::PartBBegins);
    return CreatePrivateRoom(GameMode::NUF);
}

void RIROFlowManager::SetCourse(GameMode mode) const
{
    if (mode == GameMode::NUF)
        m_services->m_newUsers.SetNUFCourseOverrides();
    else
        m_services->m_course.m_localCourseOverrides.clear();
}

Engine::Task<> RIROFlowManager::EnterRoom(JoinRoomContext room, EntryContext entry)
{
    co_await m_services->m_loadingScreen.ShowAsync();
    if (!m_hasStarted) // Another player has taken over meanwhile.
        co_return;
    m_services->m_room.m_entry = entry;
    ReliableTriggerWithContext("LobbyUI", room);
}

Engine::Task<> RIROFlowManager::LeaveGameAndGoToMainMenu()
{
    GenericMessagePopup::Context question{"settings.return_to_menu_title"};
    if (m_services->m_realtime.Layer().GetRoom().PlayerCount() > 1) // Bots end with the match.
        question.m_messageKey = "settings.return_to_menu_desc";
    question.m_buttons = {
        {"settings.button_return_to_game", false, UI::SuperButtonType::CTA}, {"settings.button_return_to_menu", true}};
    if (co_await m_services->m_messages.ShowAsync(std::move(question)) &&
        m_services->m_realtime.Layer().IsConnected()) // The match may have ended meanwhile.
        QuitToMainMenu();
}

void RIROFlowManager::QuitToMainMenu()
{
    m_onToyLeft.Raise();
    m_services->m_realtime.Disconnect(Realtime::ErrorCode::ManualDisconnection);
}

// Whoever opened the screen may have covered the way there.
void RIROFlowManager::OnLedBack()
{
    m_services->m_loadingScreen.HideAsync().Forget();
}

// ---- Links ---------------------------------------------------------------------------------------------------------

std::optional<Flow::TriggerCommand> RIROFlowManager::TakeDeepLink()
{
    RIROLinkManager& links = m_services->m_links;
    if (!links.CheckForDeepLink(ActiveState() ? ActiveState()->Name() : ""))
        return std::nullopt;
    Flow::TriggerCommand command{links.DeepLinkTrigger(), links.GetDeepLinkContext()};
    if (command.m_context) // It leads into a room.
        m_services->m_room.m_entry = EntryContext::DeepLink;
    return command;
}

bool RIROFlowManager::IsInRoom() const
{
    const Flow::FlowState* state = ActiveState();
    while (state && state->Name() != "ToyRoom")
        state = state->Parent();
    return state;
}

// One that was pressed during a match leads on when that is over.
void RIROFlowManager::FollowDeepLink()
{
    if (IsInRoom())
        return m_services->m_links.ForgetInvitation(m_services->m_realtime.Layer().GetRoom().RoomName());
    if (IsTransitioning() || m_services->m_loadingScreen.ShowingLoadingScreen())
        return;
    const std::optional<Flow::TriggerCommand> command = TakeDeepLink();
    if (!command)
        return;
    if (command->m_context)
        m_services->m_loadingScreen.ShowAsync().Forget();
    Core::Log::Info(LogID::DEEPLINK, "Deeplinking while game open. Trigger: {0}", command->m_trigger);
    ReliableTrigger(*command);
}

void RIROFlowManager::OnUpdate()
{
    if (!m_hasStarted)
        return;
    FollowDeepLink();
    m_popups.Update();
    HandleBackKey();
}

// ---- The back key --------------------------------------------------------------------------------------------------

// Before the interface's event system, which takes the keys. Behind the loading screen there is nothing to go back from
// but the wait for a match, which may never come.
void RIROFlowManager::HandleBackKey()
{
    if (std::ranges::count(Engine::Input::Current().m_keys, Engine::Key::Escape, &Engine::KeyEvent::m_key) == 0)
        return;
    if (m_services->m_messages.IsShowing())
        m_services->m_messages.GoBack();
    else if (m_services->m_loadingScreen.ShowingLoadingScreen())
    {
        if (m_services->m_room.IsWaitingForMatch())
            m_services->m_room.StopWaiting();
    }
    else if (!IsTransitioning() && ActiveState() && Engine::EventSystem::Current())
        OnBackButtonPressed();
}

void RIROFlowManager::OnBackButtonPressed()
{
    if (ActiveState()->GetTrigger("Back"))
        Trigger("Back");
    else
        m_onBackKey.Raise();
}

} // namespace Game
