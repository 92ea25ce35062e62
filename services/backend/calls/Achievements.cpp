#include "services/backend/calls/Achievements.h"

#include <algorithm>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Orvane::Error;

Achievements::Achievements(Database& database, const Content& content, Routes& routes) : m_database(database)
{
    content.ForEach(
        "Achievements",
        [this](const JsonDictionary& record)
        {
            Call::Require<std::string>(record, "name");
            m_achievements.emplace(Call::Require<std::int64_t>(record, "id"), record);
        });

    database.Execute("CREATE TABLE IF NOT EXISTS achievements ("
                     "user INTEGER, achievement INTEGER, PRIMARY KEY (user, achievement)) WITHOUT ROWID");
    routes.Add("/achievement/v2/list", Access::Players, this, &Achievements::ListAll);
    routes.Add("/achievement/v2/user/list", Access::Players, this, &Achievements::ListOfUser);
    routes.Add("/achievement/v2/user/add", Access::Players, this, &Achievements::Add);
}

JsonDictionary Achievements::ListAll(const Call&)
{
    JsonList all;
    for (const auto& [id, achievement] : m_achievements)
        all.push_back(achievement);
    return {{"data", all}};
}

JsonDictionary Achievements::ListOfUser(const Call& call)
{
    JsonList achieved;
    for (const std::int64_t id :
         m_database.List<std::int64_t>("SELECT achievement FROM achievements WHERE user = ?", call.m_user))
        if (const auto found = m_achievements.find(id); found != m_achievements.end())
            achieved.push_back(found->second);
    return {{"data", achieved}};
}

JsonDictionary Achievements::Add(const Call& call)
{
    const auto id = call.m_arguments.Find<std::int64_t>("achievement_id");
    const auto* name = call.m_arguments.Find<std::string>("achievement_name");
    if (!id && !name)
        throw Refusal(Error::AchivementMissing, "Neither an id nor a name is given");

    const auto found = std::ranges::find_if(
        m_achievements, [&](const auto& entry)
        { return id ? entry.first == *id : entry.second.template Get<std::string>("name") == *name; });
    if (found == m_achievements.end())
        throw Refusal(Error::AchivementNotFound, "There is no such achievement");
    if (!m_database.Execute(
            "INSERT INTO achievements (user, achievement) VALUES (?, ?) ON CONFLICT DO NOTHING", call.m_user,
            found->first))
        throw Refusal(Error::AchivementAlreadyAchieved, "The user has achieved it already");
    return {};
}

} // namespace Backend
