#pragma once

#include "services/backend/calls/Accounts.h"

namespace Backend
{

// What users have been promised and may claim once.
class Rewards
{
public:
    Rewards(Database& database, Accounts& accounts, Routes& routes);

    // The id by which the user claims it. The same reason gives the same reward again.
    std::string Promise(std::int64_t user, const Engine::JsonList& items, const std::string& reason);

private:
    Engine::JsonDictionary Award(const Call& call);
    Engine::JsonDictionary Create(const Call& call);

    Database& m_database;
    Accounts& m_accounts;
};

} // namespace Backend
