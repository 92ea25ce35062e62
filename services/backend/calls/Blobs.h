#pragma once

#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// Names places where users may keep larger data, and the identity that they have there. What lies there is no matter
// of this server.
class Blobs
{
public:
    Blobs(Database& database, std::string loginKey, Routes& routes);

private:
    Engine::JsonDictionary Login(const Call& call);
    Engine::JsonDictionary GetNew(const Call& call);
    Engine::JsonDictionary List(const Call& call);
    Engine::JsonDictionary Delete(const Call& call);

    Database& m_database;
    const std::string m_loginKey;
};

} // namespace Backend
