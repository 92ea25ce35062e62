#pragma once

#include "engine/async/Task.h"
#include "game/rooms/IRealtimeRoom.h"
#include "game/rooms/Properties.h"
#include "game/rooms/RequestResult.h"
#include "game/utils/Enumerations.h"

namespace Rollback
{
class ISimInitHandler;
} // namespace Rollback

namespace Realtime
{

class IRealtimeLayerCallbacks;
class RealtimeConfig;
class RealtimeConnectionConfig;

// The game's way into rooms, whatever service hosts them. A component beside the game's realtime manager.
class IRealtimeLayer
{
public:
    enum class ReceiverGroup : int
    {
        Others,
        All,
        Host
    };

    virtual ~IRealtimeLayer() = default;

    virtual bool IsConnected() const = 0;
    virtual bool HasJoinedRoom() const = 0;
    virtual IRealtimeRoom& GetRoom() = 0; // One for the layer's life, outside rooms too.
    virtual const std::string& UserName() const = 0;
    virtual const std::string& CurrentRegionToken() const = 0;
    virtual const std::string& BestRegionToken() const = 0; // Empty until it is known.
    virtual const std::string& RegionTokenOverride() const = 0;
    virtual void SetRegionTokenOverride(std::string token) = 0; // Empty for the best region.
    virtual RealtimePlayer GetLocalPlayer() const = 0;
    virtual RealtimePlayer GetHostPlayer() const = 0; // Only within a room.

    // Once, before anything else. All three have to outlive the layer.
    virtual void Initialize(
        const RealtimeConfig& config, const RealtimeConnectionConfig& connectionConfig,
        IRealtimeLayerCallbacks& callbacks) = 0;
    // Once, right after.
    virtual void InitialiseSimulator(Rollback::ISimInitHandler& sim) = 0;

    virtual Engine::Task<RequestResult> Connect(Game::PlayerId player) = 0;
    virtual void ConnectToRegion(std::string_view region) = 0;
    virtual void SetTargetRegionFromRoomName(std::string_view roomName) = 0;
    // OnDisconnected hears the code. The room holds the player's place, unless they wanted to leave.
    virtual void Disconnect(ErrorCode errorCode) = 0;

    virtual Engine::Task<RequestResult> JoinRandomPublicRoom(Game::GameMode gameMode) = 0;
    // Without a name it makes a new room.
    virtual Engine::Task<RequestResult>
    JoinPrivateRoom(std::string roomName, bool createIfMissing, Game::GameMode gameMode) = 0;
    // Back into the last room after a drop.
    virtual Engine::Task<RequestResult> ReconnectAndRejoin() = 0;
    virtual Engine::Task<> LeaveRoom() = 0;
    // From now on random joins never lead into the last room.
    virtual void AvoidLastRoom() = 0;

    // Tells the others who the local player is: the game's record as JSON, and the back-end id.
    virtual void CreatePlayerData(std::string json, Game::PlayerId id) = 0;
    virtual void KickPlayer(std::int32_t actorNumber, ErrorCode errorCode) = 0;
    virtual void SendPacket(std::uint8_t code, std::string_view data, ReceiverGroup receivers) = 0;
    virtual void SetRoomProperty(Rooms::Properties::value_type property) = 0;
    virtual const Rooms::Properties* RoomProperties() const = 0; // Null outside a room.
    // None when it is missing or of another type.
    template<class T>
    std::optional<T> GetRoomProperty(Property<T> property) const
    {
        const Rooms::Properties* properties = RoomProperties();
        return properties ? property.In(*properties) : std::nullopt;
    }
};

} // namespace Realtime
