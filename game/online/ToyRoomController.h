#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "engine/objects/Object.h"
#include "game/rooms/RequestResult.h"
#include "game/utils/Enumerations.h"
#include "packages/core/singletons/SimpleSingleton.h"

#include <string>

namespace Game
{

class RealtimeManager;

// Brings the player into a room, and back into it after a lost connection.
//
// When the match can't continue, for whatever reason, the player leaves the room for good. After a public room they
// join another public one; after a private room they see a message, and return to the menu.
//
// A stay in a room has failed if its match never started, ended within seconds or broke on this device. After a few
// failed stays in a row the player doesn't return to the room. If the rooms were public, they then get a private one,
// where nobody else can spoil the match, and see a message if that fails, too.
class ToyRoomController : public Core::SimpleSingleton<ToyRoomController>
{
public:
    // How the player came into the room.
    enum class EntryContext : int
    {
        PublicRoom = 0,
        DeepLink = 1,
        RoomCode = 2,
        Host = 3,
        Remained = 4 // The player has played a level there already.
    };
    friend constexpr auto EnumNames(EntryContext)
    {
        return Engine::NamesBetween<EntryContext::PublicRoom, EntryContext::Remained>();
    }

    struct JoinRoomContext
    {
        bool m_isPrivateRoom = false;
        std::string m_privateRoomName{}; // Empty for a new room.
        bool m_createRoomIfMissing = true;
        GameMode m_gameMode = GameMode::Endless;
        bool m_isReturn = false; // The player was in that room before.
    };

    Engine::Ref<RealtimeManager> m_realtime; // Set before the first room.

    // When the room screen opens and closes.
    void OnPush();
    void OnPop();

    // These end with whether the player is in a room.
    Engine::Task<bool> JoinRoom(JoinRoomContext context);
    // The private room in which the game was closed, unless that is long ago. Only the first call returns it.
    static std::optional<JoinRoomContext> TakeInterruptedRoom();
    // The game is over and paid: who closes it now has nothing to return for.
    static void ForgetRoom();
    Engine::Task<bool> LeaveAndJoinRandomPublicRoom(GameMode mode); // Or back to the old one.

    // The player sees the loading screen, until the match starts.
    bool IsWaitingForMatch() const;
    void StopWaiting(); // Returns to the menu.

    void SilentDisconnect(); // Without a message or another room.
    // When the match can't continue.
    Engine::Task<> DisconnectWithErrorCode(Realtime::ErrorCode error, std::string debugMessage);

    // Back to the main menu; true when the player wanted to leave.
    Engine::Event<bool>& OnLoadMenu() { return m_onLoadMenu; }
    // The listener has to call JoinRoom for another public room.
    Engine::Event<GameMode>& OnLoadMatch() { return m_onLoadMatch; }

    EntryContext m_entry = EntryContext::PublicRoom;

private:
    Engine::Task<bool> EnterRoom() const;
    void RememberRoom() const;
    void WatchMatch(bool watch);
    void WatchNewConnection();
    Engine::Task<> LimitWaiting() const;
    void OnPostDisconnected(Realtime::ErrorCode error);
    void CountStay(bool isBroken);
    bool IsTroubleLongAgo() const;
    Engine::Task<> OnDisconnectedAsync(Realtime::ErrorCode error);
    bool MayReturn(Realtime::ErrorCode error) const;
    Engine::Task<> Retry();
    Engine::Task<> LeaveForGood(Realtime::ErrorCode reason, std::string debugMessage);
    Engine::Task<> TellPlayer(Realtime::ErrorCode error, std::string debugMessage); // Then returns to the menu.

    Engine::Event<bool> m_onLoadMenu;
    Engine::Event<GameMode> m_onLoadMatch;
    Engine::HandlerId m_disconnections; // One for each stay in a room,
    Engine::HandlerId m_failures;       // and one for its match.
    JoinRoomContext m_room;
    bool m_isLastChance = false; // In a private room, after public ones have failed.
    bool m_hasPlayed = false;    // In this room, for more than a few seconds.
    int m_failedStays = 0;
    double m_lastFailedStay = 0; // When it ended, in seconds.
    bool m_isAskingForRoom = false;
    bool m_wantsMenu = false;
    bool m_ignoreDisconnection = false;
    bool m_hasLeft = false; // For good, maybe while a request to join was still open.
};

} // namespace Game
