#include "services/backend/server/Nonces.h"

namespace Backend
{

namespace
{

constexpr Time Month = 30 * 24 * 60 * 60;

// Enough of a session's digest to tell it from others, in each of many rows.
constexpr std::size_t NameLength = 16;

} // namespace

Nonces::Nonces(Database& database) : m_database(database)
{
    database.Execute("CREATE TABLE IF NOT EXISTS nonces (nonce INTEGER PRIMARY KEY, taken INTEGER NOT NULL)");
    database.Execute("CREATE INDEX IF NOT EXISTS nonces_by_age ON nonces (taken)");
    database.Execute("CREATE TABLE IF NOT EXISTS session_nonces ("
                     "session TEXT, nonce INTEGER, PRIMARY KEY (session, nonce)) WITHOUT ROWID");
    database.Execute("CREATE TABLE IF NOT EXISTS ended_sessions (session TEXT PRIMARY KEY) WITHOUT ROWID");
    database.Execute(Engine::Format(
        "CREATE TRIGGER IF NOT EXISTS session_end AFTER DELETE ON sessions "
        "BEGIN INSERT OR IGNORE INTO ended_sessions VALUES (substr(old.digest, 1, {0})); END",
        NameLength));
}

bool Nonces::Take(std::int64_t nonce, std::string_view session, Time now)
{
    if (session.empty())
        return m_database.Execute("INSERT INTO nonces (nonce, taken) VALUES (?, ?) ON CONFLICT DO NOTHING", nonce, now);
    return m_database.Execute(
        "INSERT INTO session_nonces (session, nonce) VALUES (?, ?) ON CONFLICT DO NOTHING",
        session.substr(0, NameLength), nonce);
}

int Nonces::Tidy(Time now, int most)
{
    int dropped = m_database.Execute("DELETE FROM nonces WHERE taken < ? LIMIT ?", now - Month, most);
    while (dropped < most)
    {
        const auto session = m_database.Find<std::string>("SELECT session FROM ended_sessions LIMIT 1");
        if (!session)
            break;
        dropped += m_database.Execute("DELETE FROM session_nonces WHERE session = ? LIMIT ?", *session, most - dropped);
        if (dropped < most)
            dropped += m_database.Execute("DELETE FROM ended_sessions WHERE session = ?", *session);
    }
    return dropped;
}

} // namespace Backend
