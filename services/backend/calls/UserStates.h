#pragma once

#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// One private document for each user, which several devices may edit. Each copy of it names the version that it is
// based on. A device that has missed an edit gets the newer document instead of overwriting it.
class UserStates
{
public:
    UserStates(Database& database, Routes& routes);

private:
    Engine::JsonDictionary Load(const Call& call);
    Engine::JsonDictionary Update(const Call& call);
    void AddConflict(const Call& call, Engine::JsonDictionary& reply);

    Database& m_database;
};

// Short texts that users publish about themselves, of two kinds.
class PublicTexts
{
public:
    enum class Kind
    {
        State,
        Storage
    };

    PublicTexts(Database& database, Routes& routes);

    std::optional<std::string> Find(Kind kind, std::int64_t user);

private:
    Engine::JsonDictionary Get(Kind kind, const Call& call);
    Engine::JsonDictionary Update(Kind kind, const Call& call);

    Database& m_database;
};

} // namespace Backend
