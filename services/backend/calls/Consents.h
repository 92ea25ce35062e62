#pragma once

#include "services/backend/server/Content.h"
#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// What players are asked about their privacy, from the game's content, and what they answered.
class Consents
{
public:
    Consents(Database& database, const Content& content, Routes& routes);

private:
    Engine::JsonDictionary Check(const Call& call);
    Engine::JsonDictionary Update(const Call& call);

    Database& m_database;
    Engine::JsonDictionary m_question; // The part of a reply that is the same for all.
};

} // namespace Backend
