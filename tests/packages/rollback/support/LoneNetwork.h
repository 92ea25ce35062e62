/*
 * Stands in for the network of a single peer, with public fields through which a test sets the
 * role, the players and the time. Incoming messages are handed straight to OnMessageReceived,
 * within the caller's own call. Outgoing ones are dropped unless they are recorded or come back to
 * the sender. Nothing here moves the server time on; a test does that itself.
 */
#pragma once

#include "packages/rollback/ARollbackNetwork.h"

#include <set>

namespace Rollback
{

// The network of one session without others: what it sends goes nowhere, and the test says what arrives.
class LoneNetwork : public ARollbackNetwork
{
public:
    bool IsMasterClient() const override { return m_isHost; }
    bool IsServerTimeReady() const override { return true; }
    std::int64_t ServerTime() const override { return m_serverTime; }
    std::int64_t ServerRTT() const override { return 0; }
    // The first entry is the local player, so others have to be added behind it and the list must
    // not be empty.
    const std::string& LocalPlayer() const override { return m_players.front(); }
    int GameMode() const override { return 1; }
    std::span<const std::string> GetAllPlayers() const override { return m_players; }
    std::optional<std::vector<std::uint8_t>> TryGetRoomCachedGameState() const override { return m_cachedGameState; }
    void OnNetworkDesynced(NetworkDesyncReason) override { m_desynced = true; }
    void OnPlayerCheated(const std::string& playerId) override { m_cheats.insert(playerId); }

    // Another player's input, as it arrives.
    void ReceiveInput(const std::string& from, Frame frameNumber, std::span<const std::uint8_t> input)
    {
        // On the stack, so that tests which count allocations can call this between their
        // measurements. Message type, frame number and input together have to fit.
        std::uint8_t bytes[256];
        Rollback::ByteWriter message(bytes);
        message.Write(MessageType::InputUpdate);
        message.Write(frameNumber);
        message.WriteBytes(input);
        OnMessageReceived(from, false, true, message.Written());
    }

    bool m_isHost = true;
    bool m_desynced = false;
    std::set<std::string> m_cheats;
    std::int64_t m_serverTime = 10000;
    std::vector<std::string> m_players{"local"};
    std::optional<std::vector<std::uint8_t>> m_cachedGameState;
    std::vector<std::vector<std::uint8_t>> m_sent; // Kept when m_keepsSent is set.
    bool m_keepsSent = false;

protected:
    void SendMessage(std::string_view, std::span<const std::uint8_t> message, bool returns) override
    {
        if (m_keepsSent)
            m_sent.emplace_back(message.begin(), message.end());
        // Comes back before the send returns, as a copy that does not depend on the sender's
        // buffer.
        if (returns)
            OnMessageReceived(LocalPlayer(), m_isHost, true, std::vector(message.begin(), message.end()));
    }
};

} // namespace Rollback
