#pragma once

#include "packages/rollback/ByteReader.h"
#include "packages/rollback/ByteWriter.h"

namespace Rollback
{

// Who a player is, as every peer learns it when they join.
struct PlayerData
{
    std::string m_playerId; // Their user id in the room.
    std::vector<std::int32_t> m_boosts;
    std::int32_t m_level = 0;
    std::int32_t m_xp = 0;
    std::string m_name = {}; // What other players see.

    bool operator==(const PlayerData&) const = default;

    void Serialise(Rollback::ByteWriter& writer) const;
    void Deserialise(Rollback::ByteReader& reader);
};

enum class PlayerEvent : std::uint8_t
{
    Add,
    Remove
};

// A join or a leave.
struct PlayerChange
{
    PlayerEvent m_event = PlayerEvent::Add;
    PlayerData m_player;

    bool operator==(const PlayerChange&) const = default;

    void Serialise(Rollback::ByteWriter& writer) const;
    void Deserialise(Rollback::ByteReader& reader);
};

} // namespace Rollback
