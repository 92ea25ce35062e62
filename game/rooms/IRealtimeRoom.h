#pragma once

#include "game/utils/PlayerId.h"

#include <string>
#include <vector>

namespace Realtime
{

// A player of the room, as of the moment when it was asked for.
struct RealtimePlayer
{
    Game::PlayerId m_id;
    std::int32_t m_actorNumber = -1; // The player's number within the room.
    bool m_isActive = true;          // False while the room only holds the player's place.
    bool m_isLocal = false;
    bool m_isHost = false;
};

// The room that the local player is in; outside one it is empty, and the setters do nothing.
class IRealtimeRoom
{
public:
    virtual ~IRealtimeRoom() = default;

    virtual bool InRoom() const = 0;
    virtual std::string RoomName() const = 0;
    virtual bool IsVisible() const = 0; // Found by random joins.
    virtual bool IsOpen() const = 0;    // Takes newcomers.
    virtual int PlayerCount() const = 0;
    virtual int MaxPlayers() const = 0;
    virtual std::vector<RealtimePlayer> Players() const = 0;
    virtual RealtimePlayer LocalPlayer() const = 0;
    virtual RealtimePlayer HostPlayer() const = 0;

    // In seconds: how long the room outlives its last player, and a dropped player keeps their place.
    virtual void SetRoomTTL(int ttl) = 0;
    virtual void SetPlayerTTL(int ttl) = 0;

    // Only the host's word counts.
    virtual void SetRoomVisibility(bool visible) = 0;
    virtual void SetRoomOpen(bool open) = 0;
};

} // namespace Realtime
