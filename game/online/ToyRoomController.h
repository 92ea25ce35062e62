#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "engine/objects/Object.h"
#include "game/rooms/RequestResult.h"
#include "game/utils/Enumerations.h"
#include "packages/core/singletons/SimpleSingleton.h"

#include <memory>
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

    // Once, before the first room.
    void Follow(RealtimeManager& realtime);

    // When the room screen opens and closes.
    void OnPush();
    void OnPop();

    // These end with whether the player is in a room, or on the way into another.
    Engine::Task<bool> JoinRoom(JoinRoomContext context);
    // The private room in which the game was closed, unless that is long ago. Only the first call returns it.
    static std::optional<JoinRoomContext> TakeInterruptedRoom();
    // After a match that is over and paid, closing the game leaves nothing to return for.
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
    // From the request for a room until its screen closes or another room follows, through all lost connections.
    struct Stay
    {
        enum class Phase
        {
            Entering,
            InRoom, // Waiting for the match, and playing.
            Returning,
            Leaving // For good. Nothing leads back.
        };

        JoinRoomContext m_room;
        bool m_isLastChance = false; // In a private room, after public ones have failed.
        Phase m_phase = Phase::Entering;
        bool m_hasPlayed = false;                                  // For more than a few seconds.
        int m_handovers = 0;                                       // To somebody who knew more of the match.
        Engine::Completion<Realtime::ErrorCode> m_disconnection{}; // Another one for each connection.
    };
    // Coroutines hold their stay, and ask after each wait whether it is still the present one.
    using StayPointer = std::shared_ptr<Stay>;

    // Stays in a row that have failed.
    struct Trouble
    {
        int m_failedStays = 0;
        double m_since = 0; // When the last one ended, in seconds.
    };

    StayPointer Begin(JoinRoomContext room);
    void End();
    bool GoesOn(const StayPointer& stay) const;

    Engine::Task<bool> EnterRoom(const Stay& stay) const;
    Engine::Task<bool> Ask(StayPointer stay, Engine::Task<bool> request);
    void RememberRoom(const Stay& stay) const;

    Engine::Task<> FollowStay(StayPointer stay);
    Engine::Task<Realtime::ErrorCode> PlayUntilDisconnected(StayPointer stay) const;
    void OnPostDisconnected(Realtime::ErrorCode error);

    void CountStay(Stay& stay, bool isBroken);
    bool IsTroubleLongAgo() const;
    bool MayReturn(const Stay& stay, Realtime::ErrorCode error) const;
    Engine::Task<bool> Return(StayPointer stay);

    Engine::Task<> LeaveForGood(StayPointer stay, Realtime::ErrorCode reason, std::string debugMessage);
    Engine::Task<> TellPlayer(StayPointer stay, Realtime::ErrorCode error, std::string debugMessage);
    void LeadToMenu(bool isWanted);
    void CloseMatch();

    Engine::Ref<RealtimeManager> m_realtime;
    StayPointer m_stay; // Null outside of rooms.
    Trouble m_trouble;
    Engine::Event<bool> m_onLoadMenu;
    Engine::Event<GameMode> m_onLoadMatch;
};

} // namespace Game
