#include "game/online/ToyRoomController.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/CrashReporter.h"
#include "game/match/RIROSimulation.h"
#include "game/online/OnlineServices.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using Realtime::ErrorCode;

namespace
{

// The player, or the game itself, wants out.
bool IsFinal(ErrorCode error)
{
    switch (error)
    {
    case ErrorCode::ManualDisconnection:
    case ErrorCode::ClientVersionOutdated:
    case ErrorCode::RoomVersionOutdated:
    case ErrorCode::CloudReset:
        return true;
    default:
        return false;
    }
}

Engine::Task<bool> TellPlayer(ErrorCode error, std::string debugMessage)
{
    return OnlineServices::Current().m_showConnectionIssue({error, false, std::move(debugMessage)});
}

} // namespace

void ToyRoomController::OnPush()
{
    RIROPlayerManager::Instance()->ClearPlayers();
    m_ignoreDisconnection = false;
}

void ToyRoomController::OnPop()
{
    if (!RealtimeManager::Exists())
        return;
    RIROSimulation& simulation = RealtimeManager::Instance()->Simulation();
    for (Ball& ball : simulation.GetMatch().Balls())
        ball.Hide();
    simulation.OnExitGame();
}

Engine::Task<bool> ToyRoomController::JoinRoom(JoinRoomContext context)
{
    RealtimeManager& realtime = *RealtimeManager::Instance();
    const OnlineServices::InputBlock block = OnlineServices::Current().m_blockInput("Joining room", false);
    const Engine::Task<bool> join =
        context.m_isPrivateRoom
            ? realtime.JoinPrivateRoom(context.m_privateRoomName, context.m_createRoomIfMissing, context.m_gameMode)
            : realtime.JoinPublicRoom(context.m_gameMode);
    if (!co_await join)
        co_return false;
    WatchDisconnections(true);
    co_return true;
}

Engine::Task<bool> ToyRoomController::LeaveAndJoinRandomPublicRoom(GameMode mode)
{
    RealtimeManager& realtime = *RealtimeManager::Instance();
    m_ignoreDisconnection = true;
    const std::string oldRoom = realtime.RoomInfo().RoomName();
    co_await realtime.LeaveRoom();
    OnPop();

    std::string_view outcome = "Switched to a random public room!";
    bool joined = co_await realtime.JoinPublicRoom(mode);
    if (!joined)
    {
        Log::Info(LogID::REALTIME, "Failed to switch to a random public room");
        joined = co_await realtime.JoinPrivateRoom(oldRoom, false, mode);
        outcome = joined ? "Rejoined the same room!" : "Failed to switch to a random room or rejoin the old room!";
    }
    Engine::CrashReporter::Current().Log(outcome);
    m_ignoreDisconnection = false;
    co_return joined;
}

void ToyRoomController::SilentDisconnect()
{
    WatchDisconnections(false);
    RealtimeManager::Instance()->Disconnect(ErrorCode::ManualDisconnection);
}

Engine::Task<> ToyRoomController::DisconnectWithErrorCode(ErrorCode error, std::string debugMessage)
{
    SilentDisconnect();
    co_await TellPlayer(error, std::move(debugMessage));
    m_onLoadMenu.Raise(error == ErrorCode::ManualDisconnection);
}

void ToyRoomController::WatchDisconnections(bool watch)
{
    Engine::Event<ErrorCode>& disconnected = RealtimeManager::Instance()->OnPostDisconnected();
    disconnected.Remove(m_disconnections);
    m_disconnections = {};
    if (watch)
        m_disconnections = disconnected.Add([this](ErrorCode error) { OnPostDisconnected(error); });
}

void ToyRoomController::OnPostDisconnected(ErrorCode error)
{
    const RealtimeManager& realtime = *RealtimeManager::Instance();
    Log::Info(
        LogID::GAME, "[OnPostDisconnected({0})] {1} {2} ignore: {3}", error, realtime.RoomInfo().LocalPlayer().m_isActive,
        realtime.IsConnected(), m_ignoreDisconnection);
    if (m_ignoreDisconnection)
        return;
    WatchDisconnections(false);
    OnDisconnectedAsync(error).Forget();
}

Engine::Task<> ToyRoomController::OnDisconnectedAsync(ErrorCode error)
{
    while (OnlineServices::Current().m_isShowingInterstitial())
        co_await Engine::NextFrame();

    const RealtimeManager& realtime = *RealtimeManager::Instance();
    const bool forceClose = IsFinal(error);
    const bool shouldRetry =
        error == ErrorCode::Timeout || !realtime.RoomInfo().LocalPlayer().m_isActive || !realtime.IsConnected();
    Log::Info(
        LogID::REALTIME, "Should {0} Retry? {1}. ForceClose !{2} && {3}", error, shouldRetry && !forceClose, forceClose,
        shouldRetry);
    const bool mayReturn = realtime.RealtimeConfig().m_maxRetryKicks > 1; // This is the first kick since the last join.
    if (shouldRetry && !forceClose && mayReturn)
    {
        co_await Retry();
        co_return;
    }
    const bool wantedByPlayer = error == ErrorCode::ManualDisconnection;
    if (!wantedByPlayer && error != ErrorCode::CloudReset)
        co_await TellPlayer(error, "");
    m_onLoadMenu.Raise(wantedByPlayer);
}

Engine::Task<> ToyRoomController::Retry()
{
    Log::Info(LogID::GAME, "Attempting Reconnect");
    OnlineServices::InputBlock block = OnlineServices::Current().m_blockInput("Reconnect And Join", true);
    const bool joined = co_await RealtimeManager::Instance()->ReconnectAndJoin();
    block.reset();
    Log::Info(LogID::GAME, "Reconnect Run, joined = {0}", joined);
    if (joined)
        WatchDisconnections(true);
    else
        m_onLoadMenu.Raise(false);
}

} // namespace Game
