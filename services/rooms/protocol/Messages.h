#pragma once

#include "services/rooms/protocol/Room.h"

#include <optional>
#include <span>
#include <string_view>

// The whole protocol: a client sends requests, the server notices. On the wire a message is its place in the list
// below, as a byte, and then its fields, little-endian.
namespace Rooms
{

constexpr std::uint32_t ProtocolVersion = 5;
constexpr std::size_t MaxRequestSize = 128 * 1024;
constexpr std::size_t MaxNoticeSize = 4 * 1024 * 1024;

// Why a connection ended. Clients may pass values of their own to themselves.
enum class DisconnectCause : std::int32_t
{
    None = 0,
    ExceptionOnConnect = 1,
    Exception = 4,
    ServerTimeout = 5,
    ClientTimeout = 6,
    DisconnectByServerLogic = 7,
    MaxCcuReached = 12, // The server is full, or has enough connections from there.
    InvalidRegion = 13,
    DisconnectByClientLogic = 15,
    DisconnectByOperationLimit = 16,
    DisconnectByDisconnectMessage = 17 // The user has taken the place with another connection.
};

// Why the server refused a room.
enum class ReturnCode : std::int16_t
{
    InvalidOperation = -2,
    RoomAlreadyExists = 32766,
    RoomFull = 32765,
    RoomClosed = 32764,
    ServerFull = 32762,
    RoomNotFound = 32758,
    AlreadyInRoom = 32750,
    InactiveUserFound = 32749, // The user still holds a place: rejoin.
    UserNotFound = 32748,      // Nothing to rejoin.
    ActiveUserFound = 32746
};

// Measures the round trip and the server's clock. Allowed at any time.
struct Ping
{
    std::uint32_t m_number = 0;

    static auto Fields(auto& self) { return std::tie(self.m_number); }
};

struct Hello
{
    std::uint32_t m_protocolVersion = ProtocolVersion;
    std::string m_application{}; // Applications never meet each other's rooms.
    std::string m_userId{};      // Everybody in the room sees it.
    std::string m_secret{};      // Nobody else does: it proves who may take a held place.

    static auto Fields(auto& self)
    {
        return std::tie(self.m_protocolVersion, self.m_application, self.m_userId, self.m_secret);
    }
};

enum class JoinKind : std::uint8_t
{
    Join,
    Create,
    JoinOrCreate,
    Rejoin,
    RandomOrCreate
};

struct JoinRoom
{
    JoinKind m_kind = JoinKind::Join;
    std::string m_name{};
    RoomOptions m_options{};              // For a room that has to be created.
    Properties m_expected{};              // All that a random room lists.
    std::vector<std::string> m_avoided{}; // Rooms that a random join never leads into.
    Properties m_playerProperties{};

    static auto Fields(auto& self)
    {
        return std::tie(
            self.m_kind, self.m_name, self.m_options, self.m_expected, self.m_avoided, self.m_playerProperties);
    }
};

struct LeaveRoom
{
    bool m_becomeInactive = false; // Hold my place.

    static auto Fields(auto& self) { return std::tie(self.m_becomeInactive); }
};

enum class ReceiverGroup : std::uint8_t
{
    Others,
    All,
    MasterClient
};

struct EventOptions
{
    ReceiverGroup m_receivers = ReceiverGroup::Others;
    std::vector<std::int32_t> m_targetActors{}; // In place of the group, unless empty. Not those who left and returned.

    static auto Fields(auto& self) { return std::tie(self.m_receivers, self.m_targetActors); }
};

// Bytes or a text, read in place: it refers to the message.
using EventContent = std::variant<std::span<const std::byte>, std::string_view>;

struct RaiseEvent
{
    std::uint8_t m_code = 0;
    EventOptions m_options{};
    EventContent m_content{};
    std::uint32_t m_knownRevision = 0; // Of the room.

    static auto Fields(auto& self)
    {
        return std::tie(self.m_code, self.m_options, self.m_content, self.m_knownRevision);
    }
};

// Only the host may throw players out. They are gone at once, whatever their client does.
struct PlayerKick
{
    std::int32_t m_actorNumber = 0; // Not those who left and returned.
    bool m_becomeInactive = false;  // Hold their place.
    DisconnectCause m_cause = DisconnectCause::None;
    std::uint32_t m_knownRevision = 0; // Of the room.

    static auto Fields(auto& self)
    {
        return std::tie(self.m_actorNumber, self.m_becomeInactive, self.m_cause, self.m_knownRevision);
    }
};

// Whoever misses somebody asks. Members who have gone silent have to leave then, and may come back to their places.
struct WhoIsThere
{
    static auto Fields(auto&) { return std::tie(); }
};

// The server alone names hosts. Members can only say that they want another one.
struct AskForOtherHost
{
    static auto Fields(auto&) { return std::tie(); }
};

// Outside a room, too.
struct ListRooms
{
    static auto Fields(auto&) { return std::tie(); }
};

struct Pong
{
    std::uint32_t m_number = 0;
    std::int64_t m_serverTime = 0; // Milliseconds, above 0.

    static auto Fields(auto& self) { return std::tie(self.m_number, self.m_serverTime); }
};

struct Welcome
{
    static auto Fields(auto&) { return std::tie(); }
};

// The last notice before the server closes the connection.
struct Goodbye
{
    DisconnectCause m_cause = DisconnectCause::None;

    static auto Fields(auto& self) { return std::tie(self.m_cause); }
};

struct ErrorInfo
{
    std::string m_text{};

    static auto Fields(auto& self) { return std::tie(self.m_text); }
};

struct JoinFailed
{
    JoinKind m_kind = JoinKind::Join;
    ReturnCode m_code = ReturnCode::InvalidOperation;
    std::string m_message{};

    static auto Fields(auto& self) { return std::tie(self.m_kind, self.m_code, self.m_message); }
};

struct RoomJoined
{
    Room m_room;
    std::int32_t m_localActorNumber = 0;
    bool m_isCreated = false;

    static auto Fields(auto& self) { return std::tie(self.m_room, self.m_localActorNumber, self.m_isCreated); }
};

struct RoomLeft
{
    static auto Fields(auto&) { return std::tie(); }
};

// In place of RoomLeft, for a player whom the host threw out.
struct Kicked
{
    DisconnectCause m_cause = DisconnectCause::None;

    static auto Fields(auto& self) { return std::tie(self.m_cause); }
};

struct RoomEvent
{
    std::int32_t m_sender = 0;
    std::uint8_t m_code = 0;
    EventContent m_content{};
    bool m_isFromMasterClient = false; // The sender is the host, and knew it.
    bool m_isBroadcast = false;        // All others in the room hear the same.

    static auto Fields(auto& self)
    {
        return std::tie(self.m_sender, self.m_code, self.m_content, self.m_isFromMasterClient, self.m_isBroadcast);
    }
};

// A room as those see it who aren't in it.
struct RoomInfo
{
    std::string m_name{};
    bool m_isOpen = false;
    std::uint8_t m_playerCount = 0;
    std::uint8_t m_maxPlayers = 0;
    Properties m_listedProperties{};

    static auto Fields(auto& self)
    {
        return std::tie(self.m_name, self.m_isOpen, self.m_playerCount, self.m_maxPlayers, self.m_listedProperties);
    }
};

// Of the application's visible rooms, as many as a list may have.
struct RoomList
{
    std::vector<RoomInfo> m_rooms{};

    static auto Fields(auto& self) { return std::tie(self.m_rooms); }
};

// Changes of a room are asked for and announced by the same records.
using Request = std::variant<
    Ping, Hello, JoinRoom, LeaveRoom, RaiseEvent, AskForOtherHost, PlayerPropertiesChange, RoomPropertiesChange,
    RoomOptionsChange, PlayerKick, ListRooms, WhoIsThere>;
using Notice = std::variant<
    Pong, Welcome, Goodbye, ErrorInfo, JoinFailed, RoomJoined, RoomLeft, RoomEvent, PlayerEntered, PlayerLeft,
    MasterClientChange, PlayerPropertiesChange, RoomPropertiesChange, RoomOptionsChange, Kicked, RoomList>;

// Replaces the buffer's content.
void Encode(const Request& request, Bytes& message);
void Encode(const Notice& notice, Bytes& message);

// None for anything but a whole, well-formed message.
std::optional<Request> DecodeRequest(std::span<const std::byte> message);
std::optional<Notice> DecodeNotice(std::span<const std::byte> message);

} // namespace Rooms
