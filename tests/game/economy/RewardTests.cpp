#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/economy/PrizeRandom.h"
#include "game/economy/RewardRoll.h"
#include "game/match/PlayerInput.h"
#include "game/player/NUFManager.h"
#include "tests/game/economy/EconomyFixture.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace
{

constexpr Customization Disco = {CustomizationType::Balls, 3}; // Rare: 20 copies, of 30 coins each.

// "Boost 1 x5"
std::vector<std::string> Describe(std::span<const PrizeInstance> prizes)
{
    std::vector<std::string> texts;
    for (const PrizeInstance& prize : prizes)
        texts.push_back(Engine::Format("{0} {1} x{2}", prize.m_type, prize.m_data, prize.m_quantity));
    return texts;
}

class RewardTest : public EconomyFixture
{
protected:
    RewardInstance Roll(std::string_view rewardID, int seed)
    {
        const auto& balancing = *BalancingManager::Instance();
        return RollReward(*balancing.Get<RewardBalancingData>().GetReward(rewardID), seed, balancing);
    }
    void Give(const PrizeInstance& prize) { m_economy->m_rewards.GiveRewards(RewardInstance({&prize, 1}), {"Test"}); }
};

} // namespace

TEST(PrizeRandomTest, DrawsTheSameNumbersForEver)
{
    const auto first = [](int seed)
    {
        PrizeRandom random(seed);
        return std::array{random.NextRaw(), random.NextRaw(), random.NextRaw()};
    };
    EXPECT_THAT(first(0), ElementsAre(1559595546, 1755192844, 1649316166));
    EXPECT_THAT(first(42), ElementsAre(1434747710, 302596119, testing::_));
    EXPECT_EQ(first(-42), first(42));
    EXPECT_EQ(first(std::numeric_limits<int>::min()), first(std::numeric_limits<int>::max()));
}

TEST(RewardInstanceTest, MergesPrizesOfTheSameThing)
{
    using namespace Prizes;
    const PrizeInstance prizes[] = {
        Boost(BoostType::Speed, 2),
        SoftCurrency(10),
        Boost(BoostType::Speed, 3),
        Boost(BoostType::Wings, 1),
        {PrizeType::SoftCurrency, 0, 3, 25, "Excess"}};
    RewardInstance reward(prizes);
    EXPECT_THAT(
        Describe(reward.GetPrizes()),
        ElementsAre("Boost 1 x5", "SoftCurrency -1 x10", "Boost 2 x1", "SoftCurrency 0 x25"));
    EXPECT_EQ(reward.TotalCoinValue(), 35);
    reward += reward;
    EXPECT_EQ(reward.GetPrizes().size(), 4U);
    EXPECT_EQ(reward.TotalCoinValue(), 70);
}

TEST_F(RewardTest, PassesOverPrizesThatItDoesNotKnow)
{
    UseTable("Rewards", R"([{"ID": "a", "prizes": [
        {"Type": "Boost", "PrizeData": 3, "SecondaryData": -1, "Min": 1, "Max": 1},
        {"Type": "Duplicate", "PrizeData": 4, "SecondaryData": 9, "Min": 1, "Max": 1},
        {"Type": "SoftCurrency", "PrizeData": -1, "SecondaryData": -1, "Min": 5, "Max": 5}]},
        {"ID": "b", "prizes": [{"Type": "Customisation", "PrizeData": 1, "SecondaryData": 9999, "Min": 1, "Max": 1}]},
        {"ID": "c", "prizes": [{"Type": "Customisation", "PrizeData": 1, "SecondaryData": 2, "Min": 1, "Max": 1}]}])");
    EXPECT_TRUE(m_economy->m_rewards.TryGiveRewards("a", {}));
    EXPECT_EQ(m_economy->m_currency.Coins(), 5);
    EXPECT_TRUE(m_console->Contains("a: there is no Boost 3"));
    for (const std::string id : {"a", "b", "c", "none"})
        EXPECT_EQ(m_economy->m_rewards.CanGive(id), id == "c") << id;
}

TEST_F(RewardTest, CopiesFromCommonOnAreOfWhatCanBeFound)
{
    UseTable("Rewards", R"([{"ID": "a", "prizes": [
        {"Type": "Duplicate", "PrizeData": 0, "SecondaryData": 1, "Min": 9, "Max": 9}]}])");
    const RewardInstance reward = Roll("a", 5);
    ASSERT_TRUE(reward.IsNotEmpty());
    for (const PrizeInstance& prize : reward.GetPrizes())
        EXPECT_EQ(GetDefinition(GetCustomization(prize))->m_rarity, CustomizationRarity::Uncommon);
}

TEST_F(RewardTest, RollsTheLinesOfARewardInTheirOrder)
{
    UseTable("Rewards", R"([{"ID": "a", "prizes": [
        {"Type": "Boost", "PrizeData": -1, "SecondaryData": -1, "Min": 9, "Max": 9},
        {"Type": "SoftCurrency", "PrizeData": -1, "SecondaryData": -1, "Min": 40, "Max": 43},
        {"Type": "Customisation", "PrizeData": 0, "SecondaryData": -1, "Min": 1, "Max": 1},
        {"Type": "Customisation", "PrizeData": 0, "SecondaryData": -1, "Min": 1, "Max": 1},
        {"Type": "Duplicate", "PrizeData": 2, "SecondaryData": 2, "Min": 10, "Max": 10}]}])");
    std::set<std::int64_t> coins;
    for (int seed = 0; seed < 50; ++seed)
    {
        const RewardInstance reward = Roll("a", seed);
        EXPECT_EQ(Describe(reward.GetPrizes()), Describe(Roll("a", seed).GetPrizes()));
        int copies = 0;
        int boosts = 0;
        std::set<int> items;
        for (const PrizeInstance& prize : reward.GetPrizes())
        {
            copies += prize.m_type == PrizeType::Duplicate ? prize.m_quantity : 0;
            boosts += prize.m_type == PrizeType::Boost ? prize.m_quantity : 0;
            if (prize.m_type == PrizeType::Customisation)
                items.insert(prize.m_secondaryData);
        }
        EXPECT_EQ(copies, 12) << "Packets of 4 are whole";
        EXPECT_EQ(boosts, 9);
        EXPECT_EQ(items.size(), 2U);
        coins.insert(reward.TotalCoinValue());
        EXPECT_TRUE(std::ranges::is_sorted(reward.GetPrizes(), {}, &PrizeInstance::m_type));
    }
    EXPECT_THAT(coins, ElementsAre(40, 41, 42, 43));
}

TEST_F(RewardTest, TheFirstBoughtChestsUnlockAnItemOfEachKind)
{
    using namespace CustomizationUtils;
    using enum CustomizationType;
    for (const CustomizationType type : {Balls, Flags, Trails, GoalVFX})
    {
        const std::vector<Customization> items = GetAcquirableCustomizationsByType().at(type);
        std::for_each(items.begin() + 1, items.end(), UnlockCustomization); // They lack a single one.
        const std::int32_t before = UnlockedCustomizationsCount(type);
        m_economy->m_rewards.TryGiveRewards("coin_chest_reward_1", {});
        EXPECT_GT(UnlockedCustomizationsCount(type), before);
    }
    EXPECT_FALSE(NUFManager::NextChestBoughtIsNUFChest());
}

TEST_F(RewardTest, SeasonalItemsAreNotFoundByChance)
{
    const std::size_t count = GetItemsOfChests().size();
    for (std::size_t i = 0; i <= count; ++i)
        m_economy->m_rewards.TryGiveRewards("level_reward_milestone", {});
    EXPECT_EQ(CustomizationUtils::UnlockedCustomizationsCount(), std::int32_t(count));
}

TEST_F(RewardTest, ChestsAreWorthTheirPriceToWhoHasAllItems)
{
    std::ranges::for_each(GetItemsOfChests(), CustomizationUtils::UnlockCustomization);
    for (const ChestDefinition& chest : BalancingManager::Instance()->Get<ChestBalancingData>().Data())
    {
        constexpr int Count = 100;
        const std::int64_t before = m_economy->m_currency.Coins();
        for (int i = 0; i < Count && chest.m_price > 0; ++i)
            m_economy->m_rewards.TryGiveRewards(chest.m_rewardID, {});
        const std::int64_t back = (m_economy->m_currency.Coins() - before) / Count;
        EXPECT_GE(back, chest.m_price * 4 / 10) << chest.m_chestID;
        EXPECT_LE(back, chest.m_price * 7 / 10) << chest.m_chestID;
    }
}

TEST_F(RewardTest, CopiesTooManyBecomeCoins)
{
    RIROSave::SetDuplicates(Disco, 18);
    Give({PrizeType::Duplicate, 0, Disco.m_id, 8, "Parts~Disco"});
    EXPECT_TRUE(CustomizationUtils::IsCustomizationUnlocked(Disco));
    EXPECT_EQ(m_economy->m_currency.Coins(), 180);
    Give({PrizeType::Duplicate, 0, Disco.m_id, 4, "Parts~Disco"});
    EXPECT_EQ(m_economy->m_currency.Coins(), 300);
    EXPECT_EQ(m_reports.m_gained.back().first.m_analyticsText, "ExcessParts~Disco");
    EXPECT_EQ(m_reports.m_gained.back().second, 300);
}

TEST_F(RewardTest, AnalyticsLearnOfCoinsThatAreGiven)
{
    m_economy->m_rewards.GiveCoins(30, "FirstChest");
    EXPECT_EQ(m_economy->m_rewards.Coins(), 30);
    EXPECT_THAT(m_reports.m_sources, ElementsAre("FirstChest"));
    EXPECT_EQ(m_reports.m_gained.at(0).second, 30);
}

TEST_F(RewardTest, RestoresOnlyWhatIsForKeeps)
{
    const auto reward = m_economy->m_rewards.TryRestoreRewards("level_reward_milestone", {});
    EXPECT_EQ(reward->GetPrizes().size(), 1U);
    EXPECT_EQ(m_economy->m_currency.Coins(), 0);
    EXPECT_FALSE(m_economy->m_rewards.TryGiveRewards("nonsense", {}));
    EXPECT_TRUE(m_console->Contains("nonsense"));
}

// ---- Levels ---------------------------------------------------------------------------------------------------------

TEST_F(RewardTest, ExperienceBringsLevelsAndEachItsReward)
{
    UseTable("PlayerLevel", R"([{"ID": "LEVEL_1", "reward_id": "level_reward", "xp_required": 60},
        {"ID": "LEVEL_2", "reward_id": "level_reward", "xp_required": 50},
        {"ID": "LEVEL_3", "reward_id": "nonsense", "xp_required": 0},
        {"ID": "LEVEL_4", "reward_id": "level_reward", "xp_required": 100}])");
    PlayerLevelManager& levels = m_economy->m_levels;
    EXPECT_EQ(levels.AddXP(49), 49);
    EXPECT_EQ(levels.XPToNextLevel(), 1);
    EXPECT_EQ(levels.AddXP(11), 10); // Through a level that needs nothing.
    EXPECT_EQ(levels.PlayerLevel(), 3);
    EXPECT_EQ(levels.AddXP(295), 5); // The last level goes on and on.
    EXPECT_EQ(levels.PlayerLevel(), 6);
    EXPECT_THAT(m_reports.m_levels, ElementsAre(2, 3, 4, 5, 6));
    EXPECT_EQ(m_economy->m_currency.Coins(), 4 * 50);

    m_popups.m_areReady = false;
    levels.ShowPopup();
    EXPECT_TRUE(m_popups.m_opened.empty());
    m_popups.m_areReady = true;
    levels.ShowPopup();
    levels.ShowPopup();
    EXPECT_THAT(m_popups.m_opened, ElementsAre("LevelUpPopup"));
    EXPECT_EQ(m_popups.m_contexts[0].As<RewardInstance>()->TotalCoinValue(), 4 * 50);
    m_application->Step();
    Start();
    EXPECT_EQ(levels.PlayerLevel(), 6);
    EXPECT_EQ(levels.PlayerXP(), 5);
}

TEST_F(RewardTest, NoLevelsHangOnEmptyRequirementsOrOnTheirOwnRewards)
{
    UseTable("Rewards", R"([{"ID": "more", "prizes": [
        {"Type": "SoftCurrency", "PrizeData": -1, "SecondaryData": -1, "Min": 5, "Max": 5},
        {"Type": "PlayerXP", "PrizeData": -1, "SecondaryData": -1, "Min": 9, "Max": 9},
        {"Type": "PlayerLevel", "PrizeData": -1, "SecondaryData": -1, "Min": 1, "Max": 1}]}])");
    UseTable("PlayerLevel", R"([{"ID": "LEVEL_1", "reward_id": "more", "xp_required": 0},
        {"ID": "LEVEL_2", "reward_id": "more", "xp_required": 0}])");
    EXPECT_EQ(m_economy->m_levels.AddXP(7), 7);
    EXPECT_EQ(PlayerLevelManager::PlayerLevel(), 2);
    m_economy->m_levels.ShowPopup();
    EXPECT_THAT(
        Describe(m_popups.m_contexts.at(0).As<RewardInstance>()->GetPrizes()), ElementsAre("SoftCurrency -1 x5"));
}

TEST_F(RewardTest, NobodyOwnsMoreBoostsThanMatchesTake)
{
    constexpr int Most = PlayerInput::MaxBoosts;
    BoostManager& boosts = *BoostManager::Instance();
    RIROSave::SaveBoost(BoostType::Speed, Most + 1); // By an earlier version.
    for (int gift = 0; gift < 2; ++gift)
        EXPECT_EQ(boosts.AddBoosts(BoostType::Wings, std::numeric_limits<int>::max()), Most);
    RIROSave::SaveBoost(BoostType::Bounce, 0);
    EXPECT_EQ(boosts.AddBoosts(BoostType::Bounce, 7), 7);
    EXPECT_THAT(boosts.GetBoostCountArray(), ElementsAre(Most, Most, 7));
}

TEST_F(RewardTest, ALevelWithinARewardLeavesItsBalancesAlone)
{
    using namespace Prizes;
    const PrizeInstance prizes[] = {SoftCurrency(10), PlayerLevel(2), PlayerXP(15), Boost(BoostType::Speed, 3)};
    m_economy->m_rewards.GiveRewards(RewardInstance(prizes), {.m_source = "Gift", .m_showsPopup = true});
    EXPECT_THAT(m_reports.m_sources, ElementsAre("LevelUp", "LevelUp", "Gift"));
    std::vector<int> balances;
    for (const auto& [prize, balance] : std::span(m_reports.m_gained).last(4))
        balances.push_back(balance);
    EXPECT_THAT(balances, ElementsAre(10, 3, 15, RIROSave::GetBoost(BoostType::Speed)));
    EXPECT_EQ(m_economy->m_currency.Coins(), 10 + 50 + 200);
    EXPECT_THAT(m_popups.m_opened, ElementsAre("RewardPopup"));
}
