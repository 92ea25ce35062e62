#pragma once

#include "game/data/BalancingTable.h"

namespace Game
{

// What it takes to reach a player level, and what that gives.
struct PlayerLevelData : BalancingRow
{
    std::string m_id; // A word and the level's number: "LEVEL_12".
    std::int32_t m_color = 0;
    std::int32_t m_backing = 0; // The pictures of the level's shield.
    std::int32_t m_flourish = 0;
    std::string m_rewardID;        // Empty for none.
    std::int32_t m_xpRequired = 0; // From the level before.

    void Visit(Engine::Archive& archive);
    // The level's number. An id without one is a std::invalid_argument.
    int SortKey() const;
};

class PlayerLevelBalancingData : public BalancingTable<PlayerLevelData>
{
public:
    static constexpr std::string_view NAME = "PlayerLevel";

    // Levels past the end are like the last one. Null, with an error in the log, when there are no levels at all.
    const PlayerLevelData* GetPlayerLevelData(int playerLevel) const;
};

struct XPPlacementData : BalancingRow
{
    std::int32_t m_placement = 0;
    std::int32_t m_xp = 0;

    void Visit(Engine::Archive& archive);
    int SortKey() const { return m_placement; }
};

// The experience that each place in a level is worth.
class XPBalancingData : public BalancingTable<XPPlacementData>
{
public:
    static constexpr std::string_view NAME = "PlacementXP";
    static constexpr bool IS_REQUIRED = false;

    // 0 for a place that earns nothing.
    int GetXPFromPlacement(int placement) const;
};

} // namespace Game
