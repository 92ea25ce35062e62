/*
 * Drives NUFManager over a profile in a temporary folder, with assets read from the content folder
 * and the fixture itself as the wallet. One test brings profiles of older versions up to version
 * 3, one walks through the parts and the course each of them sets, and one buys the first chests.
 * Progress is kept by static calls and in the profile, so the tests set it up through
 * PlayerProfile or count it up step by step.
 */
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/Assets.h"
#include "game/data/BalancingManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "tests/game/profile/ProfileFixture.h"

using namespace Game;

namespace
{

class NUFManagerTest : public ProfileFixture, private IWallet
{
protected:
    NUFManagerTest()
    {
        Engine::Assets::Current().SetSource(std::make_shared<Engine::FolderSource>("content"));
        m_flow.m_balancing = BalancingManager::Instance();
        m_flow.m_course = CourseManager::Instance();
        m_flow.m_wallet = this;
    }

    std::int64_t Coins() const override { return m_coins; }
    void GiveCoins(std::int32_t count, std::string_view /*source*/) override { m_coins += count; }

    NUFManager& m_flow = *NUFManager::Instance();
    std::int64_t m_coins = 0;
};

TEST_F(NUFManagerTest, BringsPlayersOfOlderVersionsAlong)
{
    const int price = 500;
    struct Case
    {
        int m_version;
        int m_gamesPlayed;
        int m_part;
        int m_expectedPart;
        int m_expectedCoins;
    };
    // A version 1 profile moves to part 5 from its fifth game on and stays at 0 with four. A
    // version 2 profile at part 1 has its 30 coins filled up to the price of 500, not raised by
    // 500; at part 2 it gets nothing. Version 3 is left alone.
    for (const Case& player :
         {Case{1, 4, 0, 0, 30}, Case{1, 5, 0, 5, 30}, Case{2, 9, 1, 1, price}, Case{2, 9, 2, 2, 30},
          Case{3, 9, 1, 1, 30}})
    {
        PlayerProfile::SetInt("NUFVersion", player.m_version);
        PlayerProfile::SetInt("GamesPlayed", player.m_gamesPlayed);
        PlayerProfile::SetInt("PartsCompleted", player.m_part);
        m_coins = 30;
        EXPECT_TRUE(m_flow.Initialise().Result());
        EXPECT_EQ(NUFManager::GetCurrentPart(), player.m_expectedPart);
        EXPECT_EQ(m_coins, player.m_expectedCoins);
        EXPECT_EQ(PlayerProfile::GetInt("NUFVersion", 0), 3);
    }
}

TEST_F(NUFManagerTest, LeadsThroughTwoMatches)
{
    int changes = 0;
    m_flow.OnNUFChanged().Add([&] { ++changes; });
    std::vector<std::string> courses;
    for (int part = 0; part <= 6; ++part)
    {
        m_flow.SetNUFCourseOverrides();
        const std::vector<LevelOverrideData>& course = CourseManager::Instance()->m_localCourseOverrides;
        courses.push_back(course.empty() ? "" : course.front().m_level);
        NUFManager::IncrementPartsCompleted();
    }
    const std::string second = "LEVELS_RECTANGLE_01";
    EXPECT_EQ(courses, (std::vector<std::string>{"LEVELS_STRIP_01", second, second, second, "", "", ""}));
    // Seven increments end at 5, so the count stops there. They raise no change event; only the
    // reset below does.
    EXPECT_EQ(NUFManager::GetCurrentPart(), 5);
    EXPECT_EQ(changes, 0);

    m_flow.ResetNUF();
    EXPECT_EQ(NUFManager::GetCurrentPart(), 0);
    EXPECT_EQ(changes, 1);
}

TEST_F(NUFManagerTest, HasAnItemOfEachKindInItsFirstChests)
{
    using enum CustomizationType;
    // Four kinds come once each, then the first two again. After these six the next chest is an
    // ordinary one.
    for (const CustomizationType kind : {Balls, Flags, Trails, GoalVFX, Balls, Flags})
    {
        EXPECT_EQ(NUFManager::NextNUFChestCustomization(), kind);
        NUFManager::IncrementNUFChestsBought();
    }
    EXPECT_FALSE(NUFManager::NextChestBoughtIsNUFChest());
}

} // namespace
