#pragma once

#include <concepts>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <tuple>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Backend
{

// The file can't be used, or the SQL makes no sense.
class DatabaseError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// Somebody who may only read tried to write.
class MayNotWrite : public DatabaseError
{
public:
    using DatabaseError::DatabaseError;
};

// One row as its column's value, or a tuple of several.
template<class... Columns>
using Row = std::conditional_t<
    sizeof...(Columns) == 1, std::tuple_element_t<0, std::tuple<Columns...>>, std::tuple<Columns...>>;

// An SQLite file, for one thread. Values are always bound, never part of the SQL:
//
//     database.Execute("UPDATE users SET alias = ? WHERE id = ?", alias, id);
//     const std::optional<std::string> alias = database.Find<std::string>("SELECT alias FROM users WHERE id = ?", id);
//     for (const auto& [user, score] : database.List<std::int64_t, std::int64_t>("SELECT user, score FROM scores"))
//
// What a finished transaction wrote stays when the process is killed.
class Database
{
public:
    enum class Use
    {
        Write,
        Read // Beside the one that writes, which was there first.
    };

    // Makes the file if need be. An empty path is a database in memory.
    explicit Database(const std::filesystem::path& file, Use use = Use::Write);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // How many rows it wrote.
    template<class... Values>
    int Execute(std::string_view sql, const Values&... values);
    // In bytes, with what the transaction has changed so far.
    std::int64_t Size();
    std::int64_t FileSize(); // With the space within that is free again.
    // The number of the row that was added last.
    std::int64_t LastId() const;

    template<class... Columns, class... Values>
    std::optional<Row<Columns...>> Find(std::string_view sql, const Values&... values);
    template<class... Columns, class... Values>
    std::vector<Row<Columns...>> List(std::string_view sql, const Values&... values);

    // Whatever happens within takes place as a whole, or, after an exception, not at all.
    template<class Act>
    auto Transact(Act&& act)
    {
        return Enclose("BEGIN IMMEDIATE", act, "COMMIT", "ROLLBACK");
    }
    // The same as a part of a transaction.
    template<class Act>
    auto TransactWithin(Act&& act)
    {
        return Enclose("SAVEPOINT part", act, "RELEASE part", "ROLLBACK TO part; RELEASE part");
    }
    // All that is read within is of one moment.
    template<class Act>
    auto Look(Act&& act)
    {
        return Enclose("BEGIN", act, "COMMIT", "ROLLBACK");
    }

    // A full disk, for one, ends it early, and with it all that has been done in it.
    bool IsInTransaction() const;

private:
    // A statement on its way from the first value to the last row.
    class Run
    {
    public:
        Run(Database& database, std::string_view sql);
        ~Run();
        Run(const Run&) = delete;
        Run& operator=(const Run&) = delete;

        void Bind(std::nullptr_t);
        void Bind(std::integral auto value) { BindInteger(std::int64_t(value)); }
        void Bind(std::string_view value); // Not copied.
        template<class T>
        void Bind(const std::optional<T>& value)
        {
            value ? Bind(*value) : Bind(nullptr);
        }

        bool NextRow();

        template<class... Columns>
        Row<Columns...> Read()
        {
            m_column = -1;
            return Row<Columns...>{ReadNext(std::type_identity<Columns>())...};
        }

    private:
        void BindInteger(std::int64_t value);
        void Check(int result);

        // The next column of the row, from the first on.
        template<class T>
        T ReadNext(std::type_identity<T>)
        {
            ++m_column;
            return ReadColumn(std::type_identity<T>());
        }
        template<class T>
        std::optional<T> ReadColumn(std::type_identity<std::optional<T>>)
        {
            return IsNull() ? std::nullopt : std::optional(ReadColumn(std::type_identity<T>()));
        }
        template<std::integral T>
        T ReadColumn(std::type_identity<T>)
        {
            return T(ReadInteger());
        }
        std::string ReadColumn(std::type_identity<std::string>);
        std::int64_t ReadInteger();
        bool IsNull();

        sqlite3* m_connection;
        sqlite3_stmt* m_statement;
        int m_bound = 0;
        int m_column = 0;
    };

    struct TextHash : std::hash<std::string_view>
    {
        using is_transparent = void;
    };

    sqlite3_stmt* Prepare(std::string_view sql);
    int Changes() const;
    void RollBack(const char* sql) noexcept;
    template<class Act>
    auto Enclose(std::string_view begin, Act& act, std::string_view end, const char* rollBack);

    sqlite3* m_connection;
    std::unordered_map<std::string, sqlite3_stmt*, TextHash, std::equal_to<>> m_statements;
    std::jthread m_checkpoints;
};

template<class... Values>
int Database::Execute(std::string_view sql, const Values&... values)
{
    Run run(*this, sql);
    (run.Bind(values), ...);
    while (run.NextRow())
        ;
    return Changes();
}

template<class... Columns, class... Values>
std::optional<Row<Columns...>> Database::Find(std::string_view sql, const Values&... values)
{
    Run run(*this, sql);
    (run.Bind(values), ...);
    return run.NextRow() ? std::optional(run.Read<Columns...>()) : std::nullopt;
}

template<class... Columns, class... Values>
std::vector<Row<Columns...>> Database::List(std::string_view sql, const Values&... values)
{
    Run run(*this, sql);
    (run.Bind(values), ...);
    std::vector<Row<Columns...>> rows;
    while (run.NextRow())
        rows.push_back(run.Read<Columns...>());
    return rows;
}

template<class Act>
auto Database::Enclose(std::string_view begin, Act& act, std::string_view end, const char* rollBack)
{
    Execute(begin);
    try
    {
        auto result = act();
        Execute(end);
        return result;
    }
    catch (...)
    {
        RollBack(rollBack);
        throw;
    }
}

} // namespace Backend
