#pragma once

#include "engine/text/EnumNames.h"
#include "packages/rollback/IHandshakeHandler.h"
#include "packages/rollback/MessageGate.h"

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Rollback
{

class RollbackFramePacer;
class RollbackSession;
struct RollbackFrame;

enum class NetworkDesyncReason
{
    BecameMasterClientBeforeSync,
    FailedToInitialiseStateSync,
    StateHashMismatch,
    LostDecisions // This peer was host, and has decided what the others ignored.
};
constexpr auto EnumNames(NetworkDesyncReason)
{
    return Engine::NamesBetween<
        NetworkDesyncReason::BecameMasterClientBeforeSync, NetworkDesyncReason::LostDecisions>();
}

// A session's network: the room's players, its host, and the messages between them. This class has the protocol, which
// is the same for all transports. A transport derives from it, and calls it when something happens in the room.
//
// The transport has to deliver reliably and in total order: messages, joins, leaves and changes of the host reach all
// peers in the same order, except for a peer's own messages. A player who is thrown out leaves at one place in that
// order, also for the peer that threw them out. A message to one player is dropped if they leave the room before it
// arrives, even if they come back.
class ARollbackNetwork
{
public:
    virtual ~ARollbackNetwork() = default;

    virtual bool IsMasterClient() const = 0; // This peer is the host.
    virtual bool IsServerTimeReady() const = 0;
    virtual std::int64_t ServerTime() const = 0; // Milliseconds, the same for all peers.
    virtual std::int64_t ServerRTT() const = 0;
    virtual const std::string& LocalPlayer() const = 0;
    virtual int GameMode() const = 0;
    virtual std::span<const std::string> GetAllPlayers() const = 0; // With the local one.
    virtual std::optional<std::vector<std::uint8_t>> TryGetRoomCachedGameState() const = 0;

    // This peer has desynced, or can't join.
    virtual void OnNetworkDesynced(NetworkDesyncReason reason) = 0;

    // A player did what no honest peer can. The host throws them out; if it was the host, the others choose a new one.
    // Called in each frame, whether the player is still here or has come back.
    virtual void OnPlayerCheated(const std::string& playerId) = 0;

    // This host has taken up the match from an older state than a player has. Everybody goes on from theirs, if the
    // transport can make them host.
    virtual void OnPlayerKnowsMore(const std::string& /*playerId*/) {}

    bool IsPlayerLocal(std::string_view playerId) const { return playerId == LocalPlayer(); }

    // Set before the first room.
    void Setup(RollbackSession& session) { m_rollbackSession = &session; }
    void Setup(RollbackFramePacer& pacer) { m_framePacedSim = &pacer; }
    void SetHandshakeHandler(IHandshakeHandler& handler) { m_handshakeHandler = &handler; }

    // The transport calls these when something happens in the room. A message is from the host if its sender was the
    // host at that place in the order, and knew it.
    void RoomJoinCompleted();
    void AddPlayer(std::string_view playerId);
    void RemovePlayer(const std::string& playerId);
    void OnMasterClientSwitched();
    void OnDisconnected();
    void OnMessageReceived(
        const std::string& from, bool isFromHost, bool isBroadcast, std::span<const std::uint8_t> message);

    // For the session, which reads the messages.
    void Blame(const std::string& playerId, std::string_view lie) { m_room.m_gate.Blame(playerId, lie); }
    bool IsSound(const PlayerData& player) const { return m_handshakeHandler->IsSound(player); }

    // For the pacer: once an engine frame, when the transport has reported all that arrived.
    void Update(bool stalled, const RollbackFrame* oldestFrame);

    // For the session: `write(ByteWriter&)` writes what follows the type. No recipient means all other peers.
    template<class Write>
    void Send(MessageType type, std::string_view to, const Write& write)
    {
        Rollback::ByteWriter message(m_sendBuffer);
        message.Write(type);
        write(message);
        SendMessage(to, message.Written(), type == MessageType::PlayerEvent);
    }

    // The host asks the others in the room to join the session. Players who have joined already ignore it.
    void HandshakeOthers();

    // The host joins its own session by the same steps. Ends with whether it has joined.
    Engine::Task<bool> HandshakeHost();

protected:
    RollbackFramePacer& FramePacedSim() const { return *m_framePacedSim; }

    // This peer waits until the host lets it into the session. The host's greeting comes first.
    bool IsJoining() const;
    bool IsGreeted() const { return m_room.m_isGreeted; }
    // False for players who have left, until the host has let them in again.
    bool IsInSession(const std::string& playerId) const;

    // Before another room, whose session has nothing to do with the last one.
    void ForgetSession();

    // Whether a message may be read. OnMessageReceived asks, and transports have to for all other messages.
    bool Admits(const MessageGate::Sender& sender, bool isBroadcast, MessageType type, std::size_t size);

    static constexpr std::size_t MaxMessageSize = 65535;
    static constexpr std::size_t MaxHandshakeBufferSize = 1024;

    // Once an engine frame: whether the session waits for inputs, and the oldest frame that may lack some, or null.
    virtual void Tick(bool /*stalled*/, const RollbackFrame* /*oldestFrame*/) {}

    // Empty `to`: to all other peers. With `returns`, the message comes back to this one too, at its place in the
    // order.
    virtual void SendMessage(std::string_view to, std::span<const std::uint8_t> message, bool returns) = 0;

private:
    struct Joiner
    {
        int m_questions = 0; // Handshakes without a response yet.
        int m_refusals = 0;
    };

    // What belongs to one room.
    struct Room
    {
        bool m_isNewHost = false;
        bool m_isGreeted = false;                             // By the present host.
        std::vector<std::string> m_earlierPlayers;            // Who were there before this peer.
        Engine::CancellationSource m_handshakeCancellation;   // One handshake at a time.
        std::map<std::string, Joiner, std::less<>> m_joiners; // While this peer is host.
        MessageGate m_gate;
    };

    void Receive(const std::string& from, bool isFromHost, MessageType type, Rollback::ByteReader& reader);
    bool OthersMayPlay() const;
    void InitiateHandshake(std::string_view playerId);
    Engine::Task<> RespondToHandshake(std::string from, std::vector<std::uint8_t> handshake);
    Engine::CancellationToken RestartHandshake();
    void ReceiveHandshakeResponse(const std::string& from, Rollback::ByteReader& reader);
    void JoinSession(const std::string& from, Rollback::ByteReader& reader);
    void AddPlayerToRollback(PlayerData player, const std::string& playerId);

    RollbackSession* m_rollbackSession = nullptr;
    RollbackFramePacer* m_framePacedSim = nullptr;
    IHandshakeHandler* m_handshakeHandler = nullptr;
    Room m_room;
    std::vector<std::uint8_t> m_sendBuffer = std::vector<std::uint8_t>(MaxMessageSize);
};

} // namespace Rollback
