#pragma once

#include "services/backend/server/Call.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// The requests that came already, so that none counts twice. One of a session is remembered until the session ends,
// since then it can't come again; others for a month.
class Nonces
{
public:
    // After the sessions' table is there.
    explicit Nonces(Database& database);

    // False when the request came before. The session is its digest, or empty.
    bool Take(std::int64_t nonce, std::string_view session, Time now);

    // Forgets some that are of no use any more. Returns how many.
    int Tidy(Time now, int most);

private:
    Database& m_database;
};

} // namespace Backend
