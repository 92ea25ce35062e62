/*
 * Names the files that environments and levels are stored in, and answers from the level table
 * which levels and nodes a match can use. A level has one row for each of its nodes, so both
 * queries walk all rows of Data() and skip those that aren't enabled.
 */
#include "game/data/LevelTables.h"

#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

std::vector<std::string> EnvironmentBalancingData::FilesFor(const NameData& environment)
{
    return {
        Engine::Format("Scenes/{0}.json", environment.m_id),
        Engine::Format("Resources/Environments/{0}.json", environment.m_id)};
}

std::string LevelData::FileOf(std::string_view id, std::int32_t nodeIndex)
{
    return Engine::Format("Resources/Levels/{0}.{1}.json", id, nodeIndex);
}

void LevelData::Visit(Engine::Archive& archive)
{
    archive.Field("id", m_id);
    archive.Field("node_index", m_nodeIndex);
    archive.Field("enabled", m_enabled);
}

std::vector<std::string> LevelBalancingData::FilesFor(const LevelData& level)
{
    // Nodes of one level share its scene but have a resource file each: node 2 of "A" gives
    // "Scenes/A.json" and "Resources/Levels/A.2.json".
    return {Engine::Format("Scenes/{0}.json", level.m_id), LevelData::FileOf(level.m_id, level.m_nodeIndex)};
}

std::vector<std::string> LevelBalancingData::GetAllUniqueLevelIDs() const
{
    std::vector<std::string> ids;
    for (const LevelData& level : Data())
        if (level.m_enabled)
            Core::ListUtils::AddIfNotExist(ids, level.m_id);
    return ids;
}

std::vector<std::int32_t> LevelBalancingData::GetLevelNodes(std::string_view id) const
{
    std::vector<std::int32_t> nodes;
    for (const LevelData& level : Data())
        if (level.m_enabled && level.m_id == id)
            nodes.push_back(level.m_nodeIndex);
    // An id whose nodes are all disabled ends up here just like an unknown one, so callers must be
    // ready for an empty list.
    if (nodes.empty())
        Core::Log::Warning(LogID::BALANCING, "Could not find list of nodes for level with id {0}", id);
    return nodes;
}

} // namespace Game
