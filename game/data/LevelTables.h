#pragma once

#include "game/data/BalancingTable.h"

namespace Game
{

struct NameData : BalancingRow
{
    std::string m_id;

    void Visit(Engine::Archive& archive) { archive.Field("id", m_id); }
    const std::string& SortKey() const { return m_id; }
};

// What bots are called in a match.
class BotNameBalancingData : public BalancingTable<NameData>
{
public:
    static constexpr std::string_view NAME = "BotNames";
    static constexpr bool IS_REQUIRED = false;

    std::vector<std::string> GetAllUniqueNames() const { return Distinct(&NameData::m_id); }
};

// The sceneries in which levels are played.
class EnvironmentBalancingData : public BalancingTable<NameData>
{
public:
    static constexpr std::string_view NAME = "Environment";
    static std::vector<std::string> FilesFor(const NameData& environment);

    std::vector<std::string> GetAllIds() const { return Distinct(&NameData::m_id); }
};

// One node of a level: a way to play it.
struct LevelData : BalancingRow
{
    std::string m_id;
    std::int32_t m_nodeIndex = -1;
    bool m_enabled = false;

    // What lies there.
    static std::string FileOf(std::string_view id, std::int32_t nodeIndex);

    void Visit(Engine::Archive& archive);
    auto SortKey() const { return std::tuple(std::string_view(m_id), m_nodeIndex); }
};

// The levels that matches choose from. Nodes that aren't enabled don't count.
class LevelBalancingData : public BalancingTable<LevelData>
{
public:
    static constexpr std::string_view NAME = "Level";
    static std::vector<std::string> FilesFor(const LevelData& level);

    std::vector<std::string> GetAllUniqueLevelIDs() const;
    // The indices of a level's nodes; none, with a warning, for a level that has no nodes.
    std::vector<std::int32_t> GetLevelNodes(std::string_view id) const;
};

} // namespace Game
