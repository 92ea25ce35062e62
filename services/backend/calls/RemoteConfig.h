#pragma once

#include "services/backend/server/Content.h"
#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// Configuration by name, from the game's content: a file in Backend/RemoteConfig/ for each resource, and the balancing
// data that is built into the application too.
class RemoteConfig
{
public:
    RemoteConfig(Database& database, const Content& content, Routes& routes);

private:
    void Add(const std::string& name, const Engine::JsonDictionary& values);
    Engine::JsonDictionary Get(const Call& call);

    Engine::Dictionary<std::string, Engine::JsonDictionary> m_resources; // As they are sent.
};

} // namespace Backend
