#pragma once

#include "game/relay/GenericWebSocket.h"
#include "packages/rollback/ARollbackNetwork.h"

namespace Rollback
{

// A session's network over a relay server, in one room at a time.
class WebsocketRollbackNetwork : public ARollbackNetwork, private Realtime::IRoomEventHandler
{
public:
    WebsocketRollbackNetwork(std::string host, std::uint16_t port) : m_genericWebSocket(std::move(host), port, *this) {}

    // Join a room through it, and update it once a frame before the pacer.
    Realtime::GenericWebSocket& Relay() { return m_genericWebSocket; }

    bool IsMasterClient() const override { return m_room.IsHost(); }
    bool IsServerTimeReady() const override { return m_genericWebSocket.IsServerTimeReady(); }
    std::int64_t ServerTime() const override { return m_genericWebSocket.GetServerTime(); }
    std::int64_t ServerRTT() const override { return m_genericWebSocket.LastKnownRTT(); }
    const std::string& LocalPlayer() const override { return m_room.m_clientID; }
    int GameMode() const override { return 0; } // Endless.
    std::span<const std::string> GetAllPlayers() const override { return m_room.m_clients; }
    std::optional<std::vector<std::uint8_t>> TryGetRoomCachedGameState() const override { return std::nullopt; }
    void OnNetworkDesynced(NetworkDesyncReason reason) override;
    void OnPlayerCheated(const std::string&) override {} // The relay throws nobody out. The match stays the same for all.

protected:
    void SendMessage(std::string_view to, std::span<const std::uint8_t> message, bool returns) override;

private:
    void OnJoinedRoom(const Realtime::Room& room) override;
    void OnLeftRoom(const Realtime::Room& room) override;
    void OnClientJoined(const Realtime::Room& room, const std::string& clientID) override;
    void OnClientLeft(const Realtime::Room& room, const std::string& clientID) override;
    void OnHostChanged(const Realtime::Room& room) override;
    void OnMessageReceived(
        const Realtime::Room& room, const std::string& from, bool isBroadcast,
        std::span<const std::uint8_t> message) override;

    // Takes over how a room has changed, if it is the held one.
    bool Follow(const Realtime::Room& room);

    Realtime::GenericWebSocket m_genericWebSocket;
    Realtime::Room m_room; // Without an id while there is none.
};

} // namespace Rollback
