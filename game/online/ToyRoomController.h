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

// Brings the player into a room and keeps them there: after a drop it returns to the room.
//
// There is one way out of a match that can't go on, whatever the reason. Who only wants to play with anybody goes on in
// another one, and never comes back to this room. Among friends the player is told, and returns to the menu.
//
// A stay was in vain when its match never came, ended within seconds or went another way than on the other devices.
// After a few of those in a row there is no return. Who has met with them in public rooms gets one of their own, and is
// told when that is no use either.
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
        Remained = 4 // They have played a level there.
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
        bool m_isReturn = false; // The player was there before.
    };

    Engine::Ref<RealtimeManager> m_realtime; // Set before the first room.

    // With the room screen.
    void OnPush();
    void OnPop();

    // These answer whether the player is in a room then.
    Engine::Task<bool> JoinRoom(JoinRoomContext context);
    // The match among friends in which the game was ended. Once; none when that is long ago.
    static std::optional<JoinRoomContext> TakeInterruptedRoom();
    Engine::Task<bool> LeaveAndJoinRandomPublicRoom(GameMode mode); // Or back into the old one.

    // Somebody looks at the loading screen, and nobody knows for how long.
    bool IsWaitingForMatch() const;
    void StopWaiting(); // Leads to the menu.

    void SilentDisconnect(); // Nothing follows.
    // The match can't go on.
    Engine::Task<> DisconnectWithErrorCode(Realtime::ErrorCode error, std::string debugMessage);

    // Back to the main menu; true when the player wanted to leave.
    Engine::Event<bool>& OnLoadMenu() { return m_onLoadMenu; }
    // On into another public match, by JoinRoom.
    Engine::Event<GameMode>& OnLoadMatch() { return m_onLoadMatch; }

    EntryContext m_entry = EntryContext::PublicRoom;

private:
    Engine::Task<bool> EnterRoom() const;
    void RememberRoom() const;
    void WatchMatch(bool watch);
    void WatchNewConnection();
    Engine::Task<> LimitWaiting() const;
    void OnPostDisconnected(Realtime::ErrorCode error);
    void CountStay(Realtime::ErrorCode end);
    bool IsTroubleLongAgo() const;
    Engine::Task<> OnDisconnectedAsync(Realtime::ErrorCode error);
    bool MayReturn(Realtime::ErrorCode error) const;
    Engine::Task<> Retry();
    Engine::Task<> LeaveForGood(Realtime::ErrorCode reason, std::string debugMessage);
    Engine::Task<> TellPlayer(Realtime::ErrorCode error, std::string debugMessage); // And to the menu.

    Engine::Event<bool> m_onLoadMenu;
    Engine::Event<GameMode> m_onLoadMatch;
    Engine::HandlerId m_disconnections; // One for each stay in a room,
    Engine::HandlerId m_failures;       // and one for its match.
    JoinRoomContext m_room;
    bool m_isLastChance = false; // In a room of their own, in place of a public one.
    bool m_hasPlayed = false;    // There, for more than a few seconds.
    int m_vainStays = 0;
    double m_lastVainStay = 0; // When it ended, in seconds.
    bool m_isAskingForRoom = false;
    bool m_wantsMenu = false;
    bool m_ignoreDisconnection = false;
    bool m_hasLeft = false; // For good, maybe while it was still joining.
};

} // namespace Game
