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

// The part of a login's digest that other users may know.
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

// Earlier numbers aren't known for sure, since the database may be an older copy. Among so many, a new one hits none.
std::int64_t DrawNumber()
{
    std::array<std::uint8_t, 4> bytes;
    Core::Cryptography::FillRandom(bytes);
    return std::bit_cast<std::uint32_t>(bytes) / 4 + 1000; // Half of all that there are remain above it.
}

// Nothing in it can be seen.
bool IsBlank(std::string_view text)
{
    const std::u16string unseen = std::u16string(Engine::WhiteSpace) + u"\u00AD\u200B\u200C\u200D\u2060\uFEFF";
    return Engine::ToUtf16(text).find_first_not_of(unseen) == std::u16string::npos;
}

} // namespace

Accounts::Accounts(
    Database& database, std::string_view loginKey, bool isFirstRun, AskProvider askProvider, Routes& routes)
    : m_database(database),
      m_tokens(loginKey),
      m_sessionTokens(loginKey, "session"),
      m_askProvider(std::move(askProvider))
{
    database.Execute("CREATE TABLE IF NOT EXISTS users ("
                     "id INTEGER PRIMARY KEY CHECK (id < 2147483648),"
                     "alias TEXT NOT NULL DEFAULT '',"
                     "standing INTEGER NOT NULL DEFAULT 0,"
                     "first_seen INTEGER NOT NULL,"
                     "last_seen INTEGER NOT NULL,"
                     "sessions INTEGER NOT NULL DEFAULT 0)");
    database.Execute("CREATE TABLE IF NOT EXISTS logins ("
                     "digest TEXT PRIMARY KEY,"
                     "type TEXT NOT NULL,"
                     "user INTEGER NOT NULL,"
                     "is_primary INTEGER NOT NULL,"
                     "seed TEXT)");
    if (!database.Find<int>("SELECT 1 FROM pragma_table_info('logins') WHERE name = 'seed'"))
        database.Execute("ALTER TABLE logins ADD COLUMN seed TEXT");
    database.Execute("CREATE INDEX IF NOT EXISTS logins_of_user ON logins (user)");
    database.Execute("CREATE TABLE IF NOT EXISTS sessions ("
                     "digest TEXT PRIMARY KEY, user INTEGER NOT NULL, began INTEGER NOT NULL) WITHOUT ROWID");
    database.Execute("CREATE INDEX IF NOT EXISTS sessions_of_user ON sessions (user, began)");
    database.Execute("CREATE INDEX IF NOT EXISTS sessions_by_age ON sessions (began)");
    m_nextNumber =
        isFirstRun ? *database.Find<std::int64_t>("SELECT coalesce(max(id) + 1, 1000) FROM users") : DrawNumber();

    for (const std::string api : {"/user/login/", "/user/v1/"})
    {
        routes.Add(api + "create", Access::Clients, this, &Accounts::Create);
        routes.Find(api + "create")->m_makesUsers = true;
        routes.Add(api + "login", Access::Clients, this, &Accounts::Login);
        routes.Find(api + "login")->m_isVital = true;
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

Accounts::Identity Accounts::MakeGuid(std::string seed) const
{
    Identity identity = MakeIdentity(std::string(Guid), m_tokens.Make(seed));
    identity.m_seed = std::move(seed);
    return identity;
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
        "INSERT INTO logins (digest, type, user, is_primary, seed) VALUES (?, ?, ?, ?, ?)"
        "ON CONFLICT DO UPDATE SET is_primary = max(is_primary, excluded.is_primary)",
        identity.m_digest, identity.m_type, user, isPrimary, identity.m_seed);
}

// As the user with that number, unless somebody has it.
std::int64_t Accounts::AddUser(Time now, std::optional<std::int64_t> number)
{
    if (!number || Exists(*number))
    {
        while (Exists(m_nextNumber))
            ++m_nextNumber;
        number = m_nextNumber++;
    }
    m_database.Execute(
        "INSERT INTO users (id, alias, first_seen, last_seen) VALUES (?, ?, ?, ?)", *number,
        Engine::Format("Tavelu{0:0000}", *number % 10'000), now, now);
    return *number;
}

// Whom the database has lost. None when the login wasn't made here.
std::optional<std::int64_t> Accounts::TakeBack(const Identity& identity, Time now)
{
    const auto origin = identity.m_type == Guid ? m_tokens.FindOrigin(identity.m_credentials) : std::nullopt;
    if (!origin)
        return std::nullopt;
    const std::int64_t user = AddUser(now, origin->m_user);
    Bind(user, MakeGuid(origin->m_seed), true);
    return user;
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

    const std::int64_t user = AddUser(call.m_time);
    if (isAnonymous)
        identity = MakeGuid(Tokens::MakeSeed(user));
    Bind(user, identity, true);
    return {{"user", Describe(user, identity)}};
}

JsonDictionary Accounts::Login(const Call& call)
{
    const Identity identity = ReadIdentity(call);
    std::optional<std::int64_t> user = OwnerOf(identity);
    if (!user)
        user = TakeBack(identity, call.m_time);
    if (!user)
        throw Refusal(ErrorForUnknown(identity.m_type), "Nobody has this login");
    if (StandingOf(*user) == Standing::Banned)
        throw Refusal(Error::UserBanned, "The user is banned");

    // The new session replaces the client's former one.
    if (const auto* previous = call.m_arguments.Find<std::string>("session_id"))
        m_database.Execute("DELETE FROM sessions WHERE digest = ?", Digest(*previous));
    m_database.Execute(
        "DELETE FROM sessions WHERE digest IN "
        "(SELECT digest FROM sessions WHERE user = ? ORDER BY began DESC LIMIT -1 OFFSET ?)",
        *user, Limits::Sessions - 1);
    const std::string session = m_sessionTokens.Make(Tokens::MakeSeed(*user));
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
    if (m_database.Find<std::int64_t>("SELECT count(*) FROM logins WHERE user = ?", call.m_user) >= Limits::Logins)
        throw Refusal(errorWhenTaken, "The user has too many logins");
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
    const auto& alias = call.Get<std::string>("alias");
    const bool hasControls = std::ranges::any_of(alias, [](unsigned char c) { return c < ' '; });
    if (IsBlank(alias) || alias.size() > Limits::Name || hasControls)
        throw Refusal(Error::Unknown, "The alias can't be used");
    m_database.Execute("UPDATE users SET alias = ? WHERE id = ?", alias, call.m_user);
    return {{"alias", alias}};
}

// Friendships come from identity providers.
JsonDictionary Accounts::ListFriends(const Call&)
{
    return {{"friends", JsonList()}};
}

JsonDictionary Accounts::Describe(std::int64_t user, const Identity& shown)
{
    // Owners see the token that they have just shown, and those that were made here; others see none.
    const auto tokenOf = [&](const std::string& digest, const std::optional<std::string>& seed) -> std::string
    {
        if (shown.m_type.empty() || digest == shown.m_digest)
            return shown.m_credentials;
        const Identity own = MakeGuid(seed.value_or(LoginTokens::OldSeed(user)));
        return digest == own.m_digest ? own.m_credentials : "";
    };

    JsonList services;
    for (const auto& [digest, type, isPrimary, seed] :
         m_database.List<std::string, std::string, bool, std::optional<std::string>>(
             "SELECT digest, type, is_primary, seed FROM logins WHERE user = ? ORDER BY rowid", user))
    {
        JsonDictionary service{{"type", type}, {"id", IdOf(digest)}, {"token", tokenOf(digest, seed)}};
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
