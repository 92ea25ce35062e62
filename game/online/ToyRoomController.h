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

// Brings the player into a room and keeps them there: after a drop it returns to the room, and when that is no use, it
// sends the player back to the main menu.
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
    };

    Engine::Ref<RealtimeManager> m_realtime; // Set before the first room.

    // With the room screen.
    void OnPush();
    void OnPop();

    // These answer whether the player is in a room then.
    Engine::Task<bool> JoinRoom(JoinRoomContext context);
    Engine::Task<bool> LeaveAndJoinRandomPublicRoom(GameMode mode); // Or back into the old one.

    void SilentDisconnect(); // Nothing follows.
    // The player is told why, and returns to the menu.
    Engine::Task<> DisconnectWithErrorCode(Realtime::ErrorCode error, std::string debugMessage);

    // Back to the main menu; true when the player wanted to leave.
    Engine::Event<bool>& OnLoadMenu() { return m_onLoadMenu; }

    EntryContext m_entry = EntryContext::PublicRoom;

private:
    Engine::Task<bool> TellPlayer(Realtime::ErrorCode error, std::string debugMessage) const;
    void WatchDisconnections(bool watch);
    void WatchNewConnection();
    void OnPostDisconnected(Realtime::ErrorCode error);
    Engine::Task<> OnDisconnectedAsync(Realtime::ErrorCode error);
    Engine::Task<> Retry();

    Engine::Event<bool> m_onLoadMenu;
    Engine::HandlerId m_disconnections;
    bool m_ignoreDisconnection = false;
    bool m_hasLeft = false; // For good, maybe while it was still joining.
};

} // namespace Game
