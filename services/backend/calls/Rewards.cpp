#include "services/backend/calls/Rewards.h"

#include "engine/json/JSON.h"
#include "services/backend/server/Ids.h"

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Orvane::Error;

Rewards::Rewards(Database& database, Accounts& accounts, Routes& routes) : m_database(database), m_accounts(accounts)
{
    database.Execute("CREATE TABLE IF NOT EXISTS rewards ("
                     "guid TEXT PRIMARY KEY,"
                     "user INTEGER NOT NULL,"
                     "reason TEXT NOT NULL,"
                     "items TEXT NOT NULL,"
                     "is_claimed INTEGER NOT NULL DEFAULT 0,"
                     "UNIQUE (user, reason))");
    routes.Add("/reward/award", Access::Players, this, &Rewards::Award);
    routes.Add("/reward/create", Access::Players, this, &Rewards::Create);
}

std::string Rewards::Promise(std::int64_t user, const JsonList& items, const std::string& reason)
{
    m_database.Execute(
        "INSERT INTO rewards (guid, user, reason, items) VALUES (?, ?, ?, ?) ON CONFLICT (user, reason) DO NOTHING",
        MakeId(), user, reason, Engine::JSON::Serialise(items));
    return *m_database.Find<std::string>("SELECT guid FROM rewards WHERE user = ? AND reason = ?", user, reason);
}

JsonDictionary Rewards::Award(const Call& call)
{
    const auto& guid = call.Get<std::string>("guid");
    const auto reward = m_database.Find<std::string, bool>(
        "SELECT items, is_claimed FROM rewards WHERE guid = ? AND user = ?", guid, call.m_user);
    if (!reward)
        throw Refusal(Error::RewardNotValid, "The user has no such reward");
    const auto& [items, isClaimed] = *reward;
    if (isClaimed)
        throw Refusal(Error::RewardAlreadyClaimed, "The reward was claimed already");
    m_database.Execute("UPDATE rewards SET is_claimed = 1 WHERE guid = ?", guid);
    return {{"guid", guid}, {"items", Engine::JSON::Deserialise(items)}};
}

JsonDictionary Rewards::Create(const Call& call)
{
    if (!m_accounts.IsStaff(call.m_user))
        throw Refusal(Error::RewardNotValid, "Only staff may create rewards");
    const auto& reward = call.Get<JsonDictionary>("reward");
    const auto user = Call::Require<std::int64_t>(reward, "user");
    if (!m_accounts.Exists(user))
        throw Refusal(Error::RewardNotValid, "There is no such user");

    const Engine::JsonValue* data = reward.Find("data");
    const JsonDictionary item{
        {"type", Call::Require<std::int64_t>(reward, "item")},
        {"amount", Call::Require<std::int64_t>(reward, "amount")},
        {"data", !data || data->As<std::string>() ? (data ? *data : "") : Engine::JSON::Serialise(*data)}};
    return {{"guid", Promise(user, {item}, MakeId())}};
}

} // namespace Backend
