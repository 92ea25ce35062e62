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

} // namespace

void ToyRoomController::OnPush()
{
    m_realtime->m_players->ClearPlayers();
    m_ignoreDisconnection = false;
}

void ToyRoomController::OnPop()
{
    if (!m_realtime)
        return;
    RIROSimulation& simulation = m_realtime->Simulation();
    for (Ball& ball : simulation.GetMatch().Balls())
        ball.Hide();
    simulation.OnExitGame();
}

Engine::Task<bool> ToyRoomController::JoinRoom(JoinRoomContext context)
{
    m_hasLeft = false;
    const IConnectionScreens::InputBlock block = m_realtime->m_services->m_screens.BlockInput("Joining room", false);
    const Engine::Task<bool> join =
        context.m_isPrivateRoom
            ? m_realtime->JoinPrivateRoom(context.m_privateRoomName, context.m_createRoomIfMissing, context.m_gameMode)
            : m_realtime->JoinPublicRoom(context.m_gameMode);
    if (!co_await join)
        co_return false;
    WatchNewConnection();
    co_return true;
}

Engine::Task<bool> ToyRoomController::LeaveAndJoinRandomPublicRoom(GameMode mode)
{
    m_ignoreDisconnection = true;
    const std::string oldRoom = m_realtime->Layer().GetRoom().RoomName();
    co_await m_realtime->LeaveRoom();
    OnPop();

    std::string_view outcome = "Switched to a random public room!";
    bool joined = co_await m_realtime->JoinPublicRoom(mode);
    if (!joined)
    {
        Log::Info(LogID::REALTIME, "Failed to switch to a random public room");
        joined = co_await m_realtime->JoinPrivateRoom(oldRoom, false, mode);
        outcome = joined ? "Rejoined the same room!" : "Failed to switch to a random room or rejoin the old room!";
    }
    Engine::CrashReporter::Current().Log(outcome);
    m_ignoreDisconnection = false;
    co_return joined;
}

void ToyRoomController::SilentDisconnect()
{
    m_hasLeft = true;
    WatchDisconnections(false);
    m_realtime->Disconnect(ErrorCode::ManualDisconnection);
}

Engine::Task<bool> ToyRoomController::TellPlayer(ErrorCode error, std::string debugMessage) const
{
    return m_realtime->m_services->m_screens.ShowIssue({error, false, std::move(debugMessage)});
}

Engine::Task<> ToyRoomController::DisconnectWithErrorCode(ErrorCode error, std::string debugMessage)
{
    SilentDisconnect();
    co_await TellPlayer(error, std::move(debugMessage));
    m_onLoadMenu.Raise(error == ErrorCode::ManualDisconnection);
}

void ToyRoomController::WatchDisconnections(bool watch)
{
    Engine::Event<ErrorCode>& disconnected = m_realtime->OnPostDisconnected();
    disconnected.Remove(m_disconnections);
    m_disconnections = {};
    if (watch)
        m_disconnections = disconnected.Add([this](ErrorCode error) { OnPostDisconnected(error); });
}

// It may be lost again by the time that the game hears of it, or given up by the game itself, which then stays out.
void ToyRoomController::WatchNewConnection()
{
    if (m_hasLeft)
        return;
    WatchDisconnections(true);
    if (!m_realtime->Layer().IsConnected())
        OnPostDisconnected(ErrorCode::Timeout);
}

void ToyRoomController::OnPostDisconnected(ErrorCode error)
{
    const Realtime::IRealtimeLayer& layer = m_realtime->Layer();
    Log::Info(
        LogID::GAME, "[OnPostDisconnected({0})] {1} {2} ignore: {3}", error, layer.GetLocalPlayer().m_isActive,
        layer.IsConnected(), m_ignoreDisconnection);
    if (m_ignoreDisconnection)
        return;
    WatchDisconnections(false);
    OnDisconnectedAsync(error).Forget();
}

Engine::Task<> ToyRoomController::OnDisconnectedAsync(ErrorCode error)
{
    while (m_realtime->m_services->m_interstitials.IsShowing())
        co_await Engine::NextFrame();

    const Realtime::IRealtimeLayer& layer = m_realtime->Layer();
    const bool forceClose = IsFinal(error);
    const bool shouldRetry = error == ErrorCode::Timeout || !layer.GetLocalPlayer().m_isActive || !layer.IsConnected();
    Log::Info(
        LogID::REALTIME, "Should {0} Retry? {1}. ForceClose !{2} && {3}", error, shouldRetry && !forceClose, forceClose,
        shouldRetry);
    const bool mayReturn =
        m_realtime->RealtimeConfig().m_maxRetryKicks > 1; // This is the first kick since the last join.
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
    IConnectionScreens::InputBlock block = m_realtime->m_services->m_screens.BlockInput("Reconnect And Join", true);
    const bool joined = co_await m_realtime->ReconnectAndJoin();
    block.reset();
    Log::Info(LogID::GAME, "Reconnect Run, joined = {0}", joined);
    if (joined)
        WatchNewConnection();
    else
        m_onLoadMenu.Raise(false);
}

} // namespace Game
