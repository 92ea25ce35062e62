#pragma once

#include "services/sockets/Budgets.h"

#include <chrono>
#include <cstddef>
#include <cstdint>

// Whatever a client chooses has its limit here: what it sends at once, and what it makes the server and other players
// keep. Players of the game come nowhere near any of them.
namespace Backend::Limits
{

using namespace std::chrono_literals;

// ---- Requests ------------------------------------------------------------------------------------------------------

constexpr std::size_t Header = 8 * 1024;
constexpr std::size_t Body = 256 * 1024;
constexpr auto LongestRequest = 30s; // From the end of the one before.

constexpr std::size_t Connections = 4096;

// New ones that are let in each second from one place. A proxy may open one for each request.
constexpr Sockets::Income NewcomersOfOrigin{200, 1000};

constexpr std::size_t Held = 64 * 1024 * 1024; // Of requests and replies on their way.

constexpr std::size_t List = 100;    // Things that one call asks for.
constexpr std::int64_t Places = 100; // Of a leaderboard, in one reply.

// ---- Time ----------------------------------------------------------------------------------------------------------

// In seconds of one core. Nobody else waits longer than for what can be saved up.
constexpr Sockets::Income TimeOfUser{0.001, 0.005};
constexpr Sockets::Income TimeOfStrangers{0.05, 0.5}; // For all at one place who haven't signed in.
constexpr Sockets::Income TimeOfOrigin{0.1, 0.02};    // Of each core, for all there: maybe a whole mobile network.
constexpr auto LongestWait = 30s;                     // For those who have used up theirs.

// ---- What is kept --------------------------------------------------------------------------------------------------

// New users at one place, who are kept for good.
constexpr Sockets::Income NewUsersOfOrigin{10, 200};

// Bytes by which the database may grow: less than a gigabyte in any day for all at one place, with the reserve.
constexpr Sockets::Income SpaceOfUser{50, 2'000'000};
constexpr Sockets::Income SpaceOfOrigin{6'000, 10'000'000};

// For players at a place whose space others have used up. That for sign-ins and purchases lasts even when 4000 accounts
// there take all they can.
constexpr Sockets::Income VitalReserveOfUser{0.5, 32'768};
constexpr Sockets::Income VitalReserveOfOrigin{2'500, 150'000'000};
constexpr Sockets::Income OtherReserveOfUser{0.1, 4096}; // A page of the database.
constexpr Sockets::Income OtherReserveOfOrigin{500, 1'000'000};

// ---- Texts, in bytes -----------------------------------------------------------------------------------------------

constexpr std::size_t Name = 64;
constexpr std::size_t Label = 256;   // Of a device, a purchase and the like.
constexpr std::size_t Token = 1024;  // That somebody else has made.
constexpr std::size_t Public = 1024; // What players say of themselves and their scores, to a hundred at once.
constexpr std::size_t Message = 512;
constexpr std::size_t Gift = 8 * 1024; // A message of staff.
constexpr std::size_t Receipt = 4 * 1024;

// ---- Things, for each user -----------------------------------------------------------------------------------------

constexpr std::int64_t Sessions = 10; // Each start of the game is one.
constexpr std::int64_t Logins = 20;
constexpr std::int64_t Devices = 20;
constexpr std::int64_t Blobs = 1000;
constexpr std::int64_t Receipts = 1000;
constexpr std::int64_t MatchesAtOnce = 20;
constexpr std::int64_t Matches = 200; // Of a day, against different players.

// Messages that other players may leave in an inbox, read or not, and each of them.
constexpr std::int64_t Messages = 10;
constexpr std::int64_t MessagesFromOne = 2;

} // namespace Backend::Limits
