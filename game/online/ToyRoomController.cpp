#include "game/online/ToyRoomController.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/preferences/Preferences.h"
#include "engine/text/ParseInteger.h"
#include "engine/time/Clock.h"
#include "game/match/RIROSimulation.h"
#include "game/online/OnlineServices.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/DateTimeExtensions.h"

namespace Game
{

using Core::Log;
using Engine::Preferences;
using Realtime::ErrorCode;

namespace
{

constexpr int MaxFailedStays = 3;

// Seconds.
constexpr float LongestWait = 15;    // For the match to start.
constexpr double ShortestMatch = 10; // A shorter one counts as failed.

// Preferences: the private room that the player is in, and since when, in seconds since 1970. They belong to this
// device, not to the profile, which the player may use on another device meanwhile.
constexpr const char* RoomOfFriendsKey = "RoomOfFriends";
constexpr const char* RoomOfFriendsEnteredKey = "RoomOfFriendsEntered";

// The player or the game itself has ended the connection.
bool IsWanted(ErrorCode error)
{
    return error == ErrorCode::ManualDisconnection || error == ErrorCode::CloudReset;
}

// The player's place in the room is gone, or this version of the game can't play there.
bool IsFinal(ErrorCode error)
{
    return error == ErrorCode::UserNotFoundInRoom || error == ErrorCode::RoomAlreadyJoined ||
           error == ErrorCode::ClientVersionOutdated || error == ErrorCode::RoomVersionOutdated ||
           error == ErrorCode::OtherRules;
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
    ForgetRoom();
}

Engine::Task<bool> ToyRoomController::JoinRoom(JoinRoomContext context)
{
    if (m_room.m_isPrivateRoom || context.m_isPrivateRoom || IsTroubleLongAgo())
        m_failedStays = 0;
    m_room = std::move(context);
    m_isLastChance = !m_room.m_isPrivateRoom && m_failedStays + 1 >= MaxFailedStays;
    m_hasPlayed = m_hasLeft = m_wantsMenu = false;
    const IConnectionScreens::InputBlock block = m_realtime->m_services->m_screens.BlockInput("Joining room", false);
    m_isAskingForRoom = true;
    const bool joined = co_await EnterRoom();
    m_isAskingForRoom = false;
    if (!joined)
        co_return false;
    RememberRoom();
    WatchNewConnection();
    co_return true;
}

// The last chance is a new private room, with bots.
Engine::Task<bool> ToyRoomController::EnterRoom() const
{
    if (m_isLastChance)
        return m_realtime->JoinPrivateRoom("", true, m_room.m_gameMode);
    if (!m_room.m_isPrivateRoom)
        return m_realtime->JoinPublicRoom(m_room.m_gameMode);
    return m_realtime->JoinPrivateRoom(
        m_room.m_privateRoomName, m_room.m_createRoomIfMissing, m_room.m_gameMode, m_room.m_isReturn);
}

void ToyRoomController::RememberRoom() const
{
    if (!m_room.m_isPrivateRoom || m_room.m_gameMode == GameMode::NUF)
        return;
    const std::int64_t now = Core::ToEpochTimestamp(Engine::Clock::Current().UtcNow());
    Preferences::Current().SetStrings(
        {{RoomOfFriendsKey, m_realtime->Layer().GetRoom().RoomName()}, {RoomOfFriendsEnteredKey, std::to_string(now)}});
}

void ToyRoomController::ForgetRoom()
{
    Preferences::Current().DeleteKey(RoomOfFriendsKey);
}

std::optional<ToyRoomController::JoinRoomContext> ToyRoomController::TakeInterruptedRoom()
{
    constexpr std::int64_t LongestMatch = 30 * 60; // Seconds.

    Preferences& preferences = Preferences::Current();
    const std::string name = preferences.GetString(RoomOfFriendsKey);
    if (name.empty())
        return std::nullopt;
    preferences.DeleteKey(RoomOfFriendsKey);
    const auto entered = Engine::ParseInteger<std::int64_t>(preferences.GetString(RoomOfFriendsEnteredKey)).value_or(0);
    const std::int64_t passed = Core::ToEpochTimestamp(Engine::Clock::Current().UtcNow()) - entered;
    if (passed < 0 || passed > LongestMatch)
        return std::nullopt;
    return JoinRoomContext{
        .m_isPrivateRoom = true, .m_privateRoomName = name, .m_createRoomIfMissing = false, .m_isReturn = true};
}

Engine::Task<bool> ToyRoomController::LeaveAndJoinRandomPublicRoom(GameMode mode)
{
    m_ignoreDisconnection = true;
    const std::string oldRoom = m_realtime->Layer().GetRoom().RoomName();
    co_await m_realtime->LeaveRoom();
    OnPop();

    std::string_view outcome = "Switched to a random public room!";
    bool joined = co_await m_realtime->JoinPublicRoom(mode);
    if (joined)
    {
        m_room = {.m_gameMode = mode};
        m_hasPlayed = m_isLastChance = false;
    }
    else if (!m_hasLeft)
    {
        Log::Info(LogID::REALTIME, "Failed to switch to a random public room");
        joined = co_await m_realtime->JoinPrivateRoom(oldRoom, false, mode);
        outcome = joined ? "Rejoined the same room!" : "Failed to switch to a random room or rejoin the old room!";
    }
    Engine::CrashReporter::Current().Log(outcome);
    m_ignoreDisconnection = false;
    if (joined)
        WatchNewConnection();
    co_return joined;
}

void ToyRoomController::SilentDisconnect()
{
    m_hasLeft = true;
    WatchMatch(false);
    m_realtime->Disconnect(ErrorCode::ManualDisconnection);
}

Engine::Task<> ToyRoomController::DisconnectWithErrorCode(ErrorCode error, std::string debugMessage)
{
    const bool isInRoom = m_disconnections || m_isAskingForRoom; // Not while watching a replay.
    CountStay(true);
    SilentDisconnect();
    return isInRoom ? LeaveForGood(error, std::move(debugMessage)) : TellPlayer(error, std::move(debugMessage));
}

void ToyRoomController::WatchMatch(bool watch)
{
    Engine::Event<ErrorCode>& disconnected = m_realtime->OnPostDisconnected();
    Engine::Event<const std::string&>& failed = m_realtime->OnMatchFailed();
    disconnected.Remove(std::exchange(m_disconnections, {}));
    failed.Remove(std::exchange(m_failures, {}));
    if (!watch)
        return;
    m_disconnections = disconnected.Add([this](ErrorCode error) { OnPostDisconnected(error); });
    m_failures =
        failed.Add([this](const std::string& why) { DisconnectWithErrorCode(ErrorCode::Exception, why).Forget(); });
}

// By now the new connection may be lost again, or the game may have left the room while it was still joining.
void ToyRoomController::WatchNewConnection()
{
    if (m_hasLeft)
        return;
    WatchMatch(true);
    if (m_realtime->Layer().IsConnected())
        LimitWaiting().Forget();
    else
        OnPostDisconnected(m_realtime->LastDisconnection());
}

// After a timeout the room keeps the player's place, and a search for a public room skips it.
Engine::Task<> ToyRoomController::LimitWaiting() const
{
    const Engine::HandlerId stay = m_disconnections;
    for (float waited = 0; waited < LongestWait; waited += Engine::Clock::Current().UnscaledDeltaTime())
    {
        co_await Engine::NextFrame();
        if (stay != m_disconnections || m_realtime->HasHadMatch())
            co_return;
    }
    Log::Warning(LogID::REALTIME, "The match hasn't come");
    m_realtime->Disconnect(ErrorCode::Timeout);
}

bool ToyRoomController::IsWaitingForMatch() const
{
    return m_isAskingForRoom || (m_disconnections && !m_realtime->HasHadMatch());
}

void ToyRoomController::StopWaiting()
{
    m_wantsMenu = true;
    m_realtime->Disconnect(ErrorCode::ManualDisconnection);
}

void ToyRoomController::OnPostDisconnected(ErrorCode error)
{
    const Realtime::IRealtimeLayer& layer = m_realtime->Layer();
    Log::Info(
        LogID::GAME, "[OnPostDisconnected({0})] {1} {2} ignore: {3}", error, layer.GetLocalPlayer().m_isActive,
        layer.IsConnected(), m_ignoreDisconnection);
    if (m_ignoreDisconnection)
        return;
    WatchMatch(false);
    if (!IsWanted(error))
        CountStay(error == ErrorCode::StateHashMismatch);
    OnDisconnectedAsync(error).Forget();
}

void ToyRoomController::CountStay(bool isBroken)
{
    const bool hasPlayed = m_realtime->TimeInMatch() >= ShortestMatch;
    const bool hasFailed = !hasPlayed || isBroken;
    m_hasPlayed |= hasPlayed;
    if (!hasFailed || IsTroubleLongAgo())
        m_failedStays = 0;
    if (!hasFailed)
        return;
    ++m_failedStays;
    m_lastFailedStay = Engine::Clock::Current().RealtimeSinceStartup();
}

bool ToyRoomController::IsTroubleLongAgo() const
{
    const double now = Engine::Clock::Current().RealtimeSinceStartup();
    return now - m_lastFailedStay > m_realtime->RealtimeConfig().m_retryKickDelay;
}

Engine::Task<> ToyRoomController::OnDisconnectedAsync(ErrorCode error)
{
    while (m_realtime->m_services->m_interstitials.IsShowing())
        co_await Engine::NextFrame();
    if (m_hasLeft)
        co_return;

    if (IsWanted(error))
        m_onLoadMenu.Raise(error == ErrorCode::ManualDisconnection && m_realtime->HasHadMatch());
    else if (MayReturn(error))
        co_await Retry();
    else
        co_await LeaveForGood(error, "");
}

// A player who hasn't played yet in a public room has nothing to return for, unless only the connection was bad: the
// others are still there.
bool ToyRoomController::MayReturn(ErrorCode error) const
{
    const Realtime::IRealtimeLayer& layer = m_realtime->Layer();
    const bool wasInMatch = m_hasPlayed || (error == ErrorCode::Timeout && m_realtime->HasHadMatch());
    const bool forceClose = IsFinal(error) || !(m_room.m_isPrivateRoom || wasInMatch);
    const bool shouldRetry = error == ErrorCode::Timeout || !layer.GetLocalPlayer().m_isActive || !layer.IsConnected();
    Log::Info(
        LogID::REALTIME, "Should {0} Retry? {1}. ForceClose !{2} && {3}, failed stays {4}", error,
        shouldRetry && !forceClose, forceClose, shouldRetry, m_failedStays);
    // This is the first kick since the last join.
    return shouldRetry && !forceClose && m_failedStays < MaxFailedStays &&
           m_realtime->RealtimeConfig().m_maxRetryKicks > 1;
}

Engine::Task<> ToyRoomController::Retry()
{
    Log::Info(LogID::GAME, "Attempting Reconnect");
    const bool wasSentAway = !m_room.m_isPrivateRoom && m_realtime->WasSentAway();
    IConnectionScreens::InputBlock block = m_realtime->m_services->m_screens.BlockInput("Reconnect And Join", true);
    m_isAskingForRoom = true;
    const bool joined = co_await m_realtime->ReconnectAndJoin(!wasSentAway);
    m_isAskingForRoom = false;
    block.reset();
    Log::Info(LogID::GAME, "Reconnect Run, joined = {0}", joined);
    if (m_hasLeft)
        co_return;
    if (joined && !m_wantsMenu)
        WatchNewConnection();
    else if (!m_wantsMenu && wasSentAway)
        co_await LeaveForGood(ErrorCode::FailedToJoinRoom, "");
    else
    {
        SilentDisconnect();
        m_onLoadMenu.Raise(false);
    }
}

Engine::Task<> ToyRoomController::LeaveForGood(ErrorCode reason, std::string debugMessage)
{
    const bool isOnOtherPhone = reason == ErrorCode::RoomAlreadyJoined;
    if (m_room.m_isPrivateRoom || m_isLastChance || isOnOtherPhone)
    {
        const bool hasFailed = m_failedStays >= MaxFailedStays && !isOnOtherPhone;
        co_return co_await TellPlayer(hasFailed ? ErrorCode::FailedToJoinRoom : reason, std::move(debugMessage));
    }
    m_realtime->Layer().AvoidLastRoom();
    co_await Engine::NextFrame(); // The caller may still be using the match.
    m_onLoadMatch.Raise(m_room.m_gameMode);
}

Engine::Task<> ToyRoomController::TellPlayer(ErrorCode error, std::string debugMessage)
{
    co_await m_realtime->m_services->m_screens.ShowIssue(
        {.m_error = error,
         .m_debugMessage = std::move(debugMessage),
         .m_isReturn = error == ErrorCode::UserNotFoundInRoom});
    m_onLoadMenu.Raise(false);
}

} // namespace Game
