#include "game/match/CourseOrder.h"

namespace Game
{

namespace
{
template<class T>
const T& Draw(MatchRandom& random, const std::vector<T>& list)
{
    return list.at(random.Below(std::uint32_t(list.size())));
}
} // namespace

std::vector<const Level*> ShuffledLevels(const GameState& state, const MatchContent& content)
{
    std::vector<const Level*> all;
    for (const Level& level : content.m_levels)
        all.push_back(&level);
    if (state.m_overrideDataList.empty())
    {
        Shuffle(all, state.m_levelShuffleSeed);
        return all;
    }

    MatchRandom random(state.m_levelShuffleSeed);
    std::vector<const Level*> course;
    for (const LevelOverrideData& entry : state.m_overrideDataList)
    {
        std::vector<const Level*> fitting;
        std::ranges::copy_if(
            all, std::back_inserter(fitting),
            [&entry](const Level* level)
            { return level->m_id == entry.m_level && (entry.m_node == -1 || level->m_node == entry.m_node); });
        course.push_back(Draw(random, fitting.empty() ? all : fitting));
    }
    return course;
}

std::vector<std::string> ShuffledEnvironments(const GameState& state, const MatchContent& content)
{
    std::vector<std::string> environments = content.m_environments;
    if (state.m_overrideDataList.empty())
    {
        Shuffle(environments, state.m_environmentShuffleSeed);
        return environments;
    }

    MatchRandom random(state.m_environmentShuffleSeed);
    std::vector<std::string> course;
    for (const LevelOverrideData& entry : state.m_overrideDataList)
        course.push_back(
            std::ranges::count(environments, entry.m_environment) ? entry.m_environment : Draw(random, environments));
    return course;
}

std::string GetRandomBotName(GameState& state, const MatchContent& content)
{
    std::vector<std::string> names = content.m_botNames;
    if (names.empty())
        return std::string(BotPersona::DefaultName);
    Shuffle(names, state.m_botNameShuffleSeed);
    if (state.m_botNameIndex >= int(names.size()))
        state.m_botNameIndex = 0;
    return names.at(std::size_t(state.m_botNameIndex++));
}

void SetCurrentLevel(GameState& state, const MatchContent& content, int index)
{
    const Level& level = *ShuffledLevels(state, content).at(std::size_t(index));
    state.m_currentLevel = index;
    state.m_currentLevelName = level.m_id;
    state.m_currentNode = level.m_node;
}

void SetCurrentEnvironment(GameState& state, const MatchContent& content, int index)
{
    state.m_currentEnvironment = index;
    state.m_currentEnvironmentName = ShuffledEnvironments(state, content).at(std::size_t(index));
}

} // namespace Game
