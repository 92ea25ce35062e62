#pragma once

#include "services/rooms/protocol/Messages.h"
#include "services/rooms/server/MemoryAccounts.h"

#include <chrono>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>

// What the server knows of its clients and rooms.
namespace Rooms
{

using Time = std::chrono::nanoseconds;

struct Connection;
struct HostedRoom;

struct Address
{
    std::string m_name;
    MemoryAccounts::Account m_memory{};
    std::map<std::uint64_t, Connection*> m_connections{}; // The oldest first.
    std::set<std::pair<bool, HostedRoom*>> m_rooms{};     // Those that its clients have made, the empty ones first.
};

struct Connection
{
    std::uint64_t m_id;
    Address& m_address;
    Allowance m_messages;
    Allowance m_bytes;
    Allowance m_time{0.0005, 0};       // In seconds. Players need a third of that.
    MemoryAccounts::Holding m_counted; // As one connection.
    MemoryAccounts::Holding m_waiting; // Its messages.
    Time m_openedAt;
    Time m_lastHeard;
    bool m_hasGreeted = false;
    std::string m_application{};
    std::string m_userId{};
    std::string m_secret{};
    HostedRoom* m_room = nullptr;
    std::int32_t m_actorNumber = -1;
};

struct Seat
{
    Connection* m_connection; // Null while its player is away.
    std::string m_secret;
    std::uint32_t m_takenAt;                 // The room's revision.
    MemoryAccounts::Holding m_memory;        // Of the player's properties.
    std::uint32_t m_inLineSince = m_takenAt; // For the host's role: the room's revision.
    std::optional<Time> m_ledHereAt{}; // When a random join led the player here, who hasn't stayed for a while yet.
    Time m_leftAt{};
    std::optional<Time> m_wantsHostAt{}; // When the player last asked for another host.
    std::string m_thrownOutBy{}; // A host's address, whom the player forgives by coming back and staying,
    bool m_mayForgive = true;    // the first time.
};

struct HostedRoom
{
    std::uint64_t m_number;
    const std::string& m_application;
    Room m_room;
    Address& m_address;                     // Of its maker, who answers for its memory.
    MemoryAccounts::Holding m_counted;      // As one room.
    MemoryAccounts::Holding m_memory;       // Of the room's properties.
    bool m_hasMembers = false;              // Connected ones.
    std::string m_listing{};                // Empty while random joins can't find the room.
    std::map<std::int32_t, Seat> m_seats{}; // By actor number, one for each player.
    std::int32_t m_lastActorNumber = 0;
    std::uint32_t m_masterClientSince = 0; // The room's revision,
    Time m_masterClientAt{};               // and its time.
    Time m_hostToldAt{};                   // When the host last said something to the others, or became host.
    Time m_emptySince{};                   // When the last connected member left.
};

// Who says nothing for so long has gone, or stands still.
constexpr auto LongestSilence = std::chrono::milliseconds(1500);

bool IsSilent(const Seat& seat, Time now);

// Whether the player has just asked for another host than the present one.
bool WantsOtherHost(const HostedRoom& hosted, const Seat& seat, Time now);

} // namespace Rooms
