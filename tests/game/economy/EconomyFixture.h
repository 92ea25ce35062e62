/*
 * Gives tests an economy that can be torn down and started again from the player's save, as if the
 * game had been relaunched. Start() lays the test's tables over the built-in ones, hands them to
 * the BalancingManager and builds the Economy on top. The tables, popups and reports belong to the
 * fixture and not to the economy, so they carry over from one start to the next. UseTable()
 * changes a table and starts again, because the economy is built on data that is already in place.
 */
#pragma once

#include "engine/json/JSON.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/Assets.h"
#include "game/customization/CustomizationUtils.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/player/BoostManager.h"
#include "game/profile/RIROSave.h"
#include "tests/game/profile/ProfileFixture.h"

// A player's economy over the game's own content, and over tables of a test.
class EconomyFixture : public ProfileFixture
{
protected:
    EconomyFixture() { Start(); }

    // After what was saved at the end of the last frame.
    void Start()
    {
        // The old economy was built from the managers of its time, so it goes before the restart,
        // and the new one is built from the instances found afterwards.
        m_economy.reset();
        Restart();
        Engine::Assets::Current().SetSource(Engine::OpenContent());
        Game::BalancingData balancing;
        // The order matters: the test's tables go over the built-in ones, and rows are filtered by
        // version last, so that the filter sees the test's rows too.
        balancing.LoadBuiltIn();
        balancing.LoadTables(m_tables);
        balancing.RemoveDataNotForVersion(Game::ClientVersion::Current());
        Game::BalancingManager::Instance()->Use(std::move(balancing));
        Game::RIROSave::Instance();
        m_economy.emplace(
            *Game::BalancingManager::Instance(), *Game::BoostManager::Instance(),
            Game::EconomyServices{m_popups, m_reports});
        // The chests aren't there until they have been read from the save.
        m_economy->m_chests.ReloadChests();
    }

    // Tables add up over several calls, and one of the same name replaces the earlier. The restart
    // drops whatever wasn't saved yet, so step the application first to keep it.
    void UseTable(const std::string& name, std::string_view rows)
    {
        m_tables[name] = Engine::JSON::Parse(rows);
        Start();
    }

    // All that chests can bring.
    static std::vector<Game::Customization> GetItemsOfChests()
    {
        std::vector<Game::Customization> all;
        for (const auto& [rarity, items] : Game::CustomizationUtils::GetAcquirableCustomizationsByRarity())
            all.insert(all.end(), items.begin(), items.end());
        return all;
    }

    // Records popups instead of showing them. An entry of m_contexts belongs to the entry of
    // m_opened at the same index.
    struct Popups : Game::IPopups
    {
        void Open(std::string trigger, Flow::UserData context) override
        {
            m_opened.push_back(std::move(trigger));
            m_contexts.push_back(std::move(context));
        }
        bool AreReady() const override { return m_areReady; }
        bool IsQuiet() const override { return true; }

        bool m_areReady = true;
        std::vector<std::string> m_opened;
        std::vector<Flow::UserData> m_contexts;
    };

    struct Reports : Game::IEconomyReports
    {
        // The spans own nothing, so their items are copied. There has to be a balance for each
        // prize, as both are read with the same index.
        void CurrencyGained(
            std::string_view source, std::span<const Game::PrizeInstance> prizes,
            std::span<const std::int32_t> balances) override
        {
            m_sources.emplace_back(source);
            for (std::size_t i = 0; i < prizes.size(); ++i)
                m_gained.emplace_back(prizes[i], balances[i]);
        }
        void ChestEquipped(bool hasStarted, std::string_view chestID, int minutesToOpen) override
        {
            // "+" marks a chest whose timer has begun and "-" one that was opened, so "+
            // nuf_chest_3 30" is the start of a chest of 30 minutes.
            m_chests.push_back(Engine::Format("{0} {1} {2}", hasStarted ? "+" : "-", chestID, minutesToOpen));
        }
        void PlayerLevelUp(int level) override { m_levels.push_back(level); }
        void CustomisationUnlocked(int /*level*/, std::string_view item) override { m_items.emplace_back(item); }

        std::vector<std::string> m_sources;
        std::vector<std::pair<Game::PrizeInstance, std::int32_t>> m_gained; // With the new balances.
        std::vector<std::string> m_chests;
        std::vector<int> m_levels;
        std::vector<std::string> m_items;
    };

    Engine::JsonDictionary m_tables;
    Popups m_popups;
    Reports m_reports;
    // Declared last and so destroyed first, since it was given m_popups and m_reports.
    std::optional<Game::Economy> m_economy;
};
