#pragma once

#include "services/backend/server/Content.h"
#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// What players can achieve, from the game's content, and what each has achieved.
class Achievements
{
public:
    Achievements(Database& database, const Content& content, Routes& routes);

private:
    Engine::JsonDictionary ListAll(const Call& call);
    Engine::JsonDictionary ListOfUser(const Call& call);
    Engine::JsonDictionary Add(const Call& call);

    Database& m_database;
    std::map<std::int64_t, Engine::JsonDictionary> m_achievements;
};

} // namespace Backend
