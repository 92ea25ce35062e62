#pragma once

#include "services/rooms/protocol/Messages.h"

#include <chrono>
#include <map>
#include <memory>
#include <string>
#include <utility>

namespace Engine
{
class ClockSource;
} // namespace Engine

namespace Rooms
{

// What one connection may ask of the server.
struct ServerLimits
{
    // Per second, and how much may be saved up for a burst.
    double m_messageRate = 200;
    double m_messageBurst = 400;
    double m_byteRate = 256 * 1024;
    double m_byteBurst = 1024 * 1024;

    std::size_t m_rooms = 8; // Made by it and still there.
    std::uint8_t m_maxPlayers = 32;
    std::size_t m_nameSize = 128;
    std::size_t m_roomPropertiesSize = 256 * 1024;
    std::size_t m_playerPropertiesSize = 16 * 1024;
    Milliseconds m_timeToLive = std::chrono::minutes(5);
    std::chrono::seconds m_silence{10}; // Then it counts as lost.
};

// All rooms and who is in them. It knows neither sockets nor threads nor the machine's time: whoever runs it hands it
// the messages of each connection and lets it look at the clock now and then. Each message is done with, and its
// consequences sent, before the next: that alone is the order of events in every room.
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
        virtual void Send(ConnectionId connection, std::span<const std::byte> notice) = 0;
        virtual void Close(ConnectionId connection) = 0;
    };

    Server(const Engine::ClockSource& clock, Outlet& outlet, const ServerLimits& limits = {});
    ~Server();

    // Ids are never used again. Those that the server closed are ignored.
    void Opened(ConnectionId id);
    void Received(ConnectionId id, std::span<const std::byte> request);
    void Lost(ConnectionId id);

    // Ends what has outlived its time: held places, empty rooms, silent connections.
    void Update();

private:
    using Time = std::chrono::nanoseconds;
    struct Connection;
    struct Seat;
    struct HostedRoom;
    using RoomKey = std::pair<std::string, std::string>; // Application and name.

    void Dismiss(Connection& connection, DisconnectCause cause);
    void Forget(Connection& connection);

    void Handle(Connection& connection, const Ping& ping);
    void Handle(Connection& connection, Hello& hello);
    void Handle(Connection& connection, JoinRoom& request);
    void Handle(Connection& connection, const LeaveRoom& request);
    void Handle(Connection& connection, const RaiseEvent& request);
    void Handle(Connection& connection, const MasterClientChange& request);
    void Handle(Connection& connection, PlayerPropertiesChange& request);
    void Handle(Connection& connection, const RoomPropertiesChange& request);
    void Handle(Connection& connection, RoomOptionsChange& request);

    std::optional<ReturnCode> Join(Connection& connection, JoinRoom& request);
    std::optional<ReturnCode> Create(Connection& connection, JoinRoom& request);
    std::optional<ReturnCode> Enter(Connection& connection, HostedRoom& hosted, JoinRoom& request);
    std::optional<ReturnCode> Rejoin(Connection& connection, HostedRoom& hosted, JoinRoom& request);
    void TakeSeat(Connection& connection, HostedRoom& hosted, std::int32_t actorNumber, JoinRoom& request);
    void LeaveSeat(Connection& connection, bool holdPlace);
    void Vacate(HostedRoom& hosted, std::int32_t actorNumber, bool holdPlace);
    HostedRoom* FindMatch(const Connection& connection, const Properties& expected) const;
    Milliseconds BoundTimeToLive(Milliseconds time) const;
    bool Fits(const Connection& connection, const Properties& properties, const Properties& changes, std::size_t limit);
    void ExpireRooms();

    // Changes the room for the server and all its members alike.
    template<class Change>
    void Announce(HostedRoom& hosted, const Change& change);
    void Send(const Connection& connection, const Notice& notice);

    Time Now() const;

    const Engine::ClockSource& m_clock;
    Outlet& m_outlet;
    const ServerLimits m_limits;
    const Time m_start;
    std::map<ConnectionId, std::unique_ptr<Connection>> m_connections;
    std::map<RoomKey, std::unique_ptr<HostedRoom>> m_rooms;
    std::uint64_t m_roomsMade = 0;
    Bytes m_notice; // Written over and over.
};

} // namespace Rooms
