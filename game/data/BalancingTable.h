#pragma once

#include "game/data/BalancingRow.h"
#include "game/data/ClientVersion.h"
#include "packages/core/collections/ListUtils.h"

namespace Game
{

// The rows of one table of the game's design data. A row names its fields once, and says by what it is ordered:
//
//     struct NameData : BalancingRow
//     {
//         std::string m_id;
//
//         void Visit(Engine::Archive& archive) { archive.Field("id", m_id); }
//         const std::string& SortKey() const { return m_id; }
//     };
//
// A table has the name under which its rows are stored, and the look-ups that the game needs.
template<class Row>
class BalancingTable
{
public:
    // Whether the game can't do without any rows.
    static constexpr bool IS_REQUIRED = true;

    // The application's files without which it has no use for a row.
    static std::vector<std::string> FilesFor(const Row& /*row*/) { return {}; }

    // In the order of their versions, by text, and then of their keys.
    const std::vector<Row>& Data() const { return m_data; }

    void Load(const Engine::JsonValue& rows)
    {
        m_data = Read(rows);
        std::ranges::stable_sort(m_data, {}, PlaceOf);
    }

    // The first row whose version, test group and key are another one's, too; null when there is none.
    const Row* FindRepeated() const
    {
        const auto found = std::ranges::adjacent_find(m_data, {}, PlaceOf);
        return found == m_data.end() ? nullptr : &*found;
    }

    void RemoveDataNotForVersion(const ClientVersion& application, std::string_view tableName)
    {
        Game::RemoveDataNotForVersion(application, m_data, &Row::m_minClientVersion, tableName);
    }
    std::vector<std::string> Versions() const { return Distinct(&Row::m_minClientVersion); }

    // The rows in the data's own order, from and to their stored form.
    static std::vector<Row> Read(const Engine::JsonValue& rows)
    {
        std::vector<Stored> read = ReadBalancingList<Stored>(rows);
        return {std::move_iterator(read.begin()), std::move_iterator(read.end())};
    }
    static Engine::JsonValue Write(const std::vector<Row>& rows)
    {
        return Engine::ToJson(std::vector<Stored>(rows.begin(), rows.end()));
    }

protected:
    // The first row with that value in a field.
    template<class Field, class Value>
    const Row* Find(Field Row::*field, const Value& value) const
    {
        const auto found = std::ranges::find(m_data, value, field);
        return found == m_data.end() ? nullptr : &*found;
    }

    // Each value of a field once.
    template<class Owner>
    std::vector<std::string> Distinct(std::string Owner::*field) const
    {
        std::vector<std::string> values;
        for (const Row& row : m_data)
            Core::ListUtils::AddIfNotExist(values, row.*field);
        return values;
    }

private:
    struct Stored : Row
    {
        Stored() = default;
        Stored(const Row& row) : Row(row) {}

        void Visit(Engine::Archive& archive)
        {
            Row::Visit(archive);
            Row::VisitVersion(archive);
        }
    };

    static auto PlaceOf(const Row& row)
    {
        return std::tuple(std::string_view(row.m_minClientVersion), std::string_view(row.m_abVersion), row.SortKey());
    }

    std::vector<Row> m_data;
};

} // namespace Game
