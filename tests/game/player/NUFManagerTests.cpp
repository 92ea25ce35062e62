#include "engine/scenes/AssetSource.h"
#include "engine/scenes/Assets.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "tests/game/profile/ProfileFixture.h"

using namespace Game;

namespace
{

class NUFManagerTest : public ProfileFixture
{
protected:
    NUFManagerTest() { Engine::Assets::Current().SetSource(std::make_shared<Engine::FolderSource>("content")); }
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
    for (const Case& player :
         {Case{1, 4, 0, 0, 30}, Case{1, 5, 0, 5, 30}, Case{2, 9, 1, 1, price}, Case{2, 9, 2, 2, 30},
          Case{3, 9, 1, 1, 30}})
    {
        PlayerProfile::SetInt("NUFVersion", player.m_version);
        PlayerProfile::SetInt("GamesPlayed", player.m_gamesPlayed);
        PlayerProfile::SetInt("PartsCompleted", player.m_part);
        std::int64_t coins = 30;
        NUFManager& flow = *NUFManager::Instance();
        flow.m_getCoins = [&] { return coins; };
        flow.m_addCoins = [&](std::int64_t more) { coins += more; };
        EXPECT_TRUE(flow.Initialise().Result());
        EXPECT_EQ(NUFManager::GetCurrentPart(), player.m_expectedPart);
        EXPECT_EQ(coins, player.m_expectedCoins);
        EXPECT_EQ(PlayerProfile::GetInt("NUFVersion", 0), 3);
    }
}

TEST_F(NUFManagerTest, LeadsThroughTwoMatches)
{
    NUFManager& flow = *NUFManager::Instance();
    int changes = 0;
    flow.OnNUFChanged().Add([&] { ++changes; });
    std::vector<std::string> courses;
    for (int part = 0; part <= 6; ++part)
    {
        flow.SetNUFCourseOverrides();
        const std::vector<LevelOverrideData>& course = CourseManager::Instance()->m_localCourseOverrides;
        courses.push_back(course.empty() ? "" : course.front().m_level);
        NUFManager::IncrementPartsCompleted();
    }
    const std::string second = "LEVELS_RECTANGLE_01";
    EXPECT_EQ(courses, (std::vector<std::string>{"LEVELS_STRIP_01", second, second, second, "", "", ""}));
    EXPECT_EQ(NUFManager::GetCurrentPart(), 5);
    EXPECT_EQ(changes, 0);

    flow.ResetNUF();
    EXPECT_EQ(NUFManager::GetCurrentPart(), 0);
    EXPECT_EQ(changes, 1);
}

TEST_F(NUFManagerTest, HasAnItemOfEachKindInItsFirstChests)
{
    using enum CustomizationType;
    for (const CustomizationType kind : {Balls, Flags, Trails, GoalVFX, Balls, Flags})
    {
        EXPECT_EQ(NUFManager::NextNUFChestCustomization(), kind);
        NUFManager::IncrementNUFChestsBought();
    }
    EXPECT_FALSE(NUFManager::NextChestBoughtIsNUFChest());
}

} // namespace
