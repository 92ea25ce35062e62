#include "services/backend/calls/Blobs.h"

#include "services/backend/server/Ids.h"

#include <algorithm>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;

namespace
{

std::string IdentityOf(std::int64_t user)
{
    return "player:" + std::to_string(user);
}

JsonDictionary Describe(std::int64_t id, std::int64_t user)
{
    return {{"path", Engine::Format("blobs/{0}/{1}", user, id)}, {"id", id}};
}

} // namespace

Blobs::Blobs(Database& database, std::string loginKey, Routes& routes)
    : m_database(database),
      m_loginKey(std::move(loginKey))
{
    database.Execute("CREATE TABLE IF NOT EXISTS blobs ("
                     "id INTEGER PRIMARY KEY AUTOINCREMENT, user INTEGER NOT NULL, type TEXT NOT NULL)");
    database.Execute("CREATE INDEX IF NOT EXISTS blobs_of_user ON blobs (user)");
    routes.Add("/aws/login", Access::Players, this, &Blobs::Login);
    routes.Add("/blob/get_new", Access::Players, this, &Blobs::GetNew);
    routes.Add("/blob/get", Access::Players, this, &Blobs::List);
    routes.Add("/blob/delete", Access::Players, this, &Blobs::Delete);
}

JsonDictionary Blobs::Login(const Call& call)
{
    const std::string identity = IdentityOf(call.m_user);
    const std::string token = Sign(m_loginKey, identity);
    return {{"aws_creds", JsonDictionary{{"IdentityId", identity}, {"Token", token}}}, {"aws_role_arn", "player"}};
}

JsonDictionary Blobs::GetNew(const Call& call)
{
    if (call.Get<std::string>("aws_identity") != IdentityOf(call.m_user))
        throw Refusal(Orvane::Error::AWSError, "The identity is not the user's");
    if (m_database.Find<std::int64_t>("SELECT count(*) FROM blobs WHERE user = ?", call.m_user) >= Limits::Blobs)
        throw Refusal(Orvane::Error::AWSError, "The user has too many blobs");
    m_database.Execute(
        "INSERT INTO blobs (user, type) VALUES (?, ?)", call.m_user,
        Bounded(call.Get<std::string>("type"), Limits::Name));
    return Describe(m_database.LastId(), call.m_user);
}

JsonDictionary Blobs::List(const Call& call)
{
    JsonList blobs;
    for (const std::int64_t id : m_database.List<std::int64_t>(
             "SELECT id FROM blobs WHERE user = ? AND ?2 IN (type, '') ORDER BY id", call.m_user,
             call.m_arguments.Get<std::string>("type")))
        blobs.push_back(Describe(id, call.m_user));
    return {{"blobs", blobs}};
}

JsonDictionary Blobs::Delete(const Call& call)
{
    const auto& type = call.Get<std::string>("type");
    const auto listed = [&call](std::string_view key)
    {
        const auto* ids = call.m_arguments.Find<JsonList>(key);
        return ids ? std::optional(Distinct<std::int64_t>(*ids, Limits::Blobs)) : std::nullopt;
    };
    const auto chosen = listed("ids");
    const auto kept = listed("excluded_ids");
    const auto holds = [](const auto& ids, std::int64_t id) { return std::ranges::find(ids, id) != ids.end(); };

    for (const std::int64_t id :
         m_database.List<std::int64_t>("SELECT id FROM blobs WHERE user = ? AND type = ?", call.m_user, type))
        if ((!chosen || holds(*chosen, id)) && !(kept && holds(*kept, id)))
            m_database.Execute("DELETE FROM blobs WHERE id = ?", id);
    return {};
}

} // namespace Backend
