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
#include "game/profile/RIROSave.h"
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
constexpr int MostHandovers = 8; // There are no more players.

// Seconds.
constexpr float LongestWait = 15;    // For the match to start.
constexpr double ShortestMatch = 10; // A shorter one counts as failed.

// Preferences: the private room that the player is in, since when, in seconds since 1970, and who they are. They belong
// to this device, not to the profile, which the player may use on another device meanwhile. Others may play here, too.
constexpr const char* RoomOfFriendsKey = "RoomOfFriends";
constexpr const char* RoomOfFriendsEnteredKey = "RoomOfFriendsEntered";
constexpr const char* RoomOfFriendsPlayerKey = "RoomOfFriendsPlayer";

std::string Account()
{
    return std::to_string(PlayerProfile::GetLong(RIROSave::ACCOUNT_ID_KEY, 0));
}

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

void ToyRoomController::Follow(RealtimeManager& realtime)
{
    m_realtime = &realtime;
    realtime.OnPostDisconnected().Add([this](ErrorCode error) { OnPostDisconnected(error); });
    realtime.OnMatchFailed().Add(
        [this](const std::string& why)
        {
            if (m_stay)
                DisconnectWithErrorCode(ErrorCode::Exception, why).Forget();
        });
}

void ToyRoomController::OnPush()
{
    m_realtime->m_players->ClearPlayers();
}

// The player may still be on the way back into a room, which has no screen then.
void ToyRoomController::OnPop()
{
    if (!m_realtime)
        return;
    SilentDisconnect();
    CloseMatch();
}

void ToyRoomController::CloseMatch()
{
    RIROSimulation& simulation = m_realtime->Simulation();
    for (Ball& ball : simulation.GetMatch().Balls())
        ball.Hide();
    simulation.OnExitGame();
    ForgetRoom();
}

ToyRoomController::StayPointer ToyRoomController::Begin(JoinRoomContext room)
{
    End();
    if (room.m_isPrivateRoom || IsTroubleLongAgo())
        m_trouble = {};
    const bool isLastChance = !room.m_isPrivateRoom && m_trouble.m_failedStays + 1 >= MaxFailedStays;
    return m_stay = std::make_shared<Stay>(Stay{std::move(room), isLastChance});
}

void ToyRoomController::End()
{
    const StayPointer stay = std::exchange(m_stay, nullptr);
    if (!stay)
        return;
    if (stay->m_room.m_isPrivateRoom) // Its trouble had nothing to do with strangers.
        m_trouble = {};
    else if (m_realtime->Simulation().GetMatch().IsOver()) // Somebody may have left the room open.
        m_realtime->Layer().AvoidLastRoom();
    stay->m_disconnection.SetResult(ErrorCode::ManualDisconnection);
}

bool ToyRoomController::GoesOn(const StayPointer& stay) const
{
    return stay && stay == m_stay && stay->m_phase != Stay::Phase::Leaving;
}

// ---- Entering ------------------------------------------------------------------------------------------------------

Engine::Task<bool> ToyRoomController::JoinRoom(JoinRoomContext context)
{
    const StayPointer stay = Begin(std::move(context));
    const IConnectionScreens::InputBlock block = m_realtime->m_services->m_screens.BlockInput("Joining room", false);
    const bool joined = co_await Ask(stay, EnterRoom(*stay));
    if (joined)
    {
        RememberRoom(*stay);
        FollowStay(stay).Forget();
    }
    else if (GoesOn(stay))
        End();
    co_return stay == m_stay; // A stay that ends meanwhile leads elsewhere by itself.
}

// The last chance is a new private room, with bots.
Engine::Task<bool> ToyRoomController::EnterRoom(const Stay& stay) const
{
    const JoinRoomContext& room = stay.m_room;
    if (stay.m_isLastChance)
        return m_realtime->JoinPrivateRoom("", true, room.m_gameMode);
    if (!room.m_isPrivateRoom)
        return m_realtime->JoinPublicRoom(room.m_gameMode);
    return m_realtime->JoinPrivateRoom(
        room.m_privateRoomName, room.m_createRoomIfMissing, room.m_gameMode, room.m_isReturn);
}

// Ends with whether the player is in the room, and still wants to be there.
Engine::Task<bool> ToyRoomController::Ask(StayPointer stay, Engine::Task<bool> request)
{
    const bool joined = co_await request;
    if (GoesOn(stay))
        co_return joined;
    if (joined && (!m_stay || m_stay == stay)) // Too late. Another stay has asked for a room of its own.
        m_realtime->Disconnect(ErrorCode::ManualDisconnection);
    co_return false;
}

void ToyRoomController::RememberRoom(const Stay& stay) const
{
    if (!stay.m_room.m_isPrivateRoom || stay.m_room.m_gameMode == GameMode::NUF)
        return;
    const std::int64_t now = Core::ToEpochTimestamp(Engine::Clock::Current().UtcNow());
    Preferences::Current().SetStrings(
        {{RoomOfFriendsKey, m_realtime->Layer().GetRoom().RoomName()},
         {RoomOfFriendsEnteredKey, std::to_string(now)},
         {RoomOfFriendsPlayerKey, Account()}});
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
    if (name.empty() || preferences.GetString(RoomOfFriendsPlayerKey) != Account())
        return std::nullopt;
    ForgetRoom();
    const auto entered = Engine::ParseInteger<std::int64_t>(preferences.GetString(RoomOfFriendsEnteredKey)).value_or(0);
    const std::int64_t passed = Core::ToEpochTimestamp(Engine::Clock::Current().UtcNow()) - entered;
    if (passed < 0 || passed > LongestMatch)
        return std::nullopt;
    return JoinRoomContext{
        .m_isPrivateRoom = true, .m_privateRoomName = name, .m_createRoomIfMissing = false, .m_isReturn = true};
}

Engine::Task<bool> ToyRoomController::LeaveAndJoinRandomPublicRoom(GameMode mode)
{
    const std::string oldName = m_realtime->Layer().GetRoom().RoomName();
    const JoinRoomContext oldRoom = m_stay ? m_stay->m_room : JoinRoomContext();
    StayPointer stay = Begin({.m_gameMode = mode});
    co_await m_realtime->LeaveRoom();
    CloseMatch();

    std::string_view outcome = "Switched to a random public room!";
    bool joined = co_await Ask(stay, m_realtime->JoinPublicRoom(mode));
    if (!joined && GoesOn(stay))
    {
        Log::Info(LogID::REALTIME, "Failed to switch to a random public room");
        stay = Begin(oldRoom);
        joined = co_await Ask(stay, m_realtime->JoinPrivateRoom(oldName, false, mode));
        outcome = joined ? "Rejoined the same room!" : "Failed to switch to a random room or rejoin the old room!";
    }
    Engine::CrashReporter::Current().Log(outcome);
    if (joined)
        FollowStay(stay).Forget();
    else if (!m_stay || GoesOn(stay))
        LeadToMenu(false);
    co_return joined;
}

// ---- Waiting, playing and losing the connection --------------------------------------------------------------------

// Until the player leaves for good.
Engine::Task<> ToyRoomController::FollowStay(StayPointer stay)
{
    do
    {
        const ErrorCode error = co_await PlayUntilDisconnected(stay);
        if (!GoesOn(stay))
            co_return;
        // When all were away, each who comes back may know more of the match than those before.
        const bool isHandover = error == ErrorCode::KnowsLess && m_realtime->TimeInMatch() < ShortestMatch &&
                                ++stay->m_handovers < MostHandovers;
        if (!IsWanted(error) && !isHandover)
            CountStay(*stay, error == ErrorCode::StateHashMismatch);
        while (m_realtime->m_services->m_interstitials.IsShowing())
            co_await Engine::NextFrame();
        if (!GoesOn(stay))
            co_return;
        if (IsWanted(error))
            co_return LeadToMenu(error == ErrorCode::ManualDisconnection && m_realtime->HasHadMatch());
        if (!MayReturn(*stay, error))
            co_return co_await LeaveForGood(stay, error, "");
    } while (co_await Return(stay));
}

// A player who gets no match in time leaves. After that timeout the room keeps the player's place, and a search for a
// public room skips it.
Engine::Task<ErrorCode> ToyRoomController::PlayUntilDisconnected(StayPointer stay) const
{
    stay->m_phase = Stay::Phase::InRoom;
    stay->m_disconnection = {};
    if (!m_realtime->Layer().IsConnected()) // The connection was lost at once.
    {
        co_await Engine::NextFrame(); // The end is told by then, and isn't the next connection's.
        co_return m_realtime->LastDisconnection();
    }

    const Engine::Task<ErrorCode> disconnection = stay->m_disconnection.GetTask();
    const auto isDecided = [&] { return disconnection.IsComplete() || m_realtime->HasHadMatch(); };
    if (!co_await Engine::Until(isDecided, LongestWait))
    {
        Log::Warning(LogID::REALTIME, "The match hasn't come");
        m_realtime->Disconnect(ErrorCode::Timeout);
    }
    co_return co_await disconnection;
}

// While the player asks for a room, the request itself handles a lost connection.
void ToyRoomController::OnPostDisconnected(ErrorCode error)
{
    const Realtime::IRealtimeLayer& layer = m_realtime->Layer();
    const bool ignores = !m_stay || m_stay->m_phase != Stay::Phase::InRoom;
    Log::Info(
        LogID::GAME, "[OnPostDisconnected({0})] {1} {2} ignore: {3}", error, layer.GetLocalPlayer().m_isActive,
        layer.IsConnected(), ignores);
    if (!ignores)
        m_stay->m_disconnection.SetResult(error);
}

bool ToyRoomController::IsWaitingForMatch() const
{
    return GoesOn(m_stay) && (m_stay->m_phase != Stay::Phase::InRoom || !m_realtime->HasHadMatch());
}

// While the player enters, the caller of JoinRoom hears that there is no room, and leads to the menu.
void ToyRoomController::StopWaiting()
{
    const bool isEntering = m_stay->m_phase == Stay::Phase::Entering;
    SilentDisconnect();
    if (!isEntering)
        m_onLoadMenu.Raise(false);
}

// ---- Returning -----------------------------------------------------------------------------------------------------

void ToyRoomController::CountStay(Stay& stay, bool isBroken)
{
    const bool hasPlayed = m_realtime->TimeInMatch() >= ShortestMatch;
    const bool hasFailed = !hasPlayed || isBroken;
    stay.m_hasPlayed |= hasPlayed;
    if (!hasFailed || IsTroubleLongAgo())
        m_trouble = {};
    if (hasFailed)
        m_trouble = {m_trouble.m_failedStays + 1, Engine::Clock::Current().RealtimeSinceStartup()};
}

bool ToyRoomController::IsTroubleLongAgo() const
{
    const double now = Engine::Clock::Current().RealtimeSinceStartup();
    return now - m_trouble.m_since > m_realtime->RealtimeConfig().m_retryKickDelay;
}

// A player who hasn't played yet in a public room has nothing to return for, unless only the connection was bad: the
// others are still there. Nor has one whose match went another way than that of strangers: matches never do by
// themselves, so somebody there is cheating.
bool ToyRoomController::MayReturn(const Stay& stay, ErrorCode error) const
{
    const Realtime::IRealtimeLayer& layer = m_realtime->Layer();
    const bool goesOn = error == ErrorCode::Timeout || error == ErrorCode::KnowsLess;
    const bool isConnectionBad = goesOn || error == ErrorCode::Exception; // Lost, or closed.
    const bool wasInMatch = stay.m_hasPlayed || (isConnectionBad && m_realtime->HasHadMatch());
    const bool isSound = wasInMatch && error != ErrorCode::StateHashMismatch;
    const bool forceClose = IsFinal(error) || !(stay.m_room.m_isPrivateRoom || isSound);
    const bool shouldRetry = goesOn || !layer.GetLocalPlayer().m_isActive || !layer.IsConnected();
    Log::Info(
        LogID::REALTIME, "Should {0} Retry? {1}. ForceClose !{2} && {3}, failed stays {4}", error,
        shouldRetry && !forceClose, forceClose, shouldRetry, m_trouble.m_failedStays);
    // This is the first kick since the last join.
    return shouldRetry && !forceClose && m_trouble.m_failedStays < MaxFailedStays &&
           m_realtime->RealtimeConfig().m_maxRetryKicks > 1;
}

// Ends with whether the player is in the room again. Otherwise they are on the way elsewhere.
Engine::Task<bool> ToyRoomController::Return(StayPointer stay)
{
    Log::Info(LogID::GAME, "Attempting Reconnect");
    stay->m_phase = Stay::Phase::Returning;
    const bool wasSentAway = !stay->m_room.m_isPrivateRoom && m_realtime->WasSentAway();
    IConnectionScreens::InputBlock block = m_realtime->m_services->m_screens.BlockInput("Reconnect And Join", true);
    const bool joined = co_await Ask(stay, m_realtime->ReconnectAndJoin(!wasSentAway));
    block.reset();
    Log::Info(LogID::GAME, "Reconnect Run, joined = {0}", joined);
    if (joined || !GoesOn(stay))
        co_return joined;
    if (wasSentAway)
        co_await LeaveForGood(stay, ErrorCode::FailedToJoinRoom, "");
    else
        LeadToMenu(false);
    co_return false;
}

// ---- Leaving for good ----------------------------------------------------------------------------------------------

void ToyRoomController::SilentDisconnect()
{
    End();
    m_realtime->Disconnect(ErrorCode::ManualDisconnection);
}

void ToyRoomController::LeadToMenu(bool isWanted)
{
    SilentDisconnect();
    m_realtime->Simulation().OnLeaving();
    m_onLoadMenu.Raise(isWanted);
}

Engine::Task<> ToyRoomController::DisconnectWithErrorCode(ErrorCode error, std::string debugMessage)
{
    const StayPointer stay = m_stay; // None while watching a replay.
    if (stay && !GoesOn(stay))       // It ends already.
        co_return;
    if (stay)
    {
        CountStay(*stay, true);
        stay->m_phase = Stay::Phase::Leaving;
    }
    m_realtime->Disconnect(ErrorCode::ManualDisconnection);
    if (stay)
        co_await LeaveForGood(stay, error, std::move(debugMessage));
    else
        co_await TellPlayer(stay, error, std::move(debugMessage));
}

Engine::Task<> ToyRoomController::LeaveForGood(StayPointer stay, ErrorCode reason, std::string debugMessage)
{
    stay->m_phase = Stay::Phase::Leaving;
    const bool isOnOtherPhone = reason == ErrorCode::RoomAlreadyJoined;
    if (stay->m_room.m_isPrivateRoom || stay->m_isLastChance || isOnOtherPhone)
    {
        const bool hasFailed = m_trouble.m_failedStays >= MaxFailedStays && !isOnOtherPhone;
        const ErrorCode told = hasFailed ? ErrorCode::FailedToJoinRoom : reason;
        co_return co_await TellPlayer(stay, told, std::move(debugMessage));
    }
    m_realtime->Layer().AvoidLastRoom();
    co_await Engine::NextFrame(); // The caller may still be using the match.
    if (stay == m_stay)
        m_onLoadMatch.Raise(stay->m_room.m_gameMode);
}

// Shows the error, and then returns to the menu.
Engine::Task<> ToyRoomController::TellPlayer(StayPointer stay, ErrorCode error, std::string debugMessage)
{
    co_await m_realtime->m_services->m_screens.ShowIssue(
        {.m_error = error,
         .m_debugMessage = std::move(debugMessage),
         .m_isReturn = error == ErrorCode::UserNotFoundInRoom});
    if (stay == m_stay)
        m_onLoadMenu.Raise(false);
}

} // namespace Game
