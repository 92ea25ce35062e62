#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "tests/game/economy/EconomyFixture.h"

#include <random>

using namespace Game;

namespace
{

// What a player should have, counted from the prizes alone.
struct Ledger
{
    std::int64_t m_coins = 0;
    std::map<int, int> m_boosts = {{1, 5}, {2, 5}, {3, 5}};
    std::map<Customization, int> m_copies;
    std::set<Customization> m_items;
    std::size_t m_chestCount = 0;
    int m_levels = 0;

    bool operator==(const Ledger&) const = default;

    friend std::ostream& operator<<(std::ostream& out, const Ledger& ledger)
    {
        out << ledger.m_coins << " coins, boosts";
        for (const auto& [type, count] : ledger.m_boosts)
            out << " " << count;
        for (const auto& [item, count] : ledger.m_copies)
            out << ", " << count << " copies of " << int(item.m_type) << "-" << item.m_id;
        return out << ", " << ledger.m_items.size() << " items, " << ledger.m_chestCount << " chests, "
                   << ledger.m_levels << " levels";
    }

    void Add(const PrizeInstance& prize)
    {
        const Customization item = GetCustomization(prize);
        if (prize.m_type == PrizeType::SoftCurrency)
            m_coins += prize.m_quantity;
        else if (prize.m_type == PrizeType::Boost)
            m_boosts[prize.m_data] += prize.m_quantity;
        else if (prize.m_type == PrizeType::Customisation)
            Unlock(item);
        else if (prize.m_type == PrizeType::Duplicate)
        {
            const int needed = CustomizationUtils::GetRequiredDuplicatesForCustomization(item);
            EXPECT_FALSE(m_items.contains(item));
            m_copies[item] += prize.m_quantity;
            EXPECT_LE(m_copies[item], needed);
            if (m_copies[item] == needed)
                Unlock(item);
        }
    }

private:
    void Unlock(Customization item)
    {
        m_items.insert(item);
        m_copies.erase(item);
    }
};

class LedgerPropertyTest : public EconomyFixture, public testing::WithParamInterface<unsigned>
{
protected:
    // What the profile says.
    Ledger Count()
    {
        using enum CustomizationType;
        Ledger ledger;
        ledger.m_coins = m_economy->m_currency.Coins();
        for (auto& [type, count] : ledger.m_boosts)
            count = RIROSave::GetBoost(BoostType(type));
        for (const Customization& item : RIROSave::GetCustomizationsWithDuplicates())
            ledger.m_copies[item] = RIROSave::GetDuplicates(item);
        for (const auto& [type, owned] :
             {std::pair(Balls, &RIROSave::BallsOwned), std::pair(Flags, &RIROSave::FlagsOwned),
              std::pair(Trails, &RIROSave::BallTrailsOwned), std::pair(GoalVFX, &RIROSave::GoalVFXOwned)})
            for (const std::int32_t id : owned->Get())
                ledger.m_items.insert({type, id});
        ledger.m_chestCount = m_economy->m_chests.ChestInstances().size();
        ledger.m_levels = PlayerLevelManager::PlayerLevel() - 1;
        return ledger;
    }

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
        ASSERT_EQ(Count(), m_expected) << "Seed " << GetParam() << ", step " << step;
    }
    EXPECT_GT(m_expected.m_items.size(), 4U);
}

INSTANTIATE_TEST_SUITE_P(Seeds, LedgerPropertyTest, testing::Values(1U, 2U, 3U, std::random_device()()));
