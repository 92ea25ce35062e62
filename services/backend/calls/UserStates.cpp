#include "services/backend/calls/UserStates.h"

#include "engine/json/JSON.h"
#include "services/backend/server/Ids.h"

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;

UserStates::UserStates(Database& database, Routes& routes) : m_database(database)
{
    database.Execute("CREATE TABLE IF NOT EXISTS user_states ("
                     "user INTEGER PRIMARY KEY, version TEXT NOT NULL, data TEXT NOT NULL)");
    routes.Add("/user/state/load", Access::Players, this, &UserStates::Load);
    const Routes::Completion addConflict = [this](const Call& call, JsonDictionary& reply)
    { AddConflict(call, reply); };
    routes.Add("/user/state/update", Access::Players, this, &UserStates::Update, addConflict);
    // A conflict is resolved with the version that the conflict told of, so this too overwrites only what was seen.
    routes.Add("/user/state/resolve", Access::Players, this, &UserStates::Update, addConflict);
}

JsonDictionary UserStates::Load(const Call& call)
{
    const auto stored =
        m_database.Find<std::string, std::string>("SELECT version, data FROM user_states WHERE user = ?", call.m_user);
    if (!stored)
        return {{"state", JsonDictionary()}};
    const auto& [version, data] = *stored;
    JsonDictionary state{{"version", version}};
    state["data"] = Engine::JSON::Deserialise(data); // Lists of members would copy it, and it may be large.
    JsonDictionary reply;
    reply["state"] = std::move(state);
    return reply;
}

JsonDictionary UserStates::Update(const Call& call)
{
    const auto& state = call.Get<JsonDictionary>("state");
    const std::string data = Engine::JSON::Serialise(Call::Require<JsonDictionary>(state, "data"));

    const auto stored =
        m_database.Find<std::string, std::string>("SELECT version, data FROM user_states WHERE user = ?", call.m_user);
    if (stored)
    {
        const auto& [version, storedData] = *stored;
        if (data == storedData) // Perhaps sent again, since the first reply was lost.
            return {{"state", JsonDictionary{{"version", version}}}};
        if (state.Get<std::string>("version") != version)
            return {{"conflict", JsonDictionary()}};
    }

    const std::string version = MakeId();
    m_database.Execute(
        "INSERT OR REPLACE INTO user_states (user, version, data) VALUES (?, ?, ?)", call.m_user, version, data);
    return {{"state", JsonDictionary{{"version", version}}}};
}

// Nobody waits to write meanwhile: however small the question was, the stored document may be large.
void UserStates::AddConflict(const Call& call, JsonDictionary& reply)
{
    if (reply.ContainsKey("conflict"))
        reply["conflict"] = std::move(Load(call)["state"]);
}

PublicTexts::PublicTexts(Database& database, Routes& routes) : m_database(database)
{
    database.Execute("CREATE TABLE IF NOT EXISTS public_texts ("
                     "kind INTEGER, user INTEGER, content TEXT NOT NULL, PRIMARY KEY (kind, user)) WITHOUT ROWID");
    for (const auto& [path, kind] :
         {std::pair("/public/user/state/", Kind::State),
          std::pair("/public_user_storage/v1/public/storage/", Kind::Storage)})
    {
        const std::string folder = path;
        routes.Add(folder + "get", Access::Clients, [this, kind = kind](const Call& call) { return Get(kind, call); });
        routes.Add(
            folder + "update", Access::Players, [this, kind = kind](const Call& call) { return Update(kind, call); });
    }
}

std::optional<std::string> PublicTexts::Find(Kind kind, std::int64_t user)
{
    return m_database.Find<std::string>(
        "SELECT content FROM public_texts WHERE kind = ? AND user = ?", int(kind), user);
}

JsonDictionary PublicTexts::Get(Kind kind, const Call& call)
{
    JsonList states;
    for (const auto user : Distinct<std::int64_t>(call.Get<JsonList>("users")))
        if (const auto content = Find(kind, user))
            states.push_back(JsonDictionary{{"id", user}, {"state", *content}});
    return {{"states", states}};
}

JsonDictionary PublicTexts::Update(Kind kind, const Call& call)
{
    m_database.Execute(
        "INSERT OR REPLACE INTO public_texts (kind, user, content) VALUES (?, ?, ?)", int(kind), call.m_user,
        Bounded(call.Get<std::string>("state"), Limits::Public));
    return {};
}

} // namespace Backend
