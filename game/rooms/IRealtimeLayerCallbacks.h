#pragma once

#include "engine/async/Task.h"
#include "game/rooms/RequestResult.h"
#include "game/utils/PlayerId.h"
#include "services/rooms/protocol/Room.h"

#include <optional>
#include <string_view>

namespace Realtime
{

// The same numbers as the game's own player events.
enum class PlayerDataChange : int
{
    Joined = 1,
    Left = 2,
    PropertyUpdate = 3
};

struct PlayerEventData
{
    std::int32_t m_actorNumber;
    const Rooms::Properties& m_playerData;
    const Rooms::Properties* m_changedProperties; // None unless the properties changed.
};

// What the game hears from the realtime layer, once a frame at most.
class IRealtimeLayerCallbacks
{
public:
    virtual ~IRealtimeLayerCallbacks() = default;

    virtual void OnConnected() = 0;
    virtual void OnConnectedToMaster() = 0; // Rooms can be asked for.
    // Also after each leave, without a cause. Nobody waits for the task.
    virtual Engine::Task<bool> OnDisconnected(ErrorCode code) = 0;
    virtual void OnJoinedRoom() = 0;
    virtual void OnLeftRoom() = 0;

    // The id is the player's back-end id, or the actor number of a player who has told none. Everybody in the room is
    // reported after OnJoinedRoom, the local player too.
    virtual void OnPlayerDataChanged(PlayerDataChange type, Game::PlayerId id, const PlayerEventData& data) = 0;

    // No data when the packet doesn't carry a text.
    virtual void ReceivedPacket(std::uint8_t code, std::optional<std::string_view> data, Game::PlayerId sender) = 0;
};

} // namespace Realtime
