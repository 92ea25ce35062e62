#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <variant>
#include <vector>

// What a room is, and how it changes. A room changes only by the changes below: the server puts them in order, applies
// them and sends them on, and every member applies them too. So all see the same room.
//
// `Fields` names a record's fields for the wire, in their order there.
namespace Rooms
{

using Bytes = std::vector<std::byte>;
using Milliseconds = std::chrono::duration<std::int32_t, std::milli>;
using PropertyValue = std::variant<bool, std::int32_t, std::int64_t, double, std::string, Bytes>;
using Properties = std::map<std::string, PropertyValue, std::less<>>;

// A room has no more properties than this, nor a player. No list or table in a message is longer.
constexpr std::size_t MaxEntries = 64;

struct Player
{
    std::int32_t m_actorNumber = -1; // Counts from 1 and is never given twice in a room; -1 outside rooms.
    std::string m_userId{};
    bool m_isInactive = false; // Dropped out; the room still holds its place.
    bool m_hasRejoined = false;
    Properties m_properties{};

    bool operator==(const Player&) const = default;
    static auto Fields(auto& self)
    {
        return std::tie(self.m_actorNumber, self.m_userId, self.m_isInactive, self.m_hasRejoined, self.m_properties);
    }
};

// What the creator of a room decides.
struct RoomOptions
{
    bool m_isOpen = true;    // Takes newcomers.
    bool m_isVisible = true; // Found by random joins.
    std::uint8_t m_maxPlayers = 8;
    Milliseconds m_playerTimeToLive{};    // How long a dropped player keeps its place.
    Milliseconds m_emptyRoomTimeToLive{}; // How long the room outlives its last player.
    Properties m_properties{};
    std::vector<std::string> m_listedProperties{}; // Those that random joins ask for.

    bool operator==(const RoomOptions&) const = default;
    static auto Fields(auto& self)
    {
        return std::tie(
            self.m_isOpen, self.m_isVisible, self.m_maxPlayers, self.m_playerTimeToLive, self.m_emptyRoomTimeToLive,
            self.m_properties, self.m_listedProperties);
    }
};

struct PlayerEntered
{
    Player m_player;

    static auto Fields(auto& self) { return std::tie(self.m_player); }
};

struct PlayerLeft
{
    std::int32_t m_actorNumber = 0;
    bool m_isInactive = false;         // Its place is held.
    std::int32_t m_masterClientId = 0; // Who is host from then on.

    static auto Fields(auto& self) { return std::tie(self.m_actorNumber, self.m_isInactive, self.m_masterClientId); }
};

struct MasterClientChange
{
    std::int32_t m_actorNumber = 0;

    static auto Fields(auto& self) { return std::tie(self.m_actorNumber); }
};

struct PlayerPropertiesChange
{
    std::int32_t m_actorNumber = 0;
    Properties m_properties{};

    static auto Fields(auto& self) { return std::tie(self.m_actorNumber, self.m_properties); }
};

struct RoomPropertiesChange
{
    Properties m_properties{};

    static auto Fields(auto& self) { return std::tie(self.m_properties); }
};

struct RoomOptionsChange
{
    std::optional<bool> m_isOpen{};
    std::optional<bool> m_isVisible{};
    std::optional<Milliseconds> m_playerTimeToLive{};
    std::optional<Milliseconds> m_emptyRoomTimeToLive{};

    static auto Fields(auto& self)
    {
        return std::tie(self.m_isOpen, self.m_isVisible, self.m_playerTimeToLive, self.m_emptyRoomTimeToLive);
    }
};

struct Room : RoomOptions
{
    std::string m_name{};
    std::map<std::int32_t, Player> m_players; // By actor number.

    std::int32_t m_masterClientId = 0; // The room's host, whom the server names.

    // How often players came and went and the host was named. What a member knew when it spoke is told by it.
    std::uint32_t m_revision = 0;

    // None for a number or a user that the room doesn't know.
    const Player* FindPlayer(std::int32_t actorNumber) const;
    const Player* FindUser(std::string_view userId) const;
    bool IsActive(std::int32_t actorNumber) const;

    // Changes that name unknown players do nothing.
    void Apply(const PlayerEntered& change);
    void Apply(const PlayerLeft& change);
    void Apply(const MasterClientChange& change);
    void Apply(const PlayerPropertiesChange& change);
    void Apply(const RoomPropertiesChange& change);
    void Apply(const RoomOptionsChange& change);

    bool operator==(const Room&) const = default;
    static auto Fields(auto& self)
    {
        return std::tuple_cat(
            RoomOptions::Fields(self), std::tie(self.m_name, self.m_players, self.m_masterClientId, self.m_revision));
    }
};

// Sets each of the changed properties and keeps the others.
void SetProperties(Properties& properties, const Properties& changes);

} // namespace Rooms
