#pragma once

#include "services/rooms/client/Client.h"

namespace Realtime
{

// Writes into the log which public rooms there are, for developers: as errors, which show without the whole log.
class LobbyHandler : private Rooms::Receiver
{
public:
    // The client has to outlive it.
    explicit LobbyHandler(Rooms::Client& client) : m_client(client) { m_client.AddReceiver(*this); }
    ~LobbyHandler() override { m_client.RemoveReceiver(*this); }
    LobbyHandler(const LobbyHandler&) = delete;
    LobbyHandler& operator=(const LobbyHandler&) = delete;

    // False while there is no connection.
    bool JoinLobby();

private:
    void OnRoomListUpdate(std::span<const Rooms::RoomInfo> rooms) override;

    Rooms::Client& m_client;
};

} // namespace Realtime
