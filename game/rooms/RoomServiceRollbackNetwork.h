#pragma once

#include "game/rooms/RIRODisconnectCause.h"
#include "packages/rollback/ARollbackNetwork.h"
#include "services/rooms/client/Client.h"

#include <map>
#include <set>

namespace Realtime
{
class RealtimeConfig;
} // namespace Realtime

namespace Rollback
{

// The session's peers are the players of a room of the room service. Players of another version are turned away.
//
// Nobody holds the others up for long. Whoever has waited for a second asks the room who is there, and those who have
// gone silent are out; of the others, the host throws out who is late. When the host is late, too, whether with inputs
// or with that, the others ask the room for another one. In vain, they leave: three seconds later when the host sends
// nothing, and once a player has kept them waiting for six seconds whom the host lets stay.
class RoomServiceRollbackNetwork : public ARollbackNetwork, private Rooms::Receiver
{
public:
    // Both have to outlive it.
    RoomServiceRollbackNetwork(Rooms::Client& client, const Realtime::RealtimeConfig& config);
    ~RoomServiceRollbackNetwork() override;

    // The match ends here at once, not when the room has heard of it. The room can hold the place for a return.
    void LeaveRoom(bool holdPlace = false);

    // Only the host's word counts. A player who timed out may return.
    void KickPlayer(std::int32_t actorNumber, Realtime::RIRODisconnectCause cause);

    // Whether a text beside the match may come in.
    bool AdmitsPacket(const Rooms::RoomEvent& event);

    bool IsMasterClient() const override { return m_room.m_isMasterClient; }
    bool IsServerTimeReady() const override { return m_client.ServerTime() != 0; }
    std::int64_t ServerTime() const override { return m_client.ServerTime(); }
    std::int64_t ServerRTT() const override { return m_client.RoundTripTime().count(); }
    const std::string& LocalPlayer() const override { return m_client.LocalPlayer().m_userId; }
    int GameMode() const override;
    std::span<const std::string> GetAllPlayers() const override { return m_room.m_players; }
    std::optional<std::vector<std::uint8_t>> TryGetRoomCachedGameState() const override;

    void OnNetworkDesynced(NetworkDesyncReason reason) override;
    void OnPlayerCheated(const std::string& playerId) override;
    void OnPlayerKnowsMore(const std::string& playerId) override;

protected:
    void Tick(bool stalled, const RollbackFrame* oldestFrame) override;
    void SendMessage(std::string_view to, std::span<const std::uint8_t> message, bool returns) override;

private:
    struct PlayerTimeout
    {
        int m_totalTimeouts = 0;
        Frame m_lastTimeoutFrame{0};
    };

    // What ends when this peer leaves the room.
    struct RoomState
    {
        bool m_isMasterClient = false;
        Realtime::RIRODisconnectCause m_disconnectCause{}; // To report once the room is left.
        std::vector<std::string> m_players;
        std::map<std::string, std::int32_t, std::less<>> m_actorNumbers;
        std::vector<std::int32_t> m_kicked; // By this peer, and still in the room.
        int m_wishes = 0;                   // For another host than the present one, in vain,
        double m_lastWish = 0;              // and when.
        double m_lastPacketReceived = 0;
        double m_lastDeparture = 0; // Or change of the host, who has to take leavers out of the match.
        double m_stalledFor = 0;    // Seconds on end.
        double m_joiningFor = 0;    // Seconds without a session,
        double m_ungreetedFor = 0;  // and without a greeting by the present host.
        double m_nextQuestion = 0;
        double m_nextStallCheck = 0;
    };

    // What counts for as long as this peer comes back to the same room.
    struct Record
    {
        std::string m_roomName;
        std::map<std::string, PlayerTimeout, std::less<>> m_timeouts{}; // By user: who returns may be another actor.
        std::map<std::int32_t, double> m_waitedFor{}; // Seconds of stalls by actor number, less what is forgiven.
        std::set<std::string> m_successors{};         // To whom this peer has left the role of host: once to each.
    };

    // Who plays, and whose inputs are missing, by actor number.
    struct Stall
    {
        std::vector<std::int32_t> m_occupied;
        std::vector<std::int32_t> m_stalling;
    };

    void OnJoinedRoom() override;
    void OnKicked(Rooms::DisconnectCause cause) override;
    void OnLeftRoom() override;
    void OnPlayerEnteredRoom(const Rooms::Player& player) override;
    void OnPlayerLeftRoom(const Rooms::Player& player) override;
    void OnMasterClientSwitched(const Rooms::Player& newMasterClient) override;
    void OnEvent(const Rooms::RoomEvent& event) override;

    void AddParticipant(const Rooms::Player& player);
    void RemoveParticipant(const std::string& playerId);
    void LocalPlayerKicked(Realtime::RIRODisconnectCause cause);

    void AskWhoIsThere();
    bool IsForgottenByHost(double elapsed);
    void CountWaiting(const Stall& stall, double seconds);
    double PatienceWith(std::int32_t actorNumber) const;
    double Ping() const { return double(ServerRTT()) / 1000; } // In seconds.
    Stall FindStall(const RollbackFrame& frame) const;
    void HandleStall(const Stall& stall, Frame frameNumber);
    bool TryReplaceHost();
    Realtime::RIRODisconnectCause CountTimeout(const std::string& playerId, Frame frameNumber);

    const Realtime::RealtimeConfig& m_config;
    Rooms::Client& m_client;
    RoomState m_room;
    Record m_record;
};

} // namespace Rollback
