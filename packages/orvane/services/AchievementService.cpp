#include "packages/orvane/services/AchievementService.h"

#include "packages/orvane/core/Helpers.h"

#include <algorithm>

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::Task;

Achievement Achievement::CreateFromDataTree(const JsonDictionary& data)
{
    Achievement achievement;
    achievement.m_id = data.Get<std::int32_t>("id");
    achievement.m_achievementId = data.Get<std::int32_t>("achievement_id", achievement.m_id);
    achievement.m_messageId = data.Get<std::int32_t>("message_id");
    achievement.m_name = data.Get<std::string>("name");
    for (const JsonDictionary* entry : Helpers::ObjectsIn(data.Find<Engine::JsonList>("locales")))
    {
        const Engine::JsonValue* value = entry->Find("value");
        achievement.m_locales.push_back({entry->Get<std::string>("key"), value ? *value : Engine::JsonValue()});
    }
    return achievement;
}

AchievementService::Cache& AchievementService::UserCache()
{
    const std::int64_t userId = CurrentUser() ? CurrentUser()->m_orvaneId : 0;
    if (std::exchange(m_userId, userId) != userId)
        m_userAchievements = {};
    return m_userAchievements;
}

Task<AchievementService::Achievements> AchievementService::GetAllAchievements(bool invalidateCache)
{
    return GetList("list", m_allAchievements, invalidateCache);
}

Task<AchievementService::Achievements> AchievementService::GetUserAchievements(bool invalidateCache)
{
    return GetList("user/list", UserCache(), invalidateCache);
}

Task<AchievementService::Achievements>
AchievementService::GetList(std::string_view subPath, Cache& cache, bool invalidateCache)
{
    if (cache.m_isCached && !invalidateCache)
        co_return cache.m_achievements;
    const Response response = co_await Post(subPath, Request::RequireAuth);
    if (response.Data())
    {
        cache = {.m_achievements = {}, .m_isCached = true};
        for (const JsonDictionary* data : Helpers::ObjectsIn(response.Find<Engine::JsonList>("data")))
            cache.m_achievements.push_back(Achievement::CreateFromDataTree(*data));
    }
    co_return cache.m_achievements;
}

Task<bool> AchievementService::AwardAchievementById(std::int32_t achievementId)
{
    if (std::ranges::count(UserCache().m_achievements, achievementId, &Achievement::m_achievementId) > 0)
        return Engine::CompletedTask(true);
    return Award({{"achievement_id", achievementId}});
}

Task<bool> AchievementService::AwardAchievementByName(std::string achievementName)
{
    if (std::ranges::count(UserCache().m_achievements, achievementName, &Achievement::m_name) > 0)
        return Engine::CompletedTask(true);
    return Award({{"achievement_name", std::move(achievementName)}});
}

Task<bool> AchievementService::Award(JsonDictionary arguments)
{
    if (!co_await PostForSuccess("user/add", Request::RequireAuth, std::move(arguments)))
        co_return false;
    co_await GetUserAchievements(true);
    co_return true;
}

} // namespace Orvane
