#include "services/backend/calls/Accounts.h"

#include "engine/text/Trim.h"
#include "engine/text/Utf16.h"
#include "packages/core/cryptography/Cryptography.h"
#include "services/backend/server/Dates.h"
#include "services/backend/server/Ids.h"

#include <algorithm>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Orvane::Error;

namespace
{

constexpr std::string_view Guid = "guid";
constexpr Time SessionLength = 30 * 24 * 60 * 60;
constexpr int MostSessions = 10; // Of one user. Each start of the game is one.

// What others may know of a login.
std::string IdOf(const std::string& digest)
{
    return digest.substr(0, 16);
}

Error ErrorForUnknown(std::string_view type)
{
    return type == "facebook" ? Error::InvalidFacebookToken
           : type == "google" ? Error::InvalidGoogleToken
                              : Error::LoginFailed;
}

// Nothing in it can be seen.
bool IsBlank(std::string_view text)
{
    const std::u16string unseen = std::u16string(Engine::WhiteSpace) + u"\u00AD\u200B\u200C\u200D\u2060\uFEFF";
    return Engine::ToUtf16(text).find_first_not_of(unseen) == std::u16string::npos;
}

} // namespace

Accounts::Accounts(Database& database, std::string loginKey, AskProvider askProvider, Routes& routes)
    : m_database(database),
      m_loginKey(std::move(loginKey)),
      m_askProvider(std::move(askProvider))
{
    database.Execute("CREATE TABLE IF NOT EXISTS users ("
                     "id INTEGER PRIMARY KEY AUTOINCREMENT CHECK (id < 2147483648),"
                     "alias TEXT NOT NULL DEFAULT '',"
                     "standing INTEGER NOT NULL DEFAULT 0,"
                     "first_seen INTEGER NOT NULL,"
                     "last_seen INTEGER NOT NULL,"
                     "sessions INTEGER NOT NULL DEFAULT 0)");
    database.Execute("INSERT INTO sqlite_sequence (name, seq)"
                     "SELECT 'users', 999 WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'users')");
    database.Execute("CREATE TABLE IF NOT EXISTS logins ("
                     "digest TEXT PRIMARY KEY,"
                     "type TEXT NOT NULL,"
                     "user INTEGER NOT NULL,"
                     "is_primary INTEGER NOT NULL)");
    database.Execute("CREATE INDEX IF NOT EXISTS logins_of_user ON logins (user)");
    database.Execute("CREATE TABLE IF NOT EXISTS sessions ("
                     "digest TEXT PRIMARY KEY, user INTEGER NOT NULL, began INTEGER NOT NULL) WITHOUT ROWID");
    database.Execute("CREATE INDEX IF NOT EXISTS sessions_of_user ON sessions (user, began)");
    database.Execute("CREATE INDEX IF NOT EXISTS sessions_by_age ON sessions (began)");

    for (const std::string api : {"/user/login/", "/user/v1/"})
    {
        routes.Add(api + "create", Access::Clients, this, &Accounts::Create);
        routes.Add(api + "login", Access::Clients, this, &Accounts::Login);
        routes.Add(api + "upgrade", Access::Players, this, &Accounts::Upgrade);
    }
    routes.Add("/user/login/attach", Access::Players, this, &Accounts::AttachAndLogin);
    routes.Add("/user/v1/attach", Access::Players, this, &Accounts::Attach);
    routes.Add("/user/login/friendslist", Access::Players, this, &Accounts::ListFriends);
    routes.Add("/user/v1/friends", Access::Players, this, &Accounts::ListFriends);
    routes.Add("/user/alias", Access::Players, this, &Accounts::ChangeAlias);
}

Accounts::Session Accounts::FindSession(std::string_view id, Time now)
{
    std::string digest = Digest(id);
    const auto found = m_database.Find<std::int64_t, Time, int>(
        "SELECT user, began, standing FROM sessions JOIN users ON user = id WHERE digest = ?", digest);
    if (!found)
        throw Refusal(Error::InvalidSession, "There is no such session");
    const auto [user, began, standing] = *found;
    if (now - began > SessionLength)
        throw Refusal(Error::ExpiredSession, "The session has ended");
    if (Standing(standing) == Standing::Banned)
        throw Refusal(Error::UserBanned, "The user is banned");
    return {std::move(digest), user};
}

int Accounts::Tidy(Time now, int most)
{
    return m_database.Execute("DELETE FROM sessions WHERE began < ? LIMIT ?", now - SessionLength, most);
}

bool Accounts::IsStaff(std::int64_t user)
{
    return StandingOf(user) == Standing::Staff;
}

Accounts::Standing Accounts::StandingOf(std::int64_t user)
{
    return Standing(m_database.Find<int>("SELECT standing FROM users WHERE id = ?", user).value_or(0));
}

bool Accounts::Exists(std::int64_t user)
{
    return m_database.Find<int>("SELECT 1 FROM users WHERE id = ?", user).has_value();
}

// One API has the credentials beside the type.
Accounts::Identity Accounts::ReadIdentity(const Call& call) const
{
    const auto* login = call.m_arguments.Find<JsonDictionary>("login");
    const auto& type = login ? Call::Require<std::string>(*login, "type") : call.Get<std::string>("type");
    const auto& shown = login ? *login : call.Get<JsonDictionary>("payload");
    constexpr auto Types =
        std::to_array<std::string_view>({Guid, "facebook", "google", "apple_game_centre", "netflix"});
    if (std::ranges::find(Types, type) == Types.end())
        throw Refusal(Error::Unknown, "There is no login type '" + type + "'");

    const bool isKnownById = type == "apple_game_centre" || type == "netflix";
    if (type == Guid || !(m_askProvider || isKnownById))
        return MakeIdentity(type, login ? shown.Get<std::string>("token") : Call::Require<std::string>(shown, "token"));
    if (std::optional<std::string> player = m_askProvider ? m_askProvider(type, shown) : std::nullopt)
        return MakeIdentity(type, std::move(*player));
    throw Refusal(ErrorForUnknown(type), "The provider has not vouched for this player");
}

Accounts::Identity Accounts::MakeIdentity(std::string type, std::string credentials)
{
    std::string digest = Digest(type + ' ' + credentials);
    return {std::move(type), std::move(credentials), std::move(digest)};
}

// Two devices that made up the same token would share a user.
bool Accounts::CanBeBound(const Identity& identity)
{
    constexpr std::size_t ShortestGuid = 32;
    return identity.m_credentials.size() >= (identity.m_type == Guid ? ShortestGuid : 1);
}

std::optional<std::int64_t> Accounts::OwnerOf(const Identity& identity)
{
    return m_database.Find<std::int64_t>("SELECT user FROM logins WHERE digest = ?", identity.m_digest);
}

void Accounts::Bind(std::int64_t user, const Identity& identity, bool isPrimary)
{
    if (isPrimary)
        m_database.Execute("UPDATE logins SET is_primary = 0 WHERE user = ?", user);
    m_database.Execute(
        "INSERT INTO logins (digest, type, user, is_primary) VALUES (?, ?, ?, ?)"
        "ON CONFLICT DO UPDATE SET is_primary = max(is_primary, excluded.is_primary)",
        identity.m_digest, identity.m_type, user, isPrimary);
}

JsonDictionary Accounts::Create(const Call& call)
{
    Identity identity = ReadIdentity(call);
    const bool isAnonymous = identity.m_type == Guid && identity.m_credentials.empty();
    if (!isAnonymous && !CanBeBound(identity))
        throw Refusal(Error::CreateAccountFailed, "The token is too short");
    if (!isAnonymous && OwnerOf(identity))
        throw Refusal(
            identity.m_type == "apple_game_centre" ? Error::GameCenterAlreadyExists : Error::CreateAccountFailed,
            "There is a user with this login already");

    m_database.Execute("INSERT INTO users (first_seen, last_seen) VALUES (?, ?)", call.m_time, call.m_time);
    const std::int64_t user = m_database.LastId();
    m_database.Execute(
        "UPDATE users SET alias = ? WHERE id = ?", Engine::Format("Tavelu{0:0000}", user % 10'000), user);
    if (isAnonymous)
        identity = MakeIdentity(identity.m_type, GuidToken(user));
    Bind(user, identity, true);
    return {{"user", Describe(user, identity)}};
}

JsonDictionary Accounts::Login(const Call& call)
{
    const Identity identity = ReadIdentity(call);
    const std::optional<std::int64_t> user = OwnerOf(identity);
    if (!user)
        throw Refusal(ErrorForUnknown(identity.m_type), "Nobody has this login");
    if (StandingOf(*user) == Standing::Banned)
        throw Refusal(Error::UserBanned, "The user is banned");

    // It replaces the session that the client had before.
    if (const auto* previous = call.m_arguments.Find<std::string>("session_id"))
        m_database.Execute("DELETE FROM sessions WHERE digest = ?", Digest(*previous));
    m_database.Execute(
        "DELETE FROM sessions WHERE digest IN "
        "(SELECT digest FROM sessions WHERE user = ? ORDER BY began DESC LIMIT -1 OFFSET ?)",
        *user, MostSessions - 1);
    const std::string session = MakeId();
    m_database.Execute(
        "INSERT INTO sessions (digest, user, began) VALUES (?, ?, ?)", Digest(session), *user, call.m_time);

    const auto [firstSeen, lastSeen, sessions] =
        *m_database.Find<Time, Time, int>("SELECT first_seen, last_seen, sessions + 1 FROM users WHERE id = ?", *user);
    m_database.Execute("UPDATE users SET last_seen = ?, sessions = ? WHERE id = ?", call.m_time, sessions, *user);
    const JsonDictionary login{
        {"user", Describe(*user, identity)},
        {"session_id", session},
        {"first_seen", ToDate(firstSeen)},
        {"last_seen", ToDate(lastSeen)},
        {"session_count", sessions}};
    return {{"login", login}};
}

Accounts::Identity Accounts::AddLogin(const Call& call, bool isPrimary, Error errorWhenTaken)
{
    Identity identity = ReadIdentity(call);
    if (!CanBeBound(identity) || OwnerOf(identity).value_or(call.m_user) != call.m_user)
        throw Refusal(errorWhenTaken, "The token is too short, or another user's");
    Bind(call.m_user, identity, isPrimary);
    return identity;
}

JsonDictionary Accounts::Upgrade(const Call& call)
{
    return DescribeLogin(call, AddLogin(call, true, Error::UpgradeAccountFailed));
}

JsonDictionary Accounts::AttachAndLogin(const Call& call)
{
    return DescribeLogin(call, AddLogin(call, false, Error::BindFailed));
}

JsonDictionary Accounts::Attach(const Call& call)
{
    const Identity identity = AddLogin(call, false, Error::BindFailed);
    const JsonDictionary bound{
        {"user", Describe(call.m_user, identity)},
        {"service_type", identity.m_type},
        {"service_id", IdOf(identity.m_digest)},
        {"session_id", call.Get<std::string>("session_id")}};
    return {{"bind", bound}};
}

JsonDictionary Accounts::DescribeLogin(const Call& call, const Identity& shown)
{
    const JsonDictionary login{
        {"user", Describe(call.m_user, shown)}, {"session_id", call.Get<std::string>("session_id")}};
    return {{"login", login}};
}

JsonDictionary Accounts::ChangeAlias(const Call& call)
{
    constexpr std::size_t LongestAlias = 64;

    const auto& alias = call.Get<std::string>("alias");
    const bool hasControls = std::ranges::any_of(alias, [](unsigned char c) { return c < ' '; });
    if (IsBlank(alias) || alias.size() > LongestAlias || hasControls)
        throw Refusal(Error::Unknown, "The alias can't be used");
    m_database.Execute("UPDATE users SET alias = ? WHERE id = ?", alias, call.m_user);
    return {{"alias", alias}};
}

// Friendships come from identity providers.
JsonDictionary Accounts::ListFriends(const Call&)
{
    return {{"friends", JsonList()}};
}

std::string Accounts::GuidToken(std::int64_t user) const
{
    return Core::Cryptography::ToHex(Core::Cryptography::HmacSha256(m_loginKey, std::to_string(user)));
}

// With the tokens that its owner has to know: the one just shown, and the one that was made here.
JsonDictionary Accounts::Describe(std::int64_t user, const Identity& shown)
{
    const Identity own = shown.m_type.empty() ? Identity() : MakeIdentity(std::string(Guid), GuidToken(user));
    JsonList services;
    for (const auto& [digest, type, isPrimary] : m_database.List<std::string, std::string, bool>(
             "SELECT digest, type, is_primary FROM logins WHERE user = ? ORDER BY rowid", user))
    {
        const std::string token = digest == shown.m_digest ? shown.m_credentials
                                  : digest == own.m_digest ? own.m_credentials
                                                           : "";
        JsonDictionary service{{"type", type}, {"id", IdOf(digest)}, {"token", token}};
        if (isPrimary) // Its mere presence counts.
            service["primary"] = true;
        services.push_back(service);
    }
    const auto alias = m_database.Find<std::string>("SELECT alias FROM users WHERE id = ?", user).value_or("");
    return {
        {"id", user},
        {"name", "player" + std::to_string(user)},
        {"alias", alias},
        {"hasapp", true},
        {"services", services}};
}

} // namespace Backend
