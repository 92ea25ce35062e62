#include "services/backend/storage/Database.h"

#include <chrono>
#include <condition_variable>
#include <fstream>
#include <mutex>

#include <sqlite3.h>

using namespace std::chrono_literals;

namespace Backend
{

namespace
{

constexpr std::int64_t PageSize = 4096;

[[noreturn]] void Fail(sqlite3* connection)
{
    if (sqlite3_errcode(connection) == SQLITE_READONLY)
        throw MayNotWrite(sqlite3_errmsg(connection));
    throw DatabaseError(sqlite3_errmsg(connection));
}

// SQLite's own files beside it take over who may read it.
void CreatePrivately(const std::filesystem::path& file)
{
    if (file.empty() || std::filesystem::exists(file))
        return;
    std::ofstream(file, std::ios::app).close();
    std::filesystem::permissions(file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
}

// SQLite's own way sleeps ever longer, where others need a few milliseconds.
int WaitForOthers(void*, int timesBefore)
{
    constexpr auto Pause = 500us;
    std::this_thread::sleep_for(Pause);
    return timesBefore < 5s / Pause;
}

sqlite3* Open(const std::filesystem::path& file)
{
    // Otherwise all threads wait for each other to count the memory that they take.
    [[maybe_unused]] static const int done = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
    CreatePrivately(file);
    sqlite3* connection = nullptr;
    const char* name = file.empty() ? ":memory:" : file.c_str();
    if (sqlite3_open(name, &connection) != SQLITE_OK)
    {
        const std::string reason = sqlite3_errmsg(connection);
        sqlite3_close(connection);
        throw DatabaseError(file.string() + ": " + reason);
    }
    sqlite3_busy_handler(connection, WaitForOthers, nullptr);
    return connection;
}

// Moves what was written from the log into the file, where waiting for the disk holds nobody up.
//
// Should a writer begin the log anew just then, this SQLite would take the new log for the old one, and lose what is
// written there. Nobody begins it anew while somebody reads it, or may write: so a second connection does, each time.
void Checkpoint(const std::stop_token& stop, const std::filesystem::path& file)
{
    constexpr int LongLog = 64 * 1024; // In pages.

    sqlite3* connection = Open(file);
    sqlite3* guard = Open(file);
    const auto run = [](sqlite3* on, const char* sql) { return sqlite3_exec(on, sql, nullptr, nullptr, nullptr); };
    run(connection, "SELECT 1 FROM sqlite_schema"); // It finds the log by reading.
    int length = 0;
    const auto move = [&](const char* begin) // True when that was everything.
    {
        int moved = -1;
        if (run(guard, begin) == SQLITE_OK)
            sqlite3_wal_checkpoint_v2(connection, nullptr, SQLITE_CHECKPOINT_PASSIVE, &length, &moved);
        run(guard, "COMMIT");
        return moved == length;
    };
    const auto moveBesideWriters = [&] { return move("BEGIN; SELECT 1 FROM sqlite_schema"); };
    std::mutex mutex;
    std::condition_variable_any stopped;
    std::unique_lock lock(mutex);
    while (!stopped.wait_for(lock, stop, 1s, [&stop] { return stop.stop_requested(); }))
    {
        // The next writer begins the log anew when everything has been moved, for which others have to stop writing. So
        // hardly anything is left to be done then. While somebody reads what is older, it can't.
        if (moveBesideWriters() && length > LongLog && moveBesideWriters() && moveBesideWriters())
            move("BEGIN IMMEDIATE");
    }
    sqlite3_close(guard);
    sqlite3_close(connection);
}

} // namespace

Database::Database(const std::filesystem::path& file, Use use) : m_connection(Open(file))
{
    if (use == Use::Read)
    {
        Execute("PRAGMA query_only = ON");
        Execute("PRAGMA cache_size = -8192");
        return;
    }
    // Some commits look through the whole cache, so it has few, large ones.
    Execute("PRAGMA page_size = " + std::to_string(PageSize));
    Execute("PRAGMA cache_size = -65536"); // In kilobytes. The ways to all rows of large tables fit in.
    Execute("PRAGMA journal_mode = WAL");
    Execute("PRAGMA synchronous = NORMAL");
    if (file.empty())
        return;
    Execute("PRAGMA wal_autocheckpoint = 0");
    Execute("PRAGMA journal_size_limit = 536870912"); // What a much too long log took is given back.
    m_checkpoints = std::jthread(Checkpoint, file);
}

Database::~Database()
{
    for (const auto& [sql, statement] : m_statements)
        sqlite3_finalize(statement);
    m_checkpoints = {};
    sqlite3_close(m_connection);
}

sqlite3_stmt* Database::Prepare(std::string_view sql)
{
    if (const auto found = m_statements.find(sql); found != m_statements.end())
        return found->second;
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v3(m_connection, sql.data(), int(sql.size()), SQLITE_PREPARE_PERSISTENT, &statement, nullptr))
        Fail(m_connection);
    return m_statements.emplace(sql, statement).first->second;
}

int Database::Changes() const
{
    return sqlite3_changes(m_connection);
}

std::int64_t Database::Size()
{
    return FileSize() - *Find<std::int64_t>("PRAGMA freelist_count") * PageSize;
}

std::int64_t Database::FileSize()
{
    return *Find<std::int64_t>("PRAGMA page_count") * PageSize;
}

std::int64_t Database::LastId() const
{
    return sqlite3_last_insert_rowid(m_connection);
}

bool Database::IsInTransaction() const
{
    return sqlite3_get_autocommit(m_connection) == 0;
}

void Database::RollBack(const char* sql) noexcept
{
    if (IsInTransaction()) // Some errors have done it already.
        sqlite3_exec(m_connection, sql, nullptr, nullptr, nullptr);
}

Database::Run::Run(Database& database, std::string_view sql)
    : m_connection(database.m_connection),
      m_statement(database.Prepare(sql))
{
}

Database::Run::~Run()
{
    sqlite3_reset(m_statement);
    sqlite3_clear_bindings(m_statement);
}

void Database::Run::Check(int result)
{
    if (result != SQLITE_OK)
        Fail(m_connection);
}

void Database::Run::Bind(std::nullptr_t)
{
    Check(sqlite3_bind_null(m_statement, ++m_bound));
}
void Database::Run::BindInteger(std::int64_t value)
{
    Check(sqlite3_bind_int64(m_statement, ++m_bound, value));
}
void Database::Run::Bind(std::string_view value)
{
    // Without an address the text would be null.
    const char* text = value.data() ? value.data() : "";
    Check(sqlite3_bind_text64(m_statement, ++m_bound, text, value.size(), SQLITE_STATIC, SQLITE_UTF8));
}

bool Database::Run::NextRow()
{
    const int result = sqlite3_step(m_statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        Fail(m_connection);
    return result == SQLITE_ROW;
}

bool Database::Run::IsNull()
{
    return sqlite3_column_type(m_statement, m_column) == SQLITE_NULL;
}
std::int64_t Database::Run::ReadInteger()
{
    return sqlite3_column_int64(m_statement, m_column);
}
std::string Database::Run::ReadColumn(std::type_identity<std::string>)
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, m_column));
    return text ? std::string(text, std::size_t(sqlite3_column_bytes(m_statement, m_column))) : std::string();
}

} // namespace Backend
