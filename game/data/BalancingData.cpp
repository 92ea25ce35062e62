#include "game/data/BalancingData.h"

#include "game/data/ContentFile.h"

namespace Game
{

namespace
{

template<class Tables, class Action>
void ForEach(Tables& tables, Action action)
{
    std::apply([&action](auto&... table) { (action(table), ...); }, tables);
}

std::string PathOf(std::string_view name)
{
    return Engine::Format("Resources/Balancing/{0}.json", name);
}

} // namespace

void BalancingData::LoadBuiltIn()
{
    ForEach(
        m_tables,
        []<class Table>(Table& table)
        {
            LoadContentFile(
                PathOf(Table::NAME),
                [&table](const Engine::JsonValue& rows)
                {
                    table.Load(rows);
                    return Table::Write(Table::Read(rows));
                });
        });
    LoadContentFile(
        PathOf("Settings"),
        [this](const Engine::JsonValue& entries)
        {
            m_settings.Load(entries);
            return m_settings.Serialize();
        });
}

void BalancingData::LoadTables(const Engine::JsonDictionary& data)
{
    ForEach(
        m_tables,
        [&data]<class Table>(Table& table)
        {
            const Engine::JsonValue* rows = data.Find(Table::NAME);
            if (!rows || rows->IsNull())
                return;
            try
            {
                table.Load(*rows);
                if (table.Data().empty())
                    throw std::invalid_argument("there are no rows");
            }
            catch (const std::exception& error)
            {
                throw std::invalid_argument(Engine::Format("{0}: {1}", Table::NAME, error.what()));
            }
        });
}

void BalancingData::RemoveDataNotForVersion(const ClientVersion& application)
{
    ForEach(
        m_tables,
        [&application]<class Table>(Table& table) { table.RemoveDataNotForVersion(application, Table::NAME); });
    m_settings.RemoveDataNotForVersion(application);
}

} // namespace Game
