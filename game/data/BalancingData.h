#pragma once

#include "game/data/BalancingSettings.h"
#include "game/data/ChestTables.h"
#include "game/data/LevelTables.h"
#include "game/data/ProgressionTables.h"
#include "game/data/RewardBalancingData.h"

#include <set>

namespace Game
{

// The game's design data as a whole. The application brings its own, and the back-end may send other data in the same
// form. Loading ends with an exception when something can't be used, and leaves the data half changed then.
class BalancingData
{
public:
    using Tables = std::tuple<
        BotNameBalancingData, ChestBalancingData, EarnedChestBalancingData, EnvironmentBalancingData,
        FreeChestBalancingData, LevelBalancingData, NUFChestBalancingData, PlayerLevelBalancingData,
        RewardBalancingData, XPBalancingData>;

    template<class Table>
    const Table& Get() const
    {
        return std::get<Table>(m_tables);
    }
    const BalancingSettings& Settings() const { return m_settings; }

    // From the files in Resources/Balancing: one for each table, and one for the settings.
    void LoadBuiltIn();

    // Rows by the name of their table. Tables that aren't named stay as they are.
    void LoadTables(const Engine::JsonDictionary& data);
    void LoadSettings(const Engine::JsonValue& data) { m_settings.Load(data); }

    // Newer applications have more levels, or kinds of chests and prizes. What is sent for them and of no use to this
    // one goes out of such data.
    static void
    RemoveUnusable(const ClientVersion& application, Engine::JsonDictionary& tables, Engine::JsonValue& settings);

    // Drops what is for other versions of the application.
    void RemoveDataNotForVersion(const ClientVersion& application);

    // All that rows are made for.
    std::set<std::string> Versions() const;

    // What can't be so, a line for each. Unknown prizes are none of it: whoever gives them passes them over.
    struct Faults
    {
        std::vector<std::string>
            m_fatal; // Players could go no further: a chest never opens, or new ones can't buy any.
        std::vector<std::string> m_others; // The game gets along.
    };
    Faults FindFaults() const;

private:
    Tables m_tables;
    BalancingSettings m_settings;
};

} // namespace Game
