#include "services/rooms/server/Server.h"

#include "engine/time/ClockSource.h"

#include <algorithm>
#include <string_view>

namespace Rooms
{

namespace
{

// Grows with time up to its burst, shrinks by what is taken.
class Allowance
{
public:
    Allowance(double rate, double burst) : m_rate(rate), m_burst(burst), m_left(burst) {}

    bool Take(double amount, std::chrono::nanoseconds now)
    {
        const std::chrono::duration<double> passed = now - m_lastTaken;
        m_lastTaken = now;
        m_left = std::min(m_burst, m_left + passed.count() * m_rate) - amount;
        return m_left >= 0;
    }

private:
    double m_rate;
    double m_burst;
    double m_left;
    std::chrono::nanoseconds m_lastTaken{};
};

std::string_view Describe(ReturnCode code)
{
    switch (code)
    {
    case ReturnCode::InvalidOperation:
        return "The request is not valid";
    case ReturnCode::RoomAlreadyExists:
        return "A room of that name exists already";
    case ReturnCode::RoomFull:
        return "The room is full";
    case ReturnCode::RoomClosed:
        return "The room is closed";
    case ReturnCode::ServerFull:
        return "No more rooms can be made";
    case ReturnCode::RoomNotFound:
        return "The room does not exist";
    case ReturnCode::AlreadyInRoom:
        return "The client is in a room already";
    case ReturnCode::InactiveUserFound:
        return "The user still holds a place in the room";
    case ReturnCode::UserNotFound:
        return "The user holds no place in the room";
    case ReturnCode::ActiveUserFound:
        return "The user is in the room already";
    }
    return {};
}

bool Matches(const Room& room, const Properties& expected)
{
    return std::ranges::all_of(
        expected,
        [&room](const auto& property)
        {
            const auto found = room.m_properties.find(property.first);
            return found != room.m_properties.end() && found->second == property.second &&
                   std::ranges::count(room.m_listedProperties, property.first) > 0;
        });
}

const Player* FindUser(const Room& room, std::string_view userId)
{
    const auto found =
        std::ranges::find_if(room.m_players, [userId](const auto& entry) { return entry.second.m_userId == userId; });
    return found == room.m_players.end() ? nullptr : &found->second;
}

} // namespace

struct Server::Connection
{
    ConnectionId m_id;
    Allowance m_messages;
    Allowance m_bytes;
    Time m_lastHeard;
    bool m_hasGreeted = false;
    std::string m_application{};
    std::string m_userId{};
    std::string m_secret{};
    HostedRoom* m_room = nullptr;
    std::int32_t m_actorNumber = -1;
};

struct Server::Seat
{
    Connection* m_connection; // Null while its player is away.
    std::string m_secret;
    std::uint32_t m_takenAt; // The room's revision.
    Time m_leftAt{};
};

struct Server::HostedRoom
{
    std::uint64_t m_number;
    ConnectionId m_creator;
    Room m_room;
    std::map<std::int32_t, Seat> m_seats{}; // By actor number, one for each player.
    std::int32_t m_lastActorNumber = 0;
    std::uint32_t m_masterClientSince = 0; // The room's revision.
    Time m_emptySince{};
};

Server::Server(const Engine::ClockSource& clock, Outlet& outlet, const ServerLimits& limits)
    : m_clock(clock),
      m_outlet(outlet),
      m_limits(limits),
      m_start(clock.Monotonic())
{
}

Server::~Server() = default;

Server::Time Server::Now() const
{
    return m_clock.Monotonic() - m_start;
}

void Server::Opened(ConnectionId id)
{
    m_connections.emplace(
        id, std::make_unique<Connection>(Connection{
                .m_id = id,
                .m_messages{m_limits.m_messageRate, m_limits.m_messageBurst},
                .m_bytes{m_limits.m_byteRate, m_limits.m_byteBurst},
                .m_lastHeard = Now()}));
}

void Server::Received(ConnectionId id, std::span<const std::byte> message)
{
    const auto found = m_connections.find(id);
    if (found == m_connections.end())
        return;
    Connection& connection = *found->second;
    connection.m_lastHeard = Now();
    if (!connection.m_messages.Take(1, Now()) || !connection.m_bytes.Take(double(message.size()), Now()))
        return Dismiss(connection, DisconnectCause::DisconnectByOperationLimit);

    std::optional<Request> request;
    if (message.size() <= MaxRequestSize)
        request = DecodeRequest(message);
    const bool isGreeting =
        request && (std::holds_alternative<Ping>(*request) || std::holds_alternative<Hello>(*request));
    if (!request || !(connection.m_hasGreeted || isGreeting))
        return Dismiss(connection, DisconnectCause::DisconnectByServerLogic);
    std::visit([&](auto& content) { Handle(connection, content); }, *request);
}

void Server::Lost(ConnectionId id)
{
    if (const auto found = m_connections.find(id); found != m_connections.end())
        Forget(*found->second);
}

void Server::Update()
{
    std::vector<Connection*> silent;
    for (const auto& [id, connection] : m_connections)
        if (connection->m_lastHeard + m_limits.m_silence < Now())
            silent.push_back(connection.get());
    for (Connection* connection : silent)
        Dismiss(*connection, DisconnectCause::ServerTimeout);
    ExpireRooms();
}

void Server::Dismiss(Connection& connection, DisconnectCause cause)
{
    Send(connection, Goodbye{cause});
    m_outlet.Close(connection.m_id);
    Forget(connection);
}

void Server::Forget(Connection& connection)
{
    if (connection.m_room)
        LeaveSeat(connection, true);
    m_connections.erase(connection.m_id);
}

void Server::Handle(Connection& connection, const Ping& ping)
{
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(Now());
    Send(connection, Pong{ping.m_number, 1 + time.count()});
}

void Server::Handle(Connection& connection, Hello& hello)
{
    const std::size_t longest = std::max({hello.m_application.size(), hello.m_userId.size(), hello.m_secret.size()});
    if (connection.m_hasGreeted || hello.m_protocolVersion != ProtocolVersion || longest > m_limits.m_nameSize)
        return Dismiss(connection, DisconnectCause::DisconnectByServerLogic);
    connection.m_hasGreeted = true;
    connection.m_application = std::move(hello.m_application);
    connection.m_userId = std::move(hello.m_userId);
    connection.m_secret = std::move(hello.m_secret);
    Send(connection, Welcome{});
}

void Server::Handle(Connection& connection, JoinRoom& request)
{
    ExpireRooms();
    if (const std::optional<ReturnCode> refusal = Join(connection, request))
        Send(connection, JoinFailed{request.m_kind, *refusal, std::string(Describe(*refusal))});
}

std::optional<ReturnCode> Server::Join(Connection& connection, JoinRoom& request)
{
    if (connection.m_room)
        return ReturnCode::AlreadyInRoom;
    if (EncodedSize(request.m_playerProperties) > m_limits.m_playerPropertiesSize)
        return ReturnCode::InvalidOperation;

    const auto named = m_rooms.find({connection.m_application, request.m_name});
    HostedRoom* hosted = named == m_rooms.end() ? nullptr : named->second.get();
    switch (request.m_kind)
    {
    case JoinKind::Join:
        return hosted ? Enter(connection, *hosted, request) : ReturnCode::RoomNotFound;
    case JoinKind::Rejoin:
        return hosted ? Rejoin(connection, *hosted, request) : ReturnCode::RoomNotFound;
    case JoinKind::JoinOrCreate:
        return hosted ? Enter(connection, *hosted, request) : Create(connection, request);
    case JoinKind::RandomOrCreate:
        if (HostedRoom* match = FindMatch(connection, request.m_expected))
            return Enter(connection, *match, request);
        [[fallthrough]];
    case JoinKind::Create:
        return hosted ? ReturnCode::RoomAlreadyExists : Create(connection, request);
    }
    return ReturnCode::InvalidOperation;
}

// The oldest room that fits, so that rooms fill up.
Server::HostedRoom* Server::FindMatch(const Connection& connection, const Properties& expected) const
{
    HostedRoom* oldest = nullptr;
    for (const auto& [key, hosted] : m_rooms)
    {
        const Room& room = hosted->m_room;
        if (key.first == connection.m_application && room.m_isOpen && room.m_isVisible &&
            room.m_players.size() < room.m_maxPlayers && (!oldest || hosted->m_number < oldest->m_number) &&
            Matches(room, expected) && !FindUser(room, connection.m_userId))
            oldest = hosted.get();
    }
    return oldest;
}

std::optional<ReturnCode> Server::Create(Connection& connection, JoinRoom& request)
{
    RoomOptions& options = request.m_options;
    if (request.m_name.empty() || request.m_name.size() > m_limits.m_nameSize || options.m_maxPlayers == 0 ||
        options.m_maxPlayers > m_limits.m_maxPlayers ||
        EncodedSize(options.m_properties) > m_limits.m_roomPropertiesSize)
        return ReturnCode::InvalidOperation;
    const auto isOwn = [&connection](const auto& entry) { return entry.second->m_creator == connection.m_id; };
    if (std::size_t(std::ranges::count_if(m_rooms, isOwn)) >= m_limits.m_rooms)
        return ReturnCode::ServerFull;

    Room room;
    static_cast<RoomOptions&>(room) = std::move(options);
    room.m_name = request.m_name;
    room.m_playerTimeToLive = BoundTimeToLive(room.m_playerTimeToLive);
    room.m_emptyRoomTimeToLive = BoundTimeToLive(room.m_emptyRoomTimeToLive);
    const auto [entry, isNew] = m_rooms.emplace(
        RoomKey(connection.m_application, request.m_name),
        std::make_unique<HostedRoom>(HostedRoom{++m_roomsMade, connection.m_id, std::move(room)}));
    TakeSeat(connection, *entry->second, ++entry->second->m_lastActorNumber, request);
    return std::nullopt;
}

std::optional<ReturnCode> Server::Enter(Connection& connection, HostedRoom& hosted, JoinRoom& request)
{
    const Room& room = hosted.m_room;
    if (const Player* player = FindUser(room, connection.m_userId))
        return player->m_isInactive ? ReturnCode::InactiveUserFound : ReturnCode::ActiveUserFound;
    if (!room.m_isOpen)
        return ReturnCode::RoomClosed;
    if (room.m_players.size() >= room.m_maxPlayers)
        return ReturnCode::RoomFull;
    TakeSeat(connection, hosted, ++hosted.m_lastActorNumber, request);
    return std::nullopt;
}

std::optional<ReturnCode> Server::Rejoin(Connection& connection, HostedRoom& hosted, JoinRoom& request)
{
    const Player* player = FindUser(hosted.m_room, connection.m_userId);
    if (!player || hosted.m_seats.at(player->m_actorNumber).m_secret != connection.m_secret)
        return ReturnCode::UserNotFound;

    // A client often notices a dead connection before the server does.
    const std::int32_t actorNumber = player->m_actorNumber;
    if (Connection* previous = hosted.m_seats.at(actorNumber).m_connection)
        Dismiss(*previous, DisconnectCause::DisconnectByServerLogic);
    if (!hosted.m_seats.contains(actorNumber))
        return ReturnCode::UserNotFound;
    TakeSeat(connection, hosted, actorNumber, request);
    return std::nullopt;
}

void Server::TakeSeat(Connection& connection, HostedRoom& hosted, std::int32_t actorNumber, JoinRoom& request)
{
    const bool hasRejoined = hosted.m_seats.contains(actorNumber);
    Announce(hosted, PlayerEntered{{actorNumber, connection.m_userId, false, hasRejoined, request.m_playerProperties}});
    hosted.m_seats.insert_or_assign(actorNumber, Seat{&connection, connection.m_secret, hosted.m_room.m_revision});
    connection.m_room = &hosted;
    connection.m_actorNumber = actorNumber;
    const bool isCreated = actorNumber == 1 && !hasRejoined;
    Send(connection, RoomJoined{hosted.m_room, actorNumber, isCreated});
}

void Server::LeaveSeat(Connection& connection, bool holdPlace)
{
    HostedRoom& hosted = *std::exchange(connection.m_room, nullptr);
    Vacate(hosted, connection.m_actorNumber, holdPlace && hosted.m_room.m_playerTimeToLive > Milliseconds(0));
}

void Server::Vacate(HostedRoom& hosted, std::int32_t actorNumber, bool holdPlace)
{
    if (holdPlace)
    {
        Seat& seat = hosted.m_seats.at(actorNumber);
        seat.m_connection = nullptr;
        seat.m_leftAt = Now();
    }
    else
    {
        hosted.m_seats.erase(actorNumber);
        hosted.m_emptySince = Now();
    }
    Announce(hosted, PlayerLeft{actorNumber, holdPlace});
}

void Server::ExpireRooms()
{
    for (const auto& [key, hosted] : m_rooms)
        for (auto next = hosted->m_seats.begin(); next != hosted->m_seats.end();)
        {
            const auto& [actorNumber, seat] = *next++;
            if (!seat.m_connection && seat.m_leftAt + hosted->m_room.m_playerTimeToLive <= Now())
                Vacate(*hosted, actorNumber, false);
        }
    std::erase_if(
        m_rooms,
        [this](const auto& entry)
        {
            const HostedRoom& hosted = *entry.second;
            return hosted.m_seats.empty() && hosted.m_emptySince + hosted.m_room.m_emptyRoomTimeToLive <= Now();
        });
}

void Server::Handle(Connection& connection, const LeaveRoom& request)
{
    if (!connection.m_room)
        return;
    LeaveSeat(connection, request.m_becomeInactive);
    Send(connection, RoomLeft{});
}

void Server::Handle(Connection& connection, const RaiseEvent& request)
{
    if (!connection.m_room)
        return;
    const auto& [receivers, targets] = request.m_options;
    const std::int32_t sender = connection.m_actorNumber;
    const HostedRoom& hosted = *connection.m_room;
    const std::int32_t masterClient = hosted.m_room.m_masterClientId;
    const std::uint32_t revision = request.m_knownRevision;
    const bool isFromMasterClient = sender == masterClient && revision >= hosted.m_masterClientSince;
    Encode(RoomEvent{sender, request.m_code, request.m_content, isFromMasterClient}, m_notice);
    for (const auto& [actorNumber, seat] : hosted.m_seats)
    {
        const bool isTarget = revision >= seat.m_takenAt && std::ranges::count(targets, actorNumber) > 0;
        const bool isReceiver = !targets.empty()                           ? isTarget
                                : receivers == ReceiverGroup::Others       ? actorNumber != sender
                                : receivers == ReceiverGroup::MasterClient ? actorNumber == masterClient
                                                                           : true;
        if (isReceiver && seat.m_connection)
            m_outlet.Send(seat.m_connection->m_id, m_notice);
    }
}

void Server::Handle(Connection& connection, const MasterClientChange& request)
{
    if (connection.m_room && connection.m_room->m_room.IsActive(request.m_actorNumber))
        Announce(*connection.m_room, request);
}

void Server::Handle(Connection& connection, PlayerPropertiesChange& request)
{
    if (!connection.m_room)
        return;
    request.m_actorNumber = connection.m_actorNumber; // Nobody speaks for another.
    const Properties& properties = connection.m_room->m_room.FindPlayer(request.m_actorNumber)->m_properties;
    if (Fits(connection, properties, request.m_properties, m_limits.m_playerPropertiesSize))
        Announce(*connection.m_room, request);
}

void Server::Handle(Connection& connection, const RoomPropertiesChange& request)
{
    if (!connection.m_room)
        return;
    const Properties& properties = connection.m_room->m_room.m_properties;
    if (Fits(connection, properties, request.m_properties, m_limits.m_roomPropertiesSize))
        Announce(*connection.m_room, request);
}

void Server::Handle(Connection& connection, RoomOptionsChange& request)
{
    if (!connection.m_room)
        return;
    for (std::optional<Milliseconds>* time : {&request.m_playerTimeToLive, &request.m_emptyRoomTimeToLive})
        if (*time)
            *time = BoundTimeToLive(**time);
    Announce(*connection.m_room, request);
}

// Counts a replaced property twice, so limits are set with that in mind.
bool Server::Fits(
    const Connection& connection, const Properties& properties, const Properties& changes, std::size_t limit)
{
    const bool fits = EncodedSize(properties) + EncodedSize(changes) <= limit;
    if (!fits)
        Send(connection, ErrorInfo{"The properties are too large"});
    return fits;
}

Milliseconds Server::BoundTimeToLive(Milliseconds time) const
{
    return std::clamp(time, Milliseconds(0), m_limits.m_timeToLive);
}

template<class Change>
void Server::Announce(HostedRoom& hosted, const Change& change)
{
    const std::int32_t masterClient = hosted.m_room.m_masterClientId;
    hosted.m_room.Apply(change);
    if (hosted.m_room.m_masterClientId != masterClient)
        hosted.m_masterClientSince = hosted.m_room.m_revision;
    Encode(Notice(change), m_notice);
    for (const auto& [actorNumber, seat] : hosted.m_seats)
        if (seat.m_connection)
            m_outlet.Send(seat.m_connection->m_id, m_notice);
}

void Server::Send(const Connection& connection, const Notice& notice)
{
    Encode(notice, m_notice);
    m_outlet.Send(connection.m_id, m_notice);
}

} // namespace Rooms
