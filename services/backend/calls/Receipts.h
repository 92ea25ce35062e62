#pragma once

#include "services/backend/server/Content.h"
#include "services/backend/server/Routes.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// Purchases that players have been given what they paid for. Each receipt counts once, whoever shows it.
class Receipts
{
public:
    Receipts(Database& database, Routes& routes);

private:
    Engine::JsonDictionary Close(const Call& call);

    Database& m_database;
};

} // namespace Backend
