#include "game/screens/boot/Boot.h"

#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/Console.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/objects/Values.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/RIROFlowManager.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RiroCloudSaveManager.h"
#include "game/liveservices/SocialAuthenticator.h"
#include "game/player/NUFManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using Engine::Task;
using EntryContext = ToyRoomController::EntryContext;
using JoinRoomContext = ToyRoomController::JoinRoomContext;

namespace
{

const Engine::RegisteredType<Boot> s_boot;

constexpr double PatienceWithPhone = 5; // Seconds. Its games service may never answer.

struct BootState
{
    bool m_hasInitialized = false;
    std::vector<std::string> m_initialisers;
    Engine::Event<> m_onTextChanged;
};
const Engine::ApplicationState<BootState> s_state;

} // namespace

bool Boot::HasInitialized()
{
    return s_state->m_hasInitialized;
}

std::span<const std::string> Boot::LoadingText()
{
    return s_state->m_initialisers;
}

Engine::Event<>& Boot::OnBootTextChanged()
{
    return s_state->m_onTextChanged;
}

Task<> Boot::OnPush(Flow::FlowContext& context)
{
    auto& flow = dynamic_cast<RIROFlowManager&>(context.Manager());
    const ScreenServices& game = flow.Game();
    co_await BootFlow(flow);
    s_state->m_hasInitialized = true;
    flow.m_hasStarted = true;

    if (flow.m_firstRoom)
    {
        game.m_room.m_entry = flow.m_firstRoom->m_isPrivateRoom ? EntryContext::Host : EntryContext::PublicRoom;
        throw Flow::InterruptFlowException("LobbyUI", *std::exchange(flow.m_firstRoom, std::nullopt));
    }
    NUFManager::CountGamePlayed(); // The game may have ended at its results.
    if (NUFManager::GetCurrentPart() == NUFManager::FIRST_GAME)
    {
        game.m_newUsers.SetNUFCourseOverrides();
        co_await game.m_loadingScreen.ShowAsync();
        game.m_room.m_entry = EntryContext::Host;
        throw Flow::InterruptFlowException(
            "LobbyUI", JoinRoomContext{.m_isPrivateRoom = true, .m_gameMode = GameMode::NUF});
    }
    if (std::optional<Flow::TriggerCommand> link = flow.TakeDeepLink())
    {
        if (link->m_context) // Into a room.
            throw Flow::InterruptFlowException(link->m_trigger, link->m_context);
        flow.ReliableTrigger(*std::move(link)); // From the menu: it has more ways, and popups need it below them.
        co_return;
    }
    if (const std::optional<JoinRoomContext> room = ToyRoomController::TakeInterruptedRoom())
    {
        co_await game.m_loadingScreen.ShowAsync();
        game.m_room.m_entry = EntryContext::RoomCode;
        throw Flow::InterruptFlowException("LobbyUI", *room);
    }
}

Task<> Boot::BootFlow(RIROFlowManager& flow)
{
    m_loadingProgress = 0;
    const Task<bool> phoneAccount = flow.Game().m_live.m_phoneAccount.Authenticate();
    co_await Engine::Until([&phoneAccount] { return phoneAccount.IsComplete(); }, PatienceWithPhone);
    if (!HasInitialized())
        co_await flow.Game().m_live.m_cloudSave.FetchProfile();

    Log::Info(LogID::CORE, "Boot Flow Start.");
    std::string problem;
    try
    {
        if (co_await flow.m_startManagers([this](float progress, std::span<const std::string> active)
                                          { ProgressChanged(progress, active); }))
        {
            flow.Game().m_live.m_analytics.FunnelNufEvent(FunnelStep::PartABegins);
            co_return;
        }
    }
    catch (const std::exception& error)
    {
        problem = error.what();
        Log::Exception(LogID::CORE, Engine::Describe(std::current_exception()));
        Engine::CrashReporter::Current().Log(problem);
    }
    co_await Fail(flow, std::move(problem));
}

// There is no way on from here.
Task<> Boot::Fail(RIROFlowManager& flow, std::string reason)
{
    GenericMessagePopup::Context message{"errors.connection_issue_title", "errors.connect_error_1_text"};
    message.m_debugMessageText = std::move(reason);
    message.m_buttons = {{"BUTTON_QUIT"}};
    co_await flow.Game().m_messages.ShowAsync(std::move(message));
    Engine::Application::RequestQuit();
    co_await Engine::Until([] { return false; });
}

void Boot::ProgressChanged(float progress, std::span<const std::string> activeInitialisers)
{
    Log::Info(LogID::CORE, "ProgressChanged {0}", progress);
    m_loadingProgress = progress;
    s_state->m_initialisers.assign(activeInitialisers.begin(), activeInitialisers.end());
    s_state->m_onTextChanged.Raise();
}

void Boot::Describe(Engine::TypeBuilder<Boot>& type)
{
    type.Base<Flow::FlowStateBehaviour>();
}

} // namespace Game
