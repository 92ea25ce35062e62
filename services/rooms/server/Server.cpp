#include "services/rooms/server/Server.h"

#include "engine/time/ClockSource.h"
#include "services/rooms/protocol/Codec.h"
#include "services/rooms/server/HostElection.h"
#include "services/sockets/Origin.h"

#include <algorithm>
#include <cassert>
#include <functional>
#include <string_view>

namespace Rooms
{

namespace
{

constexpr std::size_t PropertySize = 128;

std::size_t SizeOf(const Properties::value_type& property)
{
    const auto sizeOf = [](const auto& value) -> std::size_t
    {
        if constexpr (requires { value.size(); })
            return value.size();
        return 0;
    };
    return PropertySize + property.first.size() + std::visit(sizeOf, property.second);
}

std::size_t SizeAfter(std::size_t size, const Properties& properties, const Properties& changes)
{
    for (const auto& change : changes)
    {
        size += SizeOf(change);
        if (const auto replaced = properties.find(change.first); replaced != properties.end())
            size -= SizeOf(*replaced);
    }
    return size;
}

std::size_t SizeOf(const Properties& properties)
{
    return SizeAfter(0, {}, properties);
}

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

// So many of an address may send as much as they can, at a time.
double BusyConnections(const ServerLimits& limits)
{
    return std::max(1.0, double(limits.m_perAddress) / 16);
}

// The oldest connection that is in no room. A newcomer at least is in none.
Connection& FindOldestIdle(const auto& connections)
{
    return *std::ranges::find_if(connections, [](const auto& entry) { return !entry.second->m_room; })->second;
}

} // namespace

Server::Server(const Engine::ClockSource& clock, Outlet& outlet, const ServerLimits& limits)
    : m_clock(clock),
      m_outlet(outlet),
      m_limits(limits),
      m_start(clock.Monotonic()),
      m_memory(limits.m_memory, limits.m_memoryPerAddress),
      m_bytes({limits.m_byteRate * BusyConnections(limits), limits.m_byteBurst * BusyConnections(limits)}),
      m_matchmaker(limits.m_listingSize)
{
}

Server::~Server() = default;

Time Server::Now() const
{
    return m_clock.Monotonic() - m_start;
}

void Server::Opened(ConnectionId id, const std::string& addressName)
{
    const auto [entry, isNew] = m_addresses.try_emplace(addressName);
    if (isNew)
        entry->second = std::make_unique<Address>(Address{addressName});
    Address& address = *entry->second;
    auto opened = std::make_unique<Connection>(Connection{
        .m_id = id,
        .m_address = address,
        .m_messages{m_limits.m_messageRate, m_limits.m_messageBurst},
        .m_bytes{m_limits.m_byteRate, m_limits.m_byteBurst},
        .m_counted = Holding(m_memory, address.m_memory, &Memory::m_connections, 1),
        .m_waiting = Holding(m_memory, address.m_memory, &Memory::m_messages, 0),
        .m_openedAt = Now(),
        .m_lastHeard = Now()});
    address.m_connections.emplace(id, opened.get());
    m_connections.emplace(id, std::move(opened));

    // Who only connects never ends somebody's match, nor keeps others from one.
    if (address.m_connections.size() > m_limits.m_perAddress ||
        CountConnections(Sockets::NetworkOf(addressName)) > Sockets::BusyLines * m_limits.m_perAddress)
        Dismiss(FindOldestIdle(address.m_connections), DisconnectCause::MaxCcuReached);
    else if (!m_memory.HasSpaceForConnections())
        Dismiss(FindOldestIdle(m_connections), DisconnectCause::MaxCcuReached);
}

std::size_t Server::CountConnections(std::string_view network) const
{
    std::size_t count = 0;
    for (auto line = m_addresses.lower_bound(network);
         line != m_addresses.end() && Sockets::NetworkOf(line->first) == network; ++line)
        count += line->second->m_connections.size();
    return count;
}

void Server::Received(ConnectionId id, std::span<const std::byte> message)
{
    const auto found = m_connections.find(id);
    if (found == m_connections.end())
        return;
    Connection& connection = *found->second;
    const Address& address = connection.m_address;
    const Time begin = Now();
    connection.m_lastHeard = begin;
    m_sent = 0;
    Serve(connection, message);
    if (m_connections.contains(id))
    {
        Charge(connection, 0, m_sent);
        ChargeTime(connection, Now() - begin);
    }
    if (m_memory.HoldsTooMuch(address.m_memory))
        KeepWithinMemory();
}

void Server::Serve(Connection& connection, std::span<const std::byte> message)
{
    if (!Charge(connection, 1, message.size()))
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

bool Server::Charge(Connection& connection, double messages, std::size_t bytes)
{
    const bool hasMessages = connection.m_messages.Take(messages, Now());
    const bool hasBytes = connection.m_bytes.Take(double(bytes), Now());
    const Time wait = m_bytes.Charge(connection.m_address.m_name, double(bytes), Now());
    return wait == Time::zero() && hasMessages && hasBytes;
}

void Server::ChargeTime(Connection& connection, Time spent)
{
    constexpr Time Longest = std::chrono::microseconds(50); // The machine may have had others to serve.
    connection.m_time.Take(std::chrono::duration<double>(std::min(spent, Longest)).count(), Now());
}

void Server::Lost(ConnectionId id)
{
    if (const auto found = m_connections.find(id); found != m_connections.end())
        Forget(*found->second);
}

void Server::Holds(ConnectionId id, std::size_t size)
{
    if (const auto found = m_connections.find(id); found != m_connections.end())
        found->second->m_waiting.Resize(size);
}

std::chrono::nanoseconds Server::Handicap(ConnectionId id) const
{
    const auto found = m_connections.find(id);
    if (found == m_connections.end())
        return {};
    constexpr auto New = std::chrono::seconds(1);
    const Connection& connection = *found->second;
    const Time now = Now();
    return std::max(
        {connection.m_openedAt + New - now, connection.m_messages.TimeUntil(m_limits.m_messageBurst, now),
         connection.m_bytes.TimeUntil(m_limits.m_byteBurst, now), connection.m_time.TimeUntil(0, now)});
}

void Server::Update()
{
    std::vector<Connection*> silent;
    for (const auto& [id, connection] : m_connections)
        if (connection->m_lastHeard + m_limits.m_silence < Now() ||
            (!connection->m_hasGreeted && connection->m_openedAt + m_limits.m_greeting < Now()))
            silent.push_back(connection.get());
    for (Connection* connection : silent)
        Dismiss(*connection, DisconnectCause::ServerTimeout);

    for (auto next = m_rooms.begin(); next != m_rooms.end();)
    {
        HostedRoom& hosted = *next++->second;
        ExpireSeats(hosted);
        if (IsOver(hosted))
            Remove(hosted);
        else
            m_matchmaker.Update(hosted, Now());
    }
    assert(std::ranges::all_of(m_rooms, [](const auto& entry) { return IsSound(*entry.second); }));
    m_matchmaker.Forget(Now());
    const auto isUnused = [](const Address& address)
    { return address.m_memory.m_connections + address.m_memory.m_rooms == 0; };
    std::erase_if(m_addresses, [&](const auto& entry) { return isUnused(*entry.second); });
    KeepWithinMemory();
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
    connection.m_address.m_connections.erase(connection.m_id);
    m_connections.erase(connection.m_id);
}

// Memory

bool Server::HasSpaceFor(Address& address, std::size_t size)
{
    const auto isFull = [&] { return !m_memory.HasSpace(size); };
    const auto isAddressFull = [&] { return !m_memory.HasSpace(address.m_memory, size); };
    RemoveEmptyRooms(address, isAddressFull);
    if (isFull())
        for (const auto& [name, maker] : m_addresses)
            RemoveEmptyRooms(*maker, isFull);
    while (isFull() && !isAddressFull())
    {
        // Twice as much, or equals would throw each other out.
        HostedRoom* largest = FindLargestRoom(2 * address.m_memory.ShareOfRooms(size));
        if (!largest)
            return false;
        End(*largest);
    }
    return !isAddressFull();
}

HostedRoom* Server::FindLargestRoom(std::size_t share) const
{
    const Address* greediest = nullptr;
    for (const auto& [name, address] : m_addresses)
        if (!address->m_rooms.empty() && address->m_memory.ShareOfRooms() > share)
        {
            greediest = address.get();
            share = address->m_memory.ShareOfRooms();
        }
    if (!greediest)
        return nullptr;
    const auto sizeOf = [](const auto& entry)
    {
        std::size_t size = entry.second->m_memory.Size();
        for (const auto& [actorNumber, seat] : entry.second->m_seats)
            size += seat.m_memory.Size();
        return size;
    };
    return std::ranges::max_element(greediest->m_rooms, {}, sizeOf)->second;
}

void Server::End(HostedRoom& hosted)
{
    std::vector<Connection*> members;
    for (const auto& [actorNumber, seat] : hosted.m_seats)
        if (seat.m_connection)
            members.push_back(seat.m_connection);
    for (Connection* member : members)
        Dismiss(*member, DisconnectCause::MaxCcuReached);
    Remove(hosted);
}

// Frees a sixteenth, or each message would bring the next search.
void Server::KeepWithinMemory()
{
    for (const auto& [name, address] : m_addresses)
        if (m_memory.HoldsTooMuch(address->m_memory))
            RemoveEmptyRooms(*address, [&] { return m_memory.HoldsTooMuch(address->m_memory, 15); });
    std::vector<Connection*> slowest;
    for (const auto& [id, connection] : m_connections)
        if (m_memory.HoldsTooMuch(connection->m_address.m_memory))
            slowest.push_back(connection.get());
    std::ranges::stable_sort(slowest, std::greater(), [](const Connection* each) { return each->m_waiting.Size(); });
    for (Connection* connection : slowest)
        if (m_memory.HoldsTooMuch(connection->m_address.m_memory, 15))
            Dismiss(*connection, DisconnectCause::ServerTimeout);
}

// Players who have dropped out lose the places that these rooms hold for them.
template<class Condition>
void Server::RemoveEmptyRooms(Address& address, const Condition& isNeeded)
{
    while (!address.m_rooms.empty() && !address.m_rooms.begin()->first && isNeeded())
        Remove(*address.m_rooms.begin()->second);
}

// Requests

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
    Charge(connection, m_limits.m_roomRequestCost, 0);
    if (const std::optional<ReturnCode> refusal = Join(connection, request))
        Send(connection, JoinFailed{request.m_kind, *refusal, std::string(Describe(*refusal))});
}

std::optional<ReturnCode> Server::Join(Connection& connection, JoinRoom& request)
{
    if (connection.m_room)
        return ReturnCode::AlreadyInRoom;
    const std::size_t size = SizeOf(request.m_playerProperties);
    if (size > m_limits.m_playerPropertiesSize || request.m_expected.size() > m_limits.m_listedProperties)
        return ReturnCode::InvalidOperation;
    if (request.m_kind != JoinKind::Rejoin && !HasSpaceFor(connection.m_address, size))
        return ReturnCode::ServerFull;

    HostedRoom* hosted = FindRoom(connection, request.m_name);
    switch (request.m_kind)
    {
    case JoinKind::Join:
        return hosted ? Enter(connection, *hosted, request) : ReturnCode::RoomNotFound;
    case JoinKind::Rejoin: // Who has no place in a room doesn't learn whether there is one.
        return hosted ? Rejoin(connection, *hosted, request) : ReturnCode::UserNotFound;
    case JoinKind::JoinOrCreate:
        return hosted ? Enter(connection, *hosted, request) : Create(connection, request);
    case JoinKind::RandomOrCreate:
        if (HostedRoom* match = m_matchmaker.Find(connection, request))
            return Enter(connection, *match, request);
        [[fallthrough]];
    case JoinKind::Create:
        return hosted ? ReturnCode::RoomAlreadyExists : Create(connection, request);
    }
    return ReturnCode::InvalidOperation;
}

HostedRoom* Server::FindRoom(const Connection& connection, const std::string& name)
{
    const auto named = m_rooms.find({connection.m_application, name});
    if (named == m_rooms.end())
        return nullptr;
    ExpireSeats(*named->second);
    if (!IsOver(*named->second))
        return named->second.get();
    Remove(*named->second);
    return nullptr;
}

void Server::Remove(HostedRoom& hosted)
{
    m_matchmaker.Unlist(hosted);
    hosted.m_address.m_rooms.erase({hosted.m_hasMembers, &hosted});
    m_rooms.erase(m_rooms.find({hosted.m_application, hosted.m_room.m_name}));
}

void Server::NoteMembers(HostedRoom& hosted)
{
    const auto isThere = [](const auto& seat) { return seat.second.m_connection != nullptr; };
    hosted.m_address.m_rooms.erase({hosted.m_hasMembers, &hosted});
    hosted.m_hasMembers = std::ranges::any_of(hosted.m_seats, isThere);
    hosted.m_address.m_rooms.emplace(hosted.m_hasMembers, &hosted);
}

// Between two requests: each player of the room has one seat, whose connection leads back to it, and the host is
// connected as long as anybody is.
bool Server::IsSound(const HostedRoom& hosted)
{
    const Room& room = hosted.m_room;
    const auto isTaken = [&](const auto& entry)
    {
        const auto& [actorNumber, seat] = entry;
        const Connection* member = seat.m_connection;
        const bool leadsBack = !member || (member->m_room == &hosted && member->m_actorNumber == actorNumber);
        return leadsBack && room.FindPlayer(actorNumber) && room.IsActive(actorNumber) == (member != nullptr);
    };
    return hosted.m_seats.size() == room.m_players.size() && std::ranges::all_of(hosted.m_seats, isTaken) &&
           room.IsActive(room.m_masterClientId) == hosted.m_hasMembers;
}

std::optional<ReturnCode> Server::Create(Connection& connection, JoinRoom& request)
{
    RoomOptions& options = request.m_options;
    std::size_t size = SizeOf(options.m_properties);
    for (const std::string& listed : options.m_listedProperties)
        size += listed.size();
    if (request.m_name.empty() || request.m_name.size() > m_limits.m_nameSize || options.m_maxPlayers == 0 ||
        options.m_maxPlayers > m_limits.m_maxPlayers ||
        options.m_listedProperties.size() > m_limits.m_listedProperties || size > m_limits.m_roomPropertiesSize)
        return ReturnCode::InvalidOperation;
    const auto hasTooMany = [&] { return connection.m_address.m_memory.m_rooms >= m_limits.m_perAddress; };
    RemoveEmptyRooms(connection.m_address, hasTooMany);
    if (hasTooMany() || !HasSpaceFor(connection.m_address, size))
        return ReturnCode::ServerFull;

    Room room;
    static_cast<RoomOptions&>(room) = std::move(options);
    room.m_name = request.m_name;
    room.m_playerTimeToLive = BoundTimeToLive(room.m_playerTimeToLive);
    room.m_emptyRoomTimeToLive = BoundTimeToLive(room.m_emptyRoomTimeToLive);
    const auto [entry, isNew] = m_rooms.try_emplace({connection.m_application, request.m_name});
    entry->second = std::make_unique<HostedRoom>(HostedRoom{
        ++m_roomsMade, entry->first.first, std::move(room), connection.m_address,
        Holding(m_memory, connection.m_address.m_memory, &Memory::m_rooms, 1),
        Holding(m_memory, connection.m_address.m_memory, &Memory::m_properties, size)});
    TakeSeat(connection, *entry->second, ++entry->second->m_lastActorNumber, request);
    return std::nullopt;
}

std::optional<ReturnCode> Server::Enter(Connection& connection, HostedRoom& hosted, JoinRoom& request)
{
    const Room& room = hosted.m_room;
    if (const Player* player = room.FindUser(connection.m_userId))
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
    const Player* player = hosted.m_room.FindUser(connection.m_userId);
    if (!player || hosted.m_seats.at(player->m_actorNumber).m_secret != connection.m_secret)
        return ReturnCode::UserNotFound;

    // A client often notices a dead connection before the server does.
    const std::int32_t actorNumber = player->m_actorNumber;
    if (Connection* previous = hosted.m_seats.at(actorNumber).m_connection)
        Dismiss(*previous, DisconnectCause::DisconnectByDisconnectMessage);
    DropSilent(hosted); // The others may have lost the network as well, and the host with them.
    if (!hosted.m_seats.contains(actorNumber))
        return ReturnCode::UserNotFound;
    TakeSeat(connection, hosted, actorNumber, request);
    return std::nullopt;
}

void Server::TakeSeat(Connection& connection, HostedRoom& hosted, std::int32_t actorNumber, JoinRoom& request)
{
    const bool hasRejoined = hosted.m_seats.contains(actorNumber);
    Announce(hosted, PlayerEntered{{actorNumber, connection.m_userId, false, hasRejoined, request.m_playerProperties}});
    if (!hosted.m_hasMembers) // Nobody else could be host.
        Announce(hosted, MasterClientChange{actorNumber});
    Seat seat{
        &connection, connection.m_secret, hosted.m_room.m_revision,
        Holding(m_memory, hosted.m_address.m_memory, &Memory::m_properties, SizeOf(request.m_playerProperties))};
    if (hasRejoined)
    {
        const Seat& before = hosted.m_seats.at(actorNumber);
        seat.m_thrownOutBy = before.m_thrownOutBy;
        seat.m_mayForgive = before.m_mayForgive;
    }
    if (request.m_kind == JoinKind::RandomOrCreate || !seat.m_thrownOutBy.empty())
        seat.m_ledHereAt = Now();
    hosted.m_seats.insert_or_assign(actorNumber, std::move(seat));
    NoteMembers(hosted);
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

void Server::ThrowOut(Connection& connection, DisconnectCause cause, bool holdPlace)
{
    LeaveSeat(connection, holdPlace);
    Send(connection, Kicked{cause});
}

void Server::Vacate(HostedRoom& hosted, std::int32_t actorNumber, bool holdPlace)
{
    Seat& seat = hosted.m_seats.at(actorNumber);
    m_matchmaker.NoteLeaving(hosted, seat, Now());
    if (std::exchange(seat.m_connection, nullptr))
    {
        seat.m_leftAt = hosted.m_emptySince = Now(); // Places that expire later don't prolong an empty room.
        NoteMembers(hosted);
    }
    // Together: two notices may arrive with a while between them, in which a host who has just come would take the one
    // who has gone for a player, and give up.
    std::int32_t host = hosted.m_room.m_masterClientId;
    if (actorNumber == host)
        host = FindNextHost(hosted, m_matchmaker, Now()).value_or(host);
    if (!holdPlace)
        hosted.m_seats.erase(actorNumber);
    Announce(hosted, PlayerLeft{actorNumber, holdPlace, host});
}

void Server::ExpireSeats(HostedRoom& hosted)
{
    for (auto next = hosted.m_seats.begin(); next != hosted.m_seats.end();)
    {
        const auto& [actorNumber, seat] = *next++;
        if (!seat.m_connection && seat.m_leftAt + hosted.m_room.m_playerTimeToLive <= Now())
            Vacate(hosted, actorNumber, false);
    }
}

bool Server::IsOver(const HostedRoom& hosted) const
{
    return hosted.m_seats.empty() && hosted.m_emptySince + hosted.m_room.m_emptyRoomTimeToLive <= Now();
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
    HostedRoom& hosted = *connection.m_room;
    const std::int32_t masterClient = hosted.m_room.m_masterClientId;
    const std::uint32_t revision = request.m_knownRevision;
    const bool isFromMasterClient = IsMasterClient(connection, revision);
    if (isFromMasterClient)
        m_matchmaker.HearHost(hosted, Now());
    const bool isBroadcast = targets.empty() && receivers != ReceiverGroup::MasterClient;
    Encode(RoomEvent{sender, request.m_code, request.m_content, isFromMasterClient, isBroadcast}, m_notice);
    const auto isReceiver = [&](std::int32_t actorNumber, const Seat& seat)
    {
        if (!targets.empty())
            return revision >= seat.m_takenAt && std::ranges::count(targets, actorNumber) > 0;
        return receivers == ReceiverGroup::Others         ? actorNumber != sender
               : receivers == ReceiverGroup::MasterClient ? actorNumber == masterClient
                                                          : true;
    };
    SendTo(hosted, isReceiver);
}

// About members who are there, the host decides, and about the host, most of them.
void Server::Handle(Connection& connection, const AskForOtherHost& /*request*/)
{
    if (!connection.m_room || IsMasterClient(connection))
        return;
    HostedRoom& hosted = *connection.m_room;
    DropSilent(hosted); // Maybe the host.
    hosted.m_seats.at(connection.m_actorNumber).m_wantsHostAt = Now();
    if (!MayReplaceHost(hosted, Now()))
        return;
    Seat& votedOut = hosted.m_seats.at(hosted.m_room.m_masterClientId);
    const bool isLast = IsHostStillOrUnwanted(hosted, Now());
    if (const std::optional<std::int32_t> next = FindNextHost(hosted, m_matchmaker, Now()))
        Announce(hosted, MasterClientChange{*next});
    if (isLast)
        votedOut.m_inLineSince = hosted.m_room.m_revision;
}

void Server::Handle(Connection& connection, const WhoIsThere& /*request*/)
{
    if (!connection.m_room)
        return;
    if (IsMasterClient(connection)) // They wait for somebody, and don't stand still themselves.
        m_matchmaker.HearHost(*connection.m_room, Now());
    DropSilent(*connection.m_room);
}

void Server::DropSilent(HostedRoom& hosted)
{
    std::vector<Connection*> silent;
    for (const auto& [actorNumber, seat] : hosted.m_seats)
        if (seat.m_connection && IsSilent(seat, Now()))
            silent.push_back(seat.m_connection);
    for (Connection* connection : silent)
        ThrowOut(*connection, DisconnectCause::ClientTimeout, true);
}

void Server::Handle(Connection& connection, const PlayerKick& request)
{
    if (!connection.m_room || !IsMasterClient(connection, request.m_knownRevision))
        return;
    HostedRoom& hosted = *connection.m_room;
    const auto found = hosted.m_seats.find(request.m_actorNumber);
    if (found == hosted.m_seats.end() || request.m_knownRevision < found->second.m_takenAt)
        return;
    if (Connection* kicked = found->second.m_connection)
    {
        m_matchmaker.NoteKick(hosted, found->second, Now());
        ThrowOut(*kicked, request.m_cause, request.m_becomeInactive);
    }
    else if (!request.m_becomeInactive)
        Vacate(hosted, request.m_actorNumber, false);
}

void Server::Handle(Connection& connection, const ListRooms& /*request*/)
{
    Charge(connection, m_limits.m_roomRequestCost, 0);
    RoomList list;
    for (auto next = m_rooms.lower_bound({connection.m_application, ""});
         next != m_rooms.end() && next->first.first == connection.m_application && list.m_rooms.size() < MaxEntries;
         ++next)
    {
        const Room& room = next->second->m_room;
        if (!room.m_isVisible)
            continue;
        if (std::optional<Properties> listed = m_matchmaker.Describe(*next->second))
            list.m_rooms.push_back(
                {room.m_name, room.m_isOpen, std::uint8_t(room.m_players.size()), room.m_maxPlayers,
                 *std::move(listed)});
    }
    Send(connection, list);
}

void Server::Handle(Connection& connection, PlayerPropertiesChange& request)
{
    if (!connection.m_room)
        return;
    HostedRoom& hosted = *connection.m_room;
    request.m_actorNumber = connection.m_actorNumber; // Players change only their own.
    const Properties& properties = hosted.m_room.FindPlayer(request.m_actorNumber)->m_properties;
    Holding& memory = hosted.m_seats.at(request.m_actorNumber).m_memory;
    if (TryGrow(connection, memory, properties, request.m_properties, m_limits.m_playerPropertiesSize))
        Announce(hosted, request);
}

void Server::Handle(Connection& connection, const RoomPropertiesChange& request)
{
    if (!IsMasterClient(connection))
        return;
    HostedRoom& hosted = *connection.m_room;
    const Properties& properties = hosted.m_room.m_properties;
    const auto isListed = [&](const auto& change)
    { return std::ranges::count(hosted.m_room.m_listedProperties, change.first) > 0; };
    if (std::ranges::any_of(request.m_properties, isListed)) // Members have found the room by these.
        Send(connection, ErrorInfo{"Listed properties never change"});
    else if (TryGrow(connection, hosted.m_memory, properties, request.m_properties, m_limits.m_roomPropertiesSize))
        Announce(hosted, request);
}

void Server::Handle(Connection& connection, RoomOptionsChange& request)
{
    if (!IsMasterClient(connection))
        return;
    for (std::optional<Milliseconds>* time : {&request.m_playerTimeToLive, &request.m_emptyRoomTimeToLive})
        if (*time)
            *time = BoundTimeToLive(**time);
    Announce(*connection.m_room, request);
}

bool Server::IsMasterClient(const Connection& connection)
{
    return connection.m_room && connection.m_room->m_room.m_masterClientId == connection.m_actorNumber;
}

// The client was host, and knew that when it sent the message.
bool Server::IsMasterClient(const Connection& connection, std::uint32_t knownRevision)
{
    return IsMasterClient(connection) && knownRevision >= connection.m_room->m_masterClientSince;
}

bool Server::TryGrow(
    Connection& connection, Holding& memory, const Properties& properties, const Properties& changes, std::size_t limit)
{
    const std::size_t size = SizeAfter(memory.Size(), properties, changes);
    const bool fits = size <= limit && properties.size() + changes.size() <= MaxEntries &&
                      (size <= memory.Size() || HasSpaceFor(connection.m_room->m_address, size - memory.Size()));
    if (fits)
        memory.Resize(size);
    else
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
    m_matchmaker.Unlist(hosted);
    hosted.m_room.Apply(change);
    if (hosted.m_room.m_masterClientId != masterClient)
    {
        hosted.m_masterClientSince = hosted.m_room.m_revision;
        hosted.m_masterClientAt = hosted.m_hostToldAt = Now();
    }
    m_matchmaker.List(hosted, Now());
    Encode(Notice(change), m_notice);
    SendTo(hosted, [](std::int32_t, const Seat&) { return true; });
}

void Server::Send(Connection& connection, const Notice& notice)
{
    Encode(notice, m_notice);
    m_outlet.Send(std::span(&connection.m_id, 1), m_notice);
    Count(connection);
}

void Server::Count(Connection& connection)
{
    connection.m_waiting.Resize(connection.m_waiting.Size() + m_notice.size());
    m_sent += m_notice.size();
}

template<class Predicate>
void Server::SendTo(const HostedRoom& hosted, const Predicate& isReceiver)
{
    m_receivers.clear();
    for (const auto& [actorNumber, seat] : hosted.m_seats)
        if (seat.m_connection && isReceiver(actorNumber, seat))
        {
            m_receivers.push_back(seat.m_connection->m_id);
            Count(*seat.m_connection);
        }
    m_outlet.Send(m_receivers, m_notice);
}

} // namespace Rooms
