#include "packages/core/keyvaluesave/DefaultSave.h"
#include "tests/game/economy/EconomyFixture.h"
#include "tests/game/economy/Ledger.h"

#include <random>

using namespace Game;

namespace
{

class LedgerPropertyTest : public EconomyFixture, public testing::WithParamInterface<unsigned>
{
protected:
    void Act()
    {
        ChestManager& chests = m_economy->m_chests;
        const auto anyChest = [&]
        { return m_expected.m_chestCount == 0 ? nullptr : chests.ChestInstances()[Draw(m_expected.m_chestCount)]; };
        switch (Draw(10))
        {
        case 0:
            m_expected.m_chestCount += chests.TryGiveEarnedChest();
            break;
        case 1:
            chests.BeginTracker(anyChest());
            break;
        case 2:
            if (const ChestManager::Chest chest = anyChest())
            {
                chests.OpenChestInstance(chest);
                chests.OpenChestInstance(chest);
                --m_expected.m_chestCount;
            }
            break;
        case 3:
            m_clock->Advance(std::chrono::hours(Draw(8)));
            chests.AwardFreeChest();
            break;
        case 4:
            m_economy->m_levels.AddXP(int(Draw(300)));
            break;
        case 5:
            if (m_economy->m_currency.TrySpendValue(500, CurrencyTypes::PREMIUM))
            {
                m_expected.m_coins -= 500;
                m_economy->m_rewards.TryGiveRewards("coin_chest_reward_1", {"Store"});
            }
            break;
        case 6:
            m_application->Step();
            m_saved = m_expected;
            break;
        case 7:
            Kill();
            m_expected = m_saved; // The rest is gone, all of it.
            break;
        case 8:
            Start(); // After an orderly end.
            m_saved = m_expected;
            break;
        default:
            m_economy->m_rewards.GiveRewards(RewardInstance(std::array{Prizes::PlayerLevel(1)}), {"Gift"});
            break;
        }
        for (const auto& [prize, balance] : std::exchange(m_reports.m_gained, {}))
            m_expected.Add(prize);
        m_expected.m_levels += int(std::exchange(m_reports.m_levels, {}).size());
    }

    // Leaves the disk as it is.
    void Kill()
    {
        const std::filesystem::path disk = m_folder.string() + "-killed";
        Core::DefaultSave::Instance().WaitUntilSaved();
        std::filesystem::copy(m_folder, disk);
        m_economy.reset();
        Restart();
        std::filesystem::remove_all(m_folder);
        std::filesystem::rename(disk, m_folder);
        Start();
    }

    std::size_t Draw(std::size_t end) { return m_random() % end; }

    std::mt19937 m_random{GetParam()};
    Ledger m_expected;
    Ledger m_saved;
};

} // namespace

TEST_P(LedgerPropertyTest, BalancesToTheUnit)
{
    for (int step = 0; step < 200; ++step)
    {
        Act();
        ASSERT_EQ(Ledger::Of(*m_economy), m_expected) << "Seed " << GetParam() << ", step " << step;
    }
    EXPECT_GT(m_expected.m_items.size(), 4U);
}

INSTANTIATE_TEST_SUITE_P(Seeds, LedgerPropertyTest, testing::Values(1U, 2U, 3U, std::random_device()()));
