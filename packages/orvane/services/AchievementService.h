#pragma once

#include "packages/orvane/users/AUserBasedService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Orvane
{

struct Achievement
{
    struct LocaleEntry
    {
        std::string m_key;
        Engine::JsonValue m_value;
    };

    static Achievement CreateFromDataTree(const Engine::JsonDictionary& data);

    std::int32_t m_id = 0;
    std::int32_t m_achievementId = 0; // Of the achievement itself, where the entry is one that a player holds.
    std::int32_t m_messageId = 0;
    std::string m_name;
    std::vector<LocaleEntry> m_locales;
};

// The achievements that there are, and those that the player holds. Both are asked for once.
class AchievementService : public AUserBasedService
{
public:
    using Achievements = std::vector<Achievement>;

    AchievementService() : AUserBasedService("achievement", "v2") {}

    // The last ones known, when the back-end doesn't answer.
    Engine::Task<Achievements> GetAllAchievements(bool invalidateCache = false);
    Engine::Task<Achievements> GetUserAchievements(bool invalidateCache = false);

    // Nothing is sent for one that the player is known to hold. Ends with whether the player holds it.
    Engine::Task<bool> AwardAchievementById(std::int32_t achievementId);
    Engine::Task<bool> AwardAchievementByName(std::string achievementName);

private:
    struct Cache
    {
        Achievements m_achievements;
        bool m_isCached = false;
    };

    Engine::Task<Achievements> GetList(std::string_view subPath, Cache& cache, bool invalidateCache);
    Engine::Task<bool> Award(Engine::JsonDictionary arguments);
    // Another player's don't count.
    Cache& UserCache();

    Cache m_allAchievements;
    Cache m_userAchievements;
    std::int64_t m_userId = 0;
};

} // namespace Orvane
