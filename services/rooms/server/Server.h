#pragma once

#include "services/rooms/protocol/Messages.h"
#include "services/rooms/server/Matchmaker.h"
#include "services/sockets/Budgets.h"

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>

namespace Engine
{
class ClockSource;
} // namespace Engine

namespace Rooms
{

struct ServerLimits
{
    // What one connection may send per second, and how much of that it may save up for a burst. Bytes that the server
    // sends because of a message count like the message's own. A request for a room costs as much as many messages.
    double m_messageRate = 200;
    double m_messageBurst = 400;
    double m_byteRate = 512 * 1024;
    double m_byteBurst = 2 * 1024 * 1024;
    double m_roomRequestCost = 50;

    // How many connections one address may have, and how many rooms they may make. One more takes the place of the
    // oldest connection that is in no room, or of an empty room. All connections of an address together may send as
    // much as a sixteenth of that number could. Each second so many new ones are let in. All lines of an IPv6 network
    // together get what two may have.
    std::size_t m_perAddress = 256;

    // In bytes, for all rooms and all messages that wait to be sent, and what of it belongs to the rooms and
    // connections of one address. When it is full, empty rooms are removed, and then the slowest readers are
    // disconnected. New rooms get three quarters of it at most. For them, rooms end of the address that keeps the most
    // for each of its connections, as long as that is twice as much as theirs does. New connections get an eighth more,
    // and then the places of the oldest that are in no room.
    std::size_t m_memory = 256 * 1024 * 1024;
    std::size_t m_memoryPerAddress = 16 * 1024 * 1024;

    std::uint8_t m_maxPlayers = 32;
    std::size_t m_nameSize = 128;
    std::size_t m_listedProperties = 8; // And those that a random join asks for.
    std::size_t m_listingSize = 1024;   // Of their names and values, in bytes. No random join finds a room with more.
    std::size_t m_roomPropertiesSize = 256 * 1024;
    std::size_t m_playerPropertiesSize = 16 * 1024;
    std::chrono::seconds m_greeting{5}; // A connection that hasn't sent Hello by then is closed.
    std::chrono::seconds m_silence{10}; // A connection that sends nothing for so long counts as lost.

    // For how long a place or an empty room is kept at most. Who asks for more gets this.
    Milliseconds m_timeToLive = std::chrono::minutes(5);
};

// All rooms and their members. It knows neither sockets nor threads nor the machine's time: its owner passes it the
// messages of each connection, and calls Update now and then. It handles one message after another, and sends all that
// follows from one before it reads the next: so the members of a room hear all events in the same order.
//
// Clients are not trusted. One that breaks the protocol or its limits is disconnected, and nobody else notices more
// than a player who dropped out.
class Server
{
public:
    using ConnectionId = std::uint64_t;

    // Carries notices to the clients. Must not call the server back.
    class Outlet
    {
    public:
        virtual ~Outlet() = default;
        virtual void Send(std::span<const ConnectionId> receivers, std::span<const std::byte> notice) = 0;
        virtual void Close(ConnectionId connection) = 0;
    };

    Server(const Engine::ClockSource& clock, Outlet& outlet, const ServerLimits& limits = {});
    ~Server();

    // An id is never used again. The server ignores connections that it has closed.
    void Opened(ConnectionId id, const std::string& address);
    void Received(ConnectionId id, std::span<const std::byte> request);
    void Lost(ConnectionId id);

    // How many bytes the transport buffers for a connection by now. The server adds what it sends afterwards itself.
    void Holds(ConnectionId id, std::size_t size);

    // For how long a connection lets others go first: the more it has asked for lately, the longer. Newcomers wait for
    // those who play.
    std::chrono::nanoseconds Handicap(ConnectionId id) const;

    // Ends what has outlived its time: held places, empty rooms, silent connections.
    void Update();

private:
    using Memory = MemoryAccounts::Account;
    using Holding = MemoryAccounts::Holding;
    using RoomKey = std::pair<std::string, std::string>; // Application and name.

    std::size_t CountConnections(std::string_view network) const;
    void Serve(Connection& connection, std::span<const std::byte> request);
    bool Charge(Connection& connection, double messages, std::size_t bytes);
    void ChargeTime(Connection& connection, Time spent);
    void Dismiss(Connection& connection, DisconnectCause cause);
    void Forget(Connection& connection);

    bool HasSpaceFor(Address& address, std::size_t size);
    HostedRoom* FindLargestRoom(std::size_t share) const; // Of the address with the largest share above this one.
    void End(HostedRoom& hosted);
    void KeepWithinMemory();
    template<class Condition>
    void RemoveEmptyRooms(Address& address, const Condition& isNeeded); // While the condition is true.

    void Handle(Connection& connection, const Ping& ping);
    void Handle(Connection& connection, Hello& hello);
    void Handle(Connection& connection, JoinRoom& request);
    void Handle(Connection& connection, const LeaveRoom& request);
    void Handle(Connection& connection, const RaiseEvent& request);
    void Handle(Connection& connection, const AskForOtherHost& request);
    void Handle(Connection& connection, const PlayerKick& request);
    void Handle(Connection& connection, const ListRooms& request);
    void Handle(Connection& connection, const WhoIsThere& request);
    void Handle(Connection& connection, PlayerPropertiesChange& request);
    void Handle(Connection& connection, const RoomPropertiesChange& request);
    void Handle(Connection& connection, RoomOptionsChange& request);

    std::optional<ReturnCode> Join(Connection& connection, JoinRoom& request);
    std::optional<ReturnCode> Create(Connection& connection, JoinRoom& request);
    std::optional<ReturnCode> Enter(Connection& connection, HostedRoom& hosted, JoinRoom& request);
    std::optional<ReturnCode> Rejoin(Connection& connection, HostedRoom& hosted, JoinRoom& request);
    void TakeSeat(Connection& connection, HostedRoom& hosted, std::int32_t actorNumber, JoinRoom& request);
    void LeaveSeat(Connection& connection, bool holdPlace);
    void ThrowOut(Connection& connection, DisconnectCause cause, bool holdPlace);
    void DropSilent(HostedRoom& hosted);
    void Vacate(HostedRoom& hosted, std::int32_t actorNumber, bool holdPlace);
    HostedRoom* FindRoom(const Connection& connection, const std::string& name);
    void Remove(HostedRoom& hosted);
    void NoteMembers(HostedRoom& hosted);
    static bool IsSound(const HostedRoom& hosted);
    void ExpireSeats(HostedRoom& hosted);
    bool IsOver(const HostedRoom& hosted) const;
    Milliseconds BoundTimeToLive(Milliseconds time) const;

    static bool IsMasterClient(const Connection& connection);
    static bool IsMasterClient(const Connection& connection, std::uint32_t knownRevision);
    bool TryGrow(
        Connection& connection, Holding& memory, const Properties& properties, const Properties& changes,
        std::size_t limit);

    // Changes the room for the server and all its members alike.
    template<class Change>
    void Announce(HostedRoom& hosted, const Change& change);
    void Send(Connection& connection, const Notice& notice);
    void Count(Connection& connection);
    template<class Predicate>
    void SendTo(const HostedRoom& hosted, const Predicate& isReceiver);

    Time Now() const;

    const Engine::ClockSource& m_clock;
    Outlet& m_outlet;
    const ServerLimits m_limits;
    const Time m_start;

    MemoryAccounts m_memory;
    std::size_t m_sent = 0;   // Bytes, because of the present request.
    Sockets::Budgets m_bytes; // What all connections of an address may send.
    std::map<std::string, std::unique_ptr<Address>, std::less<>> m_addresses;
    std::map<ConnectionId, std::unique_ptr<Connection>> m_connections;
    std::map<RoomKey, std::unique_ptr<HostedRoom>> m_rooms;
    Matchmaker m_matchmaker;
    std::uint64_t m_roomsMade = 0;
    Bytes m_notice; // The buffer of each notice that is sent.
    std::vector<ConnectionId> m_receivers;
};

} // namespace Rooms
