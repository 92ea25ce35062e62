#include "game/match/MatchContent.h"

#include "game/data/BalancingManager.h"

namespace Game
{

MatchContent MatchContent::Load(const BalancingManager& balancing)
{
    MatchContent content;
    const auto& levels = balancing.Get<LevelBalancingData>();
    for (const std::string& id : levels.GetAllUniqueLevelIDs())
        for (const int node : levels.GetLevelNodes(id))
            content.m_levels.push_back(Level::Load(id, node));
    content.m_environments = balancing.Get<EnvironmentBalancingData>().GetAllIds();
    content.m_botNames = balancing.Get<BotNameBalancingData>().GetAllUniqueNames();
    content.m_playerLevels = balancing.Get<PlayerLevelBalancingData>();
    content.m_ball = balancing.GetSettings<BallSettings>();
    content.m_boosts = balancing.GetSettings<BoostSettings>();
    content.m_obstacles = balancing.GetSettings<ObstaclesSettings>();
    content.m_terrain = balancing.GetSettings<TerrainObstaclesSettings>();
    content.m_course = balancing.GetSettings<CourseSettings>();
    content.m_misc = balancing.GetSettings<MiscSettings>();
    return content;
}

const Level* MatchContent::FindLevel(std::string_view id, int node) const
{
    const auto found =
        std::ranges::find_if(m_levels, [&](const Level& level) { return level.m_node == node && level.m_id == id; });
    return found == m_levels.end() ? nullptr : &*found;
}

} // namespace Game
