#include "services/backend/calls/Consents.h"

#include <algorithm>

namespace Backend
{

using Engine::JsonDictionary;

Consents::Consents(Database& database, const Content& content, Routes& routes) : m_database(database)
{
    const Engine::JsonValue question = content.Read("Backend/Consent.json");
    if (!question.As<JsonDictionary>() || !question.As<JsonDictionary>()->Find("consent"))
        throw std::runtime_error("Backend/Consent.json has no 'consent'");
    m_question = AsObject(question);

    database.Execute("CREATE TABLE IF NOT EXISTS consents ("
                     "user INTEGER PRIMARY KEY, action TEXT NOT NULL, platform TEXT NOT NULL, given INTEGER NOT NULL)");
    routes.Add("/consent/v1/check", Access::Players, this, &Consents::Check);
    routes.Add("/consent/v1/update", Access::Players, this, &Consents::Update);
}

JsonDictionary Consents::Check(const Call& call)
{
    JsonDictionary reply = m_question;
    const auto action = m_database.Find<std::string>("SELECT action FROM consents WHERE user = ?", call.m_user);
    reply["status"] = action ? "completed" : "needed";
    if (action)
        reply["action"] = *action;
    return reply;
}

JsonDictionary Consents::Update(const Call& call)
{
    constexpr auto Actions = std::to_array<std::string_view>({"rejected", "opt_in", "opt_out"});
    const auto& action = call.Get<std::string>("action");
    if (std::ranges::find(Actions, action) == Actions.end())
        throw Refusal(Orvane::Error::Unknown, "There is no action '" + action + "'");
    m_database.Execute(
        "INSERT OR REPLACE INTO consents (user, action, platform, given) VALUES (?, ?, ?, ?)", call.m_user, action,
        Bounded(call.Get<std::string>("platform"), Limits::Name), call.m_time);
    return {};
}

} // namespace Backend
