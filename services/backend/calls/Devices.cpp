#include "services/backend/calls/Devices.h"

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;

Devices::Devices(Database& database, Accounts& accounts, Routes& routes) : m_database(database), m_accounts(accounts)
{
    database.Execute("CREATE TABLE IF NOT EXISTS devices ("
                     "id_type TEXT NOT NULL,"
                     "identifier TEXT NOT NULL,"
                     "user INTEGER NOT NULL,"
                     "type TEXT, model TEXT, os_version TEXT, locale TEXT, carrier TEXT,"
                     "push_channel TEXT, push_token TEXT,"
                     "PRIMARY KEY (identifier, id_type, user)) WITHOUT ROWID");
    database.Execute("CREATE INDEX IF NOT EXISTS devices_of_user ON devices (user)");
    routes.Add("/device/set", Access::Players, this, &Devices::Set);
    routes.Add("/device/register/apn", Access::Players, this, &Devices::RegisterPushToken);
    routes.Add("/user/v1/device/find", Access::Clients, this, &Devices::FindUsers);
}

Devices::Device Devices::DeviceOf(const Call& call)
{
    Device device{
        Bounded(call.Get<std::string>("device_id_type"), Limits::Name),
        Bounded(call.Get<std::string>("device_identifier"), Limits::Label)};
    const auto others = *m_database.Find<std::int64_t>(
        "SELECT count(*) FROM devices WHERE user = ? AND (identifier, id_type) <> (?, ?)", call.m_user,
        device.m_identifier, device.m_idType);
    if (others >= Limits::Devices)
        throw Refusal(Orvane::Error::Unknown, "The user has too many devices");
    return device;
}

JsonDictionary Devices::Set(const Call& call)
{
    const auto text = [&call](std::string_view key)
    { return Bounded(call.m_arguments.Get<std::string>(key), Limits::Label); };
    const auto [idType, identifier] = DeviceOf(call);
    m_database.Execute(
        "INSERT INTO devices (id_type, identifier, user, type, model, os_version, locale, carrier)"
        "VALUES (?, ?, ?, ?, ?, ?, ?, ?)"
        "ON CONFLICT DO UPDATE SET type = excluded.type, model = excluded.model, os_version = excluded.os_version,"
        "locale = excluded.locale, carrier = excluded.carrier",
        idType, identifier, call.m_user, text("device_type"), text("device"), text("os_version"), text("locale"),
        text("carrier"));
    return {};
}

JsonDictionary Devices::RegisterPushToken(const Call& call)
{
    const auto [idType, identifier] = DeviceOf(call);
    m_database.Execute(
        "INSERT INTO devices (id_type, identifier, user, push_channel, push_token) VALUES (?, ?, ?, ?, ?)"
        "ON CONFLICT DO UPDATE SET push_channel = excluded.push_channel, push_token = excluded.push_token",
        idType, identifier, call.m_user, Bounded(call.Get<std::string>("channel"), Limits::Name),
        Bounded(call.Get<std::string>("push_token"), Limits::Token));
    return {};
}

// Knowing a device is no proof of owning the users on it, so nothing here helps to sign in as them.
JsonDictionary Devices::FindUsers(const Call& call)
{
    const auto& device = call.Get<JsonDictionary>("device");
    JsonList users;
    for (const std::int64_t user : m_database.List<std::int64_t>(
             "SELECT user FROM devices WHERE identifier = ? AND id_type = ? ORDER BY user LIMIT 100",
             Call::Require<std::string>(device, "id"), Call::Require<std::string>(device, "type")))
        users.push_back(m_accounts.Describe(user));
    return {{"users", users}};
}

} // namespace Backend
