#pragma once

#include "game/rooms/IRealtimeRoom.h"

namespace Rooms
{
class Client;
} // namespace Rooms

namespace Realtime
{

// Asks the client for its present room each time.
class RoomServiceRoomInfo : public IRealtimeRoom
{
public:
    explicit RoomServiceRoomInfo(Rooms::Client& client) : m_client(client) {}

    bool InRoom() const override;
    std::string RoomName() const override;
    bool IsVisible() const override;
    bool IsOpen() const override;
    int PlayerCount() const override;
    int MaxPlayers() const override;
    std::vector<RealtimePlayer> Players() const override;
    RealtimePlayer LocalPlayer() const override;
    RealtimePlayer HostPlayer() const override;

    void SetRoomTTL(int ttl) override;
    void SetPlayerTTL(int ttl) override;
    void SetRoomVisibility(bool visible) override;
    void SetRoomOpen(bool open) override;

private:
    Rooms::Client& m_client;
};

} // namespace Realtime
