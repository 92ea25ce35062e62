#pragma once

#include "services/backend/calls/AskProvider.h"
#include "services/backend/calls/LoginTokens.h"
#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// Users, how they sign in, and their sessions.
//
// Whoever shows an identity's credentials is its owner. Those of a provider are new with every login, so that the
// provider is asked whose they are. Where none can be asked, only tokens that stay the same lead back to their user,
// and players whom a provider names by ids that others may know can't sign in. Only digests of credentials and sessions
// are stored.
//
// The database may be lost, or come back as an older copy. Whoever it doesn't know any more, but has a token that was
// made here, gets an account again, and new users have numbers that nobody had.
class Accounts
{
public:
    // Tokens of anonymous users are signed with the key. Only in a deployment's first run nobody can have a token yet.
    Accounts(Database& database, std::string_view loginKey, bool isFirstRun, AskProvider askProvider, Routes& routes);

    struct Session
    {
        std::string m_digest;
        std::int64_t m_user = 0;
    };
    // By what its user shows. Refused when there is none.
    Session FindSession(std::string_view id, Time now);
    // Told by the id alone, though the session may be over.
    std::optional<std::int64_t> OwnerOfSession(std::string_view id) const { return m_sessionTokens.OwnerOf(id); }

    // Staff may do what would be unfair among players.
    bool IsStaff(std::int64_t user);
    bool Exists(std::int64_t user);

    // A user as others may see it.
    Engine::JsonDictionary Describe(std::int64_t user) { return Describe(user, {}); }

    // Drops some sessions that have become too old. Returns how many.
    int Tidy(Time now, int most);

private:
    enum class Standing
    {
        Banned = -1,
        Player = 0,
        Staff = 1
    };

    struct Identity
    {
        std::string m_type;
        std::string m_credentials;
        std::string m_digest;
        std::optional<std::string> m_seed = {}; // Of a token that was made here.
    };

    Engine::JsonDictionary Create(const Call& call);
    Engine::JsonDictionary Login(const Call& call);
    Engine::JsonDictionary Upgrade(const Call& call);
    Engine::JsonDictionary AttachAndLogin(const Call& call);
    Engine::JsonDictionary Attach(const Call& call);
    Engine::JsonDictionary ChangeAlias(const Call& call);
    Engine::JsonDictionary ListFriends(const Call& call);

    Identity ReadIdentity(const Call& call) const;
    static Identity MakeIdentity(std::string type, std::string credentials);
    Identity MakeGuid(std::string seed) const;
    static bool CanBeBound(const Identity& identity);
    std::optional<std::int64_t> OwnerOf(const Identity& identity);
    std::optional<std::int64_t> TakeBack(const Identity& identity, Time now);
    std::int64_t AddUser(Time now, std::optional<std::int64_t> number = {});
    void Bind(std::int64_t user, const Identity& identity, bool isPrimary);
    Identity AddLogin(const Call& call, bool isPrimary, Orvane::Error errorWhenTaken);
    Standing StandingOf(std::int64_t user);

    Engine::JsonDictionary Describe(std::int64_t user, const Identity& shown);
    Engine::JsonDictionary DescribeLogin(const Call& call, const Identity& shown);

    Database& m_database;
    LoginTokens m_tokens;
    const Tokens m_sessionTokens;
    std::int64_t m_nextNumber; // Of a new user.
    const AskProvider m_askProvider;
};

} // namespace Backend
