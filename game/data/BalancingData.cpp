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

std::vector<std::string> BalancingData::FindFaults() const
{
    std::vector<std::string> faults;
    const auto require = [&faults](bool isRight, std::string_view fault, const auto&... arguments)
    {
        if (!isRight)
            faults.push_back(Engine::Format(fault, arguments...));
    };
    const auto& chests = Get<ChestBalancingData>();
    const auto& rewards = Get<RewardBalancingData>();
    for (const ChestDefinition& chest : chests.Data())
        require(
            rewards.GetReward(chest.m_rewardID), "Chests.json: {0}.reward_id: there is no reward '{1}'",
            chest.m_chestID, chest.m_rewardID);
    const auto checkGachaChests = [&]<class Table>(const Table& table)
    {
        for (const GachaChestDefinition& chest : table.Data())
            require(
                chests.GetChest(chest.m_chestID), "{0}.json: there is no chest '{1}'", Table::NAME, chest.m_chestID);
    };
    checkGachaChests(Get<EarnedChestBalancingData>());
    checkGachaChests(Get<FreeChestBalancingData>());
    checkGachaChests(Get<NUFChestBalancingData>());
    for (const PlayerLevelData& level : Get<PlayerLevelBalancingData>().Data())
    {
        require(
            rewards.GetReward(level.m_rewardID), "PlayerLevel.json: {0}.reward_id: there is no reward '{1}'",
            level.m_id, level.m_rewardID);
        require(level.m_xpRequired > 0, "PlayerLevel.json: {0}.xp_required: levels can't be free", level.m_id);
    }
    return faults;
}

} // namespace Game
