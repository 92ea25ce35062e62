#pragma once

#include "services/rooms/protocol/Messages.h"

namespace Rooms
{

// Hears a client's news, within its Service only. References hold for the length of the call; a player's actor number
// names it for longer.
class Receiver
{
public:
    virtual ~Receiver() = default;

    // The regions were compared and the nearest is known.
    virtual void OnRegionListReceived() {}
    virtual void OnConnected() {}
    // Rooms can be asked for.
    virtual void OnConnectedToMaster() {}
    virtual void OnDisconnected(DisconnectCause) {}
    virtual void OnErrorInfo(std::string_view) {}

    // The rooms that this client has asked for.
    virtual void OnRoomListUpdate(std::span<const RoomInfo>) {}

    // Before OnJoinedRoom, for the player whose request made the room.
    virtual void OnCreatedRoom() {}
    virtual void OnCreateRoomFailed(ReturnCode, std::string_view) {}
    virtual void OnJoinRoomFailed(ReturnCode, std::string_view) {}
    virtual void OnJoinRandomFailed(ReturnCode, std::string_view) {}
    virtual void OnJoinedRoom() {}
    // The host threw this player out. OnLeftRoom follows.
    virtual void OnKicked(DisconnectCause) {}
    virtual void OnLeftRoom() {}

    virtual void OnPlayerEnteredRoom(const Player&) {}
    // An inactive player may return. When its place is given up it leaves once more, for good.
    virtual void OnPlayerLeftRoom(const Player&) {}
    // When the host drops out this comes first, and OnPlayerLeftRoom follows.
    virtual void OnMasterClientSwitched(const Player&) {}
    virtual void OnPlayerPropertiesUpdate(const Player&, const Properties&) {}
    virtual void OnRoomPropertiesUpdate(const Properties&) {}
    virtual void OnEvent(const RoomEvent&) {}
};

} // namespace Rooms
