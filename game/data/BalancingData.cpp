#include "game/data/BalancingData.h"

#include "engine/scenes/Assets.h"
#include "game/data/ContentFile.h"

namespace Game
{

using Engine::JsonDictionary;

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

using Faults = BalancingData::Faults;

template<class... Arguments>
void Require(std::vector<std::string>& faults, bool isRight, std::string_view fault, const Arguments&... arguments)
{
    if (!isRight)
        faults.push_back(Engine::Format(fault, arguments...));
}

void CheckChests(const BalancingData& data, Faults& faults)
{
    const auto& chests = data.Get<ChestBalancingData>();
    for (const ChestDefinition& chest : chests.Data())
    {
        Require(
            faults.m_fatal, data.Get<RewardBalancingData>().GetReward(chest.m_rewardID),
            "Chests.json: {0}.reward_id: there is no reward '{1}'", chest.m_chestID, chest.m_rewardID);
        Require(
            faults.m_fatal, chest.m_price >= 0 && chest.m_timeToOpen >= 0,
            "Chests.json: {0}: the price and the time can't be below 0", chest.m_chestID);
    }
    const ChestDefinition* first = chests.GetChest(ChestBalancingData::FIRST_TO_BUY);
    Require(
        faults.m_fatal, first && first->m_price > 0,
        "Chests.json: new players have to find {0} in the store, for coins", ChestBalancingData::FIRST_TO_BUY);

    const auto checkGachaChests = [&]<class Table>(const Table& table)
    {
        for (const GachaChestDefinition& chest : table.Data())
        {
            Require(
                faults.m_fatal, chests.GetChest(chest.m_chestID), "{0}.json: there is no chest '{1}'", Table::NAME,
                chest.m_chestID);
            Require(
                faults.m_fatal, chest.m_weight >= 0, "{0}.json: {1}.weight: it can't be below 0", Table::NAME,
                chest.m_chestID);
        }
        if (std::derived_from<Table, GachaChestTable> && table.Data().size() > 1) // A weight of 0 switches a chest off.
            Require(
                faults.m_others, std::ranges::any_of(table.Data(), std::identity(), &GachaChestDefinition::m_weight),
                "{0}.json: no chest has a weight", Table::NAME);
    };
    checkGachaChests(data.Get<EarnedChestBalancingData>());
    checkGachaChests(data.Get<FreeChestBalancingData>());
    checkGachaChests(data.Get<NUFChestBalancingData>());
}

// In a sheet that was sorted, all lines without an ID follow the last reward.
void CheckRewards(const BalancingData& data, Faults& faults)
{
    for (const RewardDefinition& reward : data.Get<RewardBalancingData>().Data())
    {
        std::set<std::tuple<PrizeType, int, int>> kinds;
        for (const PrizeDefinition& prize : reward.m_prizes)
        {
            const bool isAnyItem = prize.m_type == PrizeType::Customisation && prize.m_prizeSecondaryData == -1;
            Require(
                faults.m_others,
                isAnyItem || kinds.emplace(prize.m_type, prize.m_prizeData, prize.m_prizeSecondaryData).second,
                "Rewards.json: {0}: two lines bring the same {1}: has the sheet been sorted?", reward.m_rewardID,
                prize.m_type);
        }
    }
}

void CheckLevels(const BalancingData& data, Faults& faults)
{
    Require(
        faults.m_fatal, !data.Get<LevelBalancingData>().GetAllUniqueLevelIDs().empty(),
        "Level.json: no level is enabled");
    const std::vector<PlayerLevelData>& levels = data.Get<PlayerLevelBalancingData>().Data();
    for (const PlayerLevelData& level : levels)
    {
        Require(
            faults.m_others, level.m_rewardID.empty() || data.Get<RewardBalancingData>().GetReward(level.m_rewardID),
            "PlayerLevel.json: {0}.reward_id: there is no reward '{1}'", level.m_id, level.m_rewardID);
        const bool isFirst = &level == &levels.front(); // Everybody has that one.
        Require(
            faults.m_others, isFirst || level.m_xpRequired > 0,
            "PlayerLevel.json: {0}.xp_required: levels can't be free", level.m_id);
        // The game goes by their order.
        const PlayerLevelData* last = isFirst || (&level)[-1].m_abVersion != level.m_abVersion ? nullptr : &level - 1;
        const int next = last ? last->SortKey() + 1 : 1;
        Require(
            faults.m_others, level.SortKey() <= next, "PlayerLevel.json: {0}: there is no level {1} before it",
            level.m_id, next);
    }
}

void CheckPlaces(const BalancingData& data, Faults& faults)
{
    for (const XPPlacementData& place : data.Get<XPBalancingData>().Data())
        Require(
            faults.m_others, place.m_placement > 0 && place.m_xp >= 0, "PlacementXP.json: place {0} can't earn {1} XP",
            place.m_placement, place.m_xp);
}

void CheckSettings(const BalancingSettings::ABVersion& group, Faults& faults)
{
    constexpr std::string_view MayBeNone[] = {
        "bot_lifetime_in_rounds", "free_chest_delay", "max_ad_watch_per_pvp_chest"}; // -1 says so.
    constexpr std::string_view Needed[] = {
        "best_of_levels_to_play",    "best_of_level_duration",        "level_duration",
        "goal_max_velocity_to_sink", "goal_bot_max_velocity_to_sink", "base_drag"};

    const Engine::JsonValue written = Engine::ToJson(group);
    for (const auto& [name, value] : written.As<JsonDictionary>()->Get<JsonDictionary>("balancing_settings"))
    {
        const double number = value.As<double>().value_or(0);
        const double least = std::ranges::count(MayBeNone, name) ? -1 : 0;
        Require(faults.m_fatal, number >= least, "Settings.json: {0}: it can't be below {1}", name, least);
        Require(
            faults.m_fatal, number > 0 || std::ranges::count(Needed, name) == 0,
            "Settings.json: {0}: there is no match without it", name);
    }
    const auto& bestOf = std::get<BestOfGameModeSettings>(group.m_settings);
    Require(
        faults.m_others, bestOf.m_lobbyPlayerJoinTime > 0,
        "Settings.json: best_of_lobby_player_join_time: bots would be there before the first player");
    const auto isForNothing = [](const std::vector<std::int32_t>& byPlace)
    { return byPlace.empty() || byPlace.front() <= 0; };
    Require(
        faults.m_fatal,
        !bestOf.m_pointsPerPlaceByLevel.empty() && std::ranges::none_of(bestOf.m_pointsPerPlaceByLevel, isForNothing),
        "Settings.json: best_of_points_per_place_level_1: nobody wins without points");
    Require(
        faults.m_fatal, !isForNothing(bestOf.m_finalXPBonus), "Settings.json: final_xp_bonus: nobody rises without it");
}

template<class Key>
std::string NameOf(const Key& key)
{
    if constexpr (requires { std::get<1>(key); })
        return Engine::Format("{0}, {1}", std::get<0>(key), std::get<1>(key));
    else
        return Engine::Format("{0}", key);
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

void BalancingData::LoadTables(const JsonDictionary& data)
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

void BalancingData::RemoveUnusable(
    const ClientVersion& application, JsonDictionary& tables, Engine::JsonValue& settings)
{
    const auto source = Engine::Assets::Current().Source();
    const Tables kinds;
    ForEach(
        kinds,
        [&]<class Table>(const Table&)
        {
            const auto read = [&source](const Engine::JsonValue& row)
            {
                for (const std::string& file : Table::FilesFor(Table::Read(row).front()))
                    if (!source->Read(file))
                        throw ContentError("there is no " + file);
            };
            if (Engine::JsonValue* rows = tables.Find(Table::NAME))
                Game::RemoveUnusable(application, Table::NAME, *rows, read);
        });
    Game::RemoveUnusable(
        application, "Settings", settings, [](const Engine::JsonValue& entry) { BalancingSettings().Load(entry); });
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
    CheckChests(*this, faults);
    CheckRewards(*this, faults);
    CheckLevels(*this, faults);
    CheckPlaces(*this, faults);
    for (const BalancingSettings::Entry& entry : m_settings.ClientVersions())
        for (const BalancingSettings::ABVersion& group : entry.m_abVersions)
            CheckSettings(group, faults);
    ForEach(
        m_tables,
        [&faults]<class Table>(const Table& table)
        {
            if constexpr (!std::same_as<Table, NUFChestBalancingData>) // Several of these may be alike.
                if (const auto* row = table.FindRepeated())
                    faults.m_others.push_back(
                        Engine::Format("{0}.json: two rows are '{1}'", Table::NAME, NameOf(row->SortKey())));
        });
    return faults;
}

std::set<std::string> BalancingData::Versions() const
{
    std::set<std::string> versions;
    ForEach(
        m_tables, [&versions](const auto& table)
        { std::ranges::copy(table.Versions(), std::inserter(versions, versions.end())); });
    for (const BalancingSettings::Entry& entry : m_settings.ClientVersions())
        versions.insert(entry.m_clientVersion);
    return versions;
}

} // namespace Game
