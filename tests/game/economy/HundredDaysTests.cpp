/*
 * Plays a hundred days for players of different skill and checks that new items keep coming, but
 * don't run out. A day is made of visits with matches, opening and buying chests, and long breaks
 * on the fixture's clock. Two generators are seeded alike: m_chance decides what the player does,
 * and the engine's own what the game draws, so the game's draws don't shift the player's.
 */
#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "tests/game/economy/EconomyFixture.h"
#include "tests/support/Seeds.h"

#include <iostream>

using namespace Game;
using namespace std::chrono_literals;

namespace
{

// How many of a hundred matches end in each place, as `simulate --skill all` tells.
struct Skill
{
    std::string_view m_name;
    std::array<int, 8> m_places;
};
// The shares of a row have to add up to 100, since DrawPlace() takes a number below 100 from them.
// With less, a high draw would end in a ninth place.
constexpr Skill Skills[] = {
    {"beginner", {18, 9, 8, 9, 10, 13, 20, 13}},
    {"learner", {45, 17, 10, 9, 10, 5, 3, 1}},
    {"good player", {82, 11, 6, 0, 1, 0, 0, 0}}};

// Somebody plays seven matches a day, in three visits. They wait for their chests, watch an advert every other day, and
// buy the chest that they like best whenever they can. No money is spent.
//
// HUNDRED_DAYS_SEEDS=1-99 plays more people, and tells what each of them wins day by day.
class HundredDaysTest : public EconomyFixture, public testing::WithParamInterface<std::tuple<Skill, int>>
{
protected:
    HundredDaysTest() { Engine::Random::Current().SetSeed(std::uint64_t(Seed())); }

    std::vector<Customization> LiveADay()
    {
        // A day has 2 + 2 + 3 = 7 matches. With 6 minutes for a match and breaks of 22 hours, it
        // lasts 22 hours and 42 minutes on the clock.
        for (const auto& [matches, break_] : {std::pair(2, 5h), std::pair(2, 6h), std::pair(3, 11h)})
        {
            for (int match = 0; match < matches; ++match)
            {
                Play();
                OpenChests();
                BuyChests();
            }
            m_clock->Advance(break_);
            // A chest that got ready during the break is opened now, and the next one starts to
            // wait.
            OpenChests();
        }
        if (m_chance.Range(0, 2) == 0)
            m_economy->m_chests.AwardFreeChest();
        return CustomizationUtils::TakeNewCustomizations();
    }

    void Tell(int day, const std::vector<Customization>& items) const
    {
        std::cout << Player().m_name << " " << Seed() << ", day " << day << ": ";
        for (const Customization& item : items)
            std::cout << GetDefinition(item)->Name() << " (" << Engine::EnumToText(GetDefinition(item)->m_rarity)
                      << "), ";
        std::cout << m_spent << " coins spent, " << m_economy->m_currency.Coins() << " left\n";
    }

private:
    static const Skill& Player() { return std::get<Skill>(GetParam()); }
    static int Seed() { return std::get<int>(GetParam()); }

    void Play()
    {
        m_clock->Advance(6min);
        // The count is raised before the reward, so it is 1 for the very first match, which
        // RewardMatch() is told about.
        const int matches = RIROSave::TotalGamesPlayed.Get() + 1;
        RIROSave::TotalGamesPlayed.Set(matches);
        const int place = DrawPlace();
        const auto& rules = BalancingManager::Instance()->GetSettings<BestOfGameModeSettings>();
        m_economy->RewardMatch(place, rules.GetXPEarned(place), matches == 1);
    }

    int DrawPlace()
    {
        int drawn = m_chance.Range(0, 100);
        int place = 1;
        for (const int share : Player().m_places)
        {
            // A beginner's 20 isn't below 18, so 2 is carried on to the next share, 9, and the
            // place is 2.
            if (drawn < share)
                break;
            drawn -= share;
            ++place;
        }
        return place;
    }

    void OpenChests()
    {
        ChestManager& chests = m_economy->m_chests;
        // Goes over a copy, because opening a chest takes it out of the manager's list.
        for (const ChestManager::Chest& chest : std::vector(chests.ChestInstances()))
            if (chest->Tracker().HasCompleted())
                chests.OpenChestInstance(chest);
        // Just the first chest is ever started, and the call does nothing while a timer is
        // running.
        if (!chests.ChestInstances().empty())
            chests.BeginTracker(chests.ChestInstances().front());
    }

    void BuyChests()
    {
        const auto& chests = BalancingManager::Instance()->Get<ChestBalancingData>();
        const ChestDefinition* first = chests.GetChest(chests.FIRST_TO_BUY); // Players are led to it.
        const ChestDefinition* favourite = chests.GetChest("coin_chest_" + std::to_string(1 + Seed() % 3));
        // Nothing spent yet means that the first purchase is still to come; from then on it is the
        // favourite, coin_chest_2 for seed 1. The condition pays as it checks, so a price must be
        // above 0: spending 0 succeeds, and the loop would never end.
        for (const ChestDefinition* chest = m_spent > 0 ? favourite : first;
             m_economy->m_currency.TrySpendValue(chest->m_price, CurrencyTypes::PREMIUM); chest = favourite)
        {
            m_economy->m_rewards.TryGiveRewards(chest->m_rewardID, {});
            m_spent += chest->m_price;
        }
    }

    Engine::Random m_chance{std::uint64_t(Seed())};
    int m_spent = 0;
};

} // namespace

TEST_P(HundredDaysTest, BringSomethingNewEachWeek)
{
    std::size_t count = 0;
    int lastDay = 0;
    for (int day = 1; day <= 100; ++day)
    {
        const std::vector<Customization> items = LiveADay();
        if (std::getenv("HUNDRED_DAYS_SEEDS"))
            Tell(day, items);
        count += items.size();
        if (!items.empty())
            lastDay = day;
        // Six days without anything new are allowed, a seventh isn't. lastDay begins at 0, so the
        // first item has to come by day 6.
        EXPECT_LT(day - lastDay, 7);
        if (day == 2)
            EXPECT_GE(count, 3U);
    }
    // Something has to be left to win after the hundred days.
    EXPECT_FALSE(std::ranges::all_of(GetItemsOfChests(), CustomizationUtils::IsCustomizationUnlocked));
}

// Pairs each skill with each seed, so the default seed makes three runs and 1-99 makes 297.
INSTANTIATE_TEST_SUITE_P(
    Seeds, HundredDaysTest,
    testing::Combine(testing::ValuesIn(Skills), testing::ValuesIn(Tests::WantedSeeds("HUNDRED_DAYS_SEEDS", "1"))));
