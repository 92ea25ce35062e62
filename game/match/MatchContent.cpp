#include "game/match/MatchContent.h"

#include "engine/json/JSON.h"
#include "game/data/BalancingManager.h"
#include "packages/rollback/StateComparison.h"

namespace Game
{

namespace
{

// What the same tables say beside: how things look, and what players get. Phones that differ in it still play together.
constexpr std::string_view OutsideMatches[] = {
    "Color",
    "Backing",
    "Flourish",
    "reward_id",
    "max_player_name_characters",
    "rate_game_delay",
    "level_time_is_almost_up",
    "final_xp_bonus",
    "friends_min_levels_to_earn_rewards"};

void RemoveOutsideMatches(Engine::JsonValue& value)
{
    if (auto* list = value.As<Engine::JsonList>())
        std::ranges::for_each(*list, RemoveOutsideMatches);
    else if (auto* dictionary = value.As<Engine::JsonDictionary>())
        for (const std::string_view name : OutsideMatches)
            dictionary->Remove(name);
}

template<class... Categories>
void AddSettings(Engine::JsonList& list, const BalancingManager& balancing)
{
    (list.push_back(Engine::ToJson(balancing.GetSettings<Categories>())), ...);
}

template<class... Tables>
void AddTables(Engine::JsonList& list, const BalancingManager& balancing)
{
    (list.push_back(Tables::Write(balancing.Get<Tables>().Data())), ...);
}

std::uint64_t HashContent(const BalancingManager& balancing, const std::vector<Level>& levels)
{
    Engine::JsonList all;
    AddTables<LevelBalancingData, EnvironmentBalancingData, BotNameBalancingData, PlayerLevelBalancingData>(
        all, balancing);
    AddSettings<
        BallSettings, BoostSettings, ObstaclesSettings, TerrainObstaclesSettings, CourseSettings, MiscSettings,
        BotBalancingSettings, BestOfGameModeSettings, FriendsBestOfGameModeSettings>(all, balancing);
    std::ranges::for_each(all, RemoveOutsideMatches);
    for (const Level& level : levels)
        all.push_back(level.m_source);
    all.push_back(Engine::Format("{0:X16}", MatchContent::SimulationFingerprint));
    const std::string text = Engine::JSON::Serialise(std::move(all));
    return Rollback::HashOf({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

} // namespace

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
    content.m_hash = HashContent(balancing, content.m_levels);
    return content;
}

const Level* MatchContent::FindLevel(std::string_view id, int node) const
{
    const auto found =
        std::ranges::find_if(m_levels, [&](const Level& level) { return level.m_node == node && level.m_id == id; });
    return found == m_levels.end() ? nullptr : &*found;
}

} // namespace Game
