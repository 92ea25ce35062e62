#pragma once

#include "services/rooms/client/Receiver.h"
#include "services/rooms/client/ServerClock.h"
#include "services/rooms/transport/Link.h"

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine
{
class ClockSource;
} // namespace Engine

namespace Rooms
{

struct Region
{
    std::string m_token;
    std::string m_address; // As the connector takes it.
};

struct ConnectionSettings
{
    std::string m_applicationId;
    std::string m_applicationVersion; // Versions don't meet each other's rooms.
    std::vector<Region> m_regions;
    std::string m_fixedRegion{}; // Its token; empty for the nearest region.

    // Proves that a held place is this user's. A secret that the device keeps lets the user return after the process
    // died; without one the client makes its own.
    std::string m_userSecret{};
};

// A player's way into rooms: connect, ask for a room, and then share events and properties with its members.
//
// Everything happens within Service, called once a frame. Requests only say whether they were accepted; what becomes of
// them, and all other news, reaches the receivers during Service, each piece in the order of their registration. The
// room changes only there too, and in the same order for all its members, one's own changes included.
class Client
{
public:
    // The clock has to outlive the client.
    Client(Connector connector, const Engine::ClockSource& clock);
    ~Client();

    void AddReceiver(Receiver& receiver);
    void RemoveReceiver(Receiver& receiver);
    void Service();

    static std::string MakeSecret(); // For the connection's settings.

    // The local user, from the next connection on.
    void SetUserId(std::string userId) { m_self.m_userId = std::move(userId); }
    void SetDisconnectTimeout(std::chrono::milliseconds time) { m_disconnectTimeout = time; }

    bool Connect(const ConnectionSettings& settings);
    // Leaves the present region, if any, which reports a disconnection without a cause. Not from within a room.
    bool ConnectToRegionMaster(std::string_view token);
    // Back into the last room after a lost connection.
    bool ReconnectAndRejoin();
    // Receivers hear the same cause. While a connection is being lost already, its own cause stands.
    void Disconnect(DisconnectCause cause);

    // Never into the avoided rooms.
    bool JoinRandomOrCreateRoom(
        const Properties& expected, std::string_view name, const RoomOptions& options,
        const std::vector<std::string>& avoided = {});
    bool CreateRoom(std::string_view name, const RoomOptions& options);
    bool JoinOrCreateRoom(std::string_view name, const RoomOptions& options);
    bool JoinRoom(std::string_view name);
    bool RejoinRoom(std::string_view name);
    bool LeaveRoom(bool becomeInactive = false); // The next news of the room is that it is left.

    // Asks for the rooms that anybody may find.
    bool ListRooms() { return IsConnected() && Send(Rooms::ListRooms()); }

    // Events arrive reliably and in one order for the whole room.
    bool RaiseEvent(std::uint8_t code, EventContent content, const EventOptions& options = {});

    bool SetRoomProperties(const Properties& changes);
    bool SetRoomOptions(const RoomOptionsChange& change);
    // Whoever has gone silent, the host included, is out then, and has to come back.
    bool AskWhoIsThere() { return SendInRoom(WhoIsThere()); }
    // The server names another one when most members ask at a time.
    bool AskForOtherHost() { return SendInRoom(Rooms::AskForOtherHost()); }
    // Only the host may throw players out. An inactive one may return.
    bool KickPlayer(std::int32_t actorNumber, DisconnectCause cause, bool becomeInactive = false);
    // Outside a room too: they are taken along into the next one.
    bool SetPlayerProperties(const Properties& changes);

    // On a master server or in a room.
    bool IsConnected() const { return m_state == State::Ready && !m_ending; }
    const Room* CurrentRoom() const { return m_room ? &*m_room : nullptr; }
    const Player& LocalPlayer() const;
    bool IsMasterClient() const { return m_room && m_room->m_masterClientId == m_localActorNumber; }

    // The present region or the last one.
    const std::string& CurrentRegion() const { return m_region; }
    // Empty until a connection without a fixed region has found it.
    const std::string& BestRegion() const { return m_bestRegion; }
    const std::string& RegionPingSummary() const { return m_regionPingSummary; }

    // The server's clock in milliseconds, equal for all its clients; 0 while unknown. It does not wrap.
    std::int64_t ServerTime() const;
    bool FetchServerTime();
    // The last measured one, or longer if an answer has been due for longer.
    std::chrono::milliseconds RoundTripTime() const;
    // Nothing comes in, not even answers: the network fails, perhaps only for a moment.
    bool IsSilent() const;

private:
    using Time = std::chrono::nanoseconds;

    enum class State
    {
        Disconnected,
        FindingRegion,
        Greeting,
        Ready
    };

    // A region that may turn out to be the nearest.
    struct Candidate
    {
        Region m_region;
        std::unique_ptr<Link> m_link;
        std::optional<Time> m_pinged{};
    };

    struct Destination
    {
        std::string m_region; // Empty for the nearest.
        bool m_isRejoining = false;
    };

    bool CanConnect() const { return !m_next && (m_state == State::Disconnected || m_ending); }
    void StartConnecting();
    void FindRegion();
    void EnterRegion(Candidate& nearest, const Pong& pong);
    void ServiceLink();
    void FinishDisconnecting();

    void Handle(const Pong& pong);
    void Handle(const Welcome& welcome);
    void Handle(const Goodbye& goodbye);
    void Handle(const ErrorInfo& error);
    void Handle(const JoinFailed& failure);
    void Handle(RoomJoined& joined);
    void Handle(const RoomLeft& left);
    void Handle(const Kicked& kicked);
    void Handle(const RoomList& list);
    template<class RoomNotice>
    void Handle(const RoomNotice& notice);

    void HandleInRoom(const RoomEvent& event);
    void HandleInRoom(const PlayerEntered& change);
    void HandleInRoom(const PlayerLeft& change);
    void HandleInRoom(const PlayerPropertiesChange& change);
    void HandleInRoom(const RoomPropertiesChange& change);
    void HandleInRoom(const auto& otherChange) { Apply(otherChange); }
    void Apply(const auto& change);

    bool RequestRoom(
        JoinKind kind, std::string_view name, const RoomOptions& options = {}, const Properties& expected = {},
        const std::vector<std::string>& avoided = {});
    bool SendInRoom(const Request& request);
    bool Send(const Request& request);
    void SendPing();
    void TakeAnswer(Time pinged, const Pong& pong);

    template<class... Parameters, class... Arguments>
    void Notify(void (Receiver::*notification)(Parameters...), const Arguments&... arguments);

    Connector m_connector;
    const Engine::ClockSource& m_clock;
    std::vector<Receiver*> m_receivers; // Null where one was removed.
    Bytes m_incoming;                   // The message being handled: events refer to it.
    Bytes m_outgoing;                   // Written over and over.

    const std::string m_ownSecret;
    ConnectionSettings m_settings;
    State m_state = State::Disconnected;
    std::optional<DisconnectCause> m_ending; // The connection ends at the next chance in Service...
    std::optional<Destination> m_next;       // ...and then one to here begins.
    Destination m_destination;
    std::vector<Candidate> m_candidates;
    std::unique_ptr<Link> m_link;
    std::string m_region;
    std::string m_bestRegion;
    std::string m_regionPingSummary;

    Player m_self; // Outside rooms, and what the next room hears first.
    std::optional<Room> m_room;
    std::int32_t m_localActorNumber = -1;
    std::string m_lastRoomName;
    bool m_isJoining = false;
    bool m_isLeaving = false;

    ServerClock m_serverClock;
    Time m_roundTrip{};
    std::uint32_t m_pingNumber = 0;
    std::optional<Time> m_pinged; // When the ping was sent that has no answer yet.
    Time m_lastPing{};
    Time m_lastService{};
    Time m_silence{}; // Since the last notice.
    Time m_disconnectTimeout = std::chrono::seconds(10);
};

} // namespace Rooms
