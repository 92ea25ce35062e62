#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/AssetSource.h"
#include "game/followers/LeaderboardManager.h"

#include <gmock/gmock.h>

using namespace Game;

namespace
{

class GameplayTest : public testing::Test
{
protected:
    Engine::Application m_application{{.m_assets = std::make_shared<Engine::FolderSource>("content")}};
    const Engine::Context::Scope m_current{m_application.GetContext()};
    const Engine::ConsoleCapture m_console;
    GameState m_state{8};
};

TEST_F(GameplayTest, EachModeHasItsRules)
{
    struct Case
    {
        GameMode m_mode;
        int m_nufPart;
        int m_levelsToPlay;
        bool m_showsRounds;
        int m_pointsForWinning;
        bool m_givesXPForLevel;
        bool m_givesXPForGame;
    };
    const GameModeManager& rules = *GameModeManager::Instance();
    for (const Case& mode :
         {Case{GameMode::Endless, 5, -1, false, 0, true, false}, Case{GameMode::BestOf, 5, 5, true, 10, false, true},
          Case{GameMode::NUF, 0, 3, false, 10, false, false}, Case{GameMode::NUF, 2, 5, true, 10, false, false},
          Case{GameMode::FriendsBestOf, 5, 5, true, 10, false, false}})
    {
        SCOPED_TRACE(Engine::Format("{0} {1}", mode.m_mode, mode.m_nufPart));
        m_state.m_mode = mode.m_mode;
        m_state.m_nufPart = mode.m_nufPart;
        m_state.m_totalCompletedLevels = 0;
        EXPECT_EQ(rules.LevelsToPlay(m_state), mode.m_levelsToPlay);
        EXPECT_EQ(GameModeManager::RoundNumberVisible(m_state), mode.m_showsRounds);
        EXPECT_EQ(rules.GetPointsEarned(m_state, 1), mode.m_pointsForWinning);
        EXPECT_EQ(rules.GetXPEarnedForLevel(m_state, 1) > 0, mode.m_givesXPForLevel);
        EXPECT_EQ(rules.GetXPEarnedForGame(m_state, 1) > 0, mode.m_givesXPForGame); // Friends have to be enough.

        m_state.m_totalCompletedLevels = mode.m_levelsToPlay - 1;
        EXPECT_EQ(rules.IsFinalLevel(m_state), mode.m_levelsToPlay > 0);
    }
    for (const int friends : {1, 2}) // The mode is still theirs.
    {
        PlayerState& player = m_state.m_players.Humans()[std::size_t(friends)];
        player.m_orvaneId = PlayerId(100 + friends);
        player.m_hasLeftTheGame = false;
        EXPECT_EQ(rules.CanEarnRewards(m_state), friends == 2);
        EXPECT_EQ(rules.GetXPEarnedForGame(m_state, 1) > 0, friends == 2);
    }
}

class LeaderboardTest : public GameplayTest
{
protected:
    LeaderboardTest() { m_state.m_mode = GameMode::BestOf; }

    void Sink(int id, int score, int frame)
    {
        PlayerState player;
        player.m_orvaneId = PlayerId(id);
        player.m_slotIndex = id;
        player.m_playerScore = score;
        m_leaderboard.PlayerSunkBall(*GameModeManager::Instance(), m_state, player, id == 3, SubFrame(frame));
    }
    std::vector<std::pair<std::int64_t, int>> PlayersWithPoints() const
    {
        std::vector<std::pair<std::int64_t, int>> players;
        for (const LeaderboardEntry& entry : m_leaderboard.Entries())
            players.emplace_back(std::int64_t(entry.m_orvaneId), entry.m_pointsEarned);
        return players;
    }

    LeaderboardManager& m_leaderboard = *LeaderboardManager::Instance();
};

TEST_F(LeaderboardTest, PlacesDecideAboutPoints)
{
    using testing::ElementsAre;
    using testing::Pair;
    Sink(1, 12, 500);
    Sink(2, 26, 400);
    Sink(3, 14, 450);
    Sink(4, 14, -1);
    Sink(1, 12, 500);
    EXPECT_THAT(PlayersWithPoints(), ElementsAre(Pair(1, 10), Pair(2, 8), Pair(3, 6), Pair(4, 0)));

    m_leaderboard.AdjustPoints(*GameModeManager::Instance(), m_state);
    m_leaderboard.Sort(LeaderboardManager::BySinkOrder);
    EXPECT_THAT(PlayersWithPoints(), ElementsAre(Pair(2, 10), Pair(3, 8), Pair(1, 6), Pair(4, 0)));
    m_leaderboard.Sort(LeaderboardManager::ByPreviousPoints); // 16, 14, 6 and 6.
    EXPECT_THAT(PlayersWithPoints(), ElementsAre(Pair(2, 10), Pair(4, 0), Pair(3, 8), Pair(1, 6)));
    // Among equals, the local player is first.
    EXPECT_EQ(m_leaderboard.GetUserPlacing(PlayerId(3), LeaderboardManager::ByTotalPoints), 2);
    EXPECT_EQ(m_leaderboard.GetUserPlacing(PlayerId(9), LeaderboardManager::ByTotalPoints), -1);
}

TEST_F(LeaderboardTest, WinnersAreOfTheLevelAndOfTheMatch)
{
    int changes = 0;
    m_leaderboard.OnWinnersChanged().Add([&] { ++changes; });
    Sink(4, 30, -1);
    m_leaderboard.SetWinningPlayer(m_state);
    EXPECT_EQ(m_leaderboard.Current(), (LeaderboardManager::Winners{NoPlayer, PlayerId(4)}));
    Sink(2, 10, 300);
    Sink(1, 10, 300);
    m_leaderboard.SetWinningPlayer(m_state);
    m_leaderboard.SetWinningPlayer(m_state);
    EXPECT_EQ(m_leaderboard.Current(), (LeaderboardManager::Winners{PlayerId(1), PlayerId(4)}));
    EXPECT_EQ(changes, 2);

    m_state.m_mode = GameMode::Endless;
    m_leaderboard.SetWinningPlayer(m_state);
    EXPECT_EQ(m_leaderboard.Current(), (LeaderboardManager::Winners{PlayerId(1), PlayerId(1)}));
}

} // namespace
