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
        [&application]<class Table>(Table& table)
        {
            table.RemoveDataNotForVersion(application, Table::NAME);
            if (Table::IS_REQUIRED && table.Data().empty())
                throw std::runtime_error(std::string(Table::NAME) + " has nothing for this version of the application");
        });
    m_settings.RemoveDataNotForVersion(application);
}

BalancingData::Faults BalancingData::FindFaults() const
{
    Faults faults;
    const auto require =
        [](std::vector<std::string>& list, bool isRight, std::string_view fault, const auto&... arguments)
    {
        if (!isRight)
            list.push_back(Engine::Format(fault, arguments...));
    };
    const auto& chests = Get<ChestBalancingData>();
    const auto& rewards = Get<RewardBalancingData>();
    for (const ChestDefinition& chest : chests.Data())
        require(
            faults.m_fatal, rewards.GetReward(chest.m_rewardID), "Chests.json: {0}.reward_id: there is no reward '{1}'",
            chest.m_chestID, chest.m_rewardID);
    const auto checkGachaChests = [&]<class Table>(const Table& table)
    {
        for (const GachaChestDefinition& chest : table.Data())
            require(
                faults.m_fatal, chests.GetChest(chest.m_chestID), "{0}.json: there is no chest '{1}'", Table::NAME,
                chest.m_chestID);
    };
    checkGachaChests(Get<EarnedChestBalancingData>());
    checkGachaChests(Get<FreeChestBalancingData>());
    checkGachaChests(Get<NUFChestBalancingData>());
    require(
        faults.m_fatal, !Get<LevelBalancingData>().GetAllUniqueLevelIDs().empty(), "Level.json: no level is enabled");

    const std::vector<PlayerLevelData>& levels = Get<PlayerLevelBalancingData>().Data();
    for (const PlayerLevelData& level : levels)
    {
        require(
            faults.m_others, level.m_rewardID.empty() || rewards.GetReward(level.m_rewardID),
            "PlayerLevel.json: {0}.reward_id: there is no reward '{1}'", level.m_id, level.m_rewardID);
        const bool isFirst = &level == &levels.front(); // Everybody has that one.
        require(
            faults.m_others, isFirst || level.m_xpRequired > 0,
            "PlayerLevel.json: {0}.xp_required: levels can't be free", level.m_id);
    }
    return faults;
}

} // namespace Game
