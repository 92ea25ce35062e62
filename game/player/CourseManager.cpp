#include "game/player/CourseManager.h"

#include "engine/text/ParseInteger.h"
#include "game/data/BalancingManager.h"
#include "game/match/RIROSimulation.h"
#include "game/profile/ProfileValue.h"

namespace Game
{

namespace
{

struct SavedOverride : LevelOverrideData
{
    void Visit(Engine::Archive& archive)
    {
        ForEachField(*this, [&archive](std::string_view name, auto& value) { archive.Field(name, value); });
    }
};

constexpr ProfileRecords<SavedOverride> CourseOverrides{ProfileKind::Note, "course_overrides"};

} // namespace

std::optional<LevelOverrideData> ReadCourse(std::string_view text)
{
    const std::size_t slash = text.find('/');
    if (slash == text.npos)
        return std::nullopt;
    const std::size_t point = std::min(text.find('.', slash), text.size());
    const std::optional<int> node = point == text.size() ? -1 : Engine::ParseInteger<int>(text.substr(point + 1));
    if (!node)
        return std::nullopt;
    return LevelOverrideData{
        std::string(text.substr(0, slash)), std::string(text.substr(slash + 1, point - slash - 1)), *node};
}

void RequireCourse(const LevelOverrideData& course)
{
    const auto& balancing = *BalancingManager::Instance();
    const auto fits = [&course](const LevelData& level)
    {
        return level.m_enabled && level.m_id == course.m_level &&
               (course.m_node == -1 || level.m_nodeIndex == course.m_node);
    };
    const auto& environments = balancing.Get<EnvironmentBalancingData>().Data();
    if (std::ranges::count(environments, course.m_environment, &NameData::m_id) == 0)
        throw std::invalid_argument("there is no environment " + course.m_environment);
    if (std::ranges::none_of(balancing.Get<LevelBalancingData>().Data(), fits))
        throw std::invalid_argument(
            "there is no level " + course.m_level + (course.m_node == -1 ? "" : Engine::Format(".{0}", course.m_node)));
}

Engine::Task<bool> CourseManager::Initialise()
{
    const std::vector<SavedOverride> saved = CourseOverrides.Get();
    m_localCourseOverrides.assign(saved.begin(), saved.end());
    m_clearOverridesOnComplete = true;
    co_return true;
}

void CourseManager::SaveOverrides(
    std::vector<LevelOverrideData> overrides, bool clearOverridesOnCompletion, RIROSimulation* match)
{
    m_localCourseOverrides = std::move(overrides);
    m_clearOverridesOnComplete = clearOverridesOnCompletion;
    if (match)
        match->QueueHostEvent(
            {.m_type = HostEventInput::EventType::ChangeCourseOverrides,
             .m_clearOverrideOnCompletion = m_clearOverridesOnComplete,
             .m_levelOverrideDatas = m_localCourseOverrides});

    std::vector<SavedOverride> saved;
    for (const LevelOverrideData& level : m_localCourseOverrides)
        saved.push_back({level});
    CourseOverrides.Set(saved);
    PlayerProfile::Save();
}

} // namespace Game
