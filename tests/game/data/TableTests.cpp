/*
 * Fills single balancing tables from JSON rows and checks what they keep, how they order it and
 * what a lookup returns at the edges. The filter by client version is tried on plain lists of
 * version texts, since it takes a function that gets the version from an entry. Lookups that find
 * nothing return null or something empty, and several tests count the errors on the captured
 * console.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"
#include "game/data/BalancingData.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

class BalancingTableTest : public testing::Test
{
protected:
    template<class Table>
    static Table Load(std::string_view rows)
    {
        Table table;
        table.Load(Engine::JSON::Deserialise(rows));
        return table;
    }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(BalancingTableTest, KeepsTheEntriesOfTheBestVersion)
{
    using Versions = std::vector<std::string>;
    // Each case has the application's version, the entries and what must be left. The best isn't
    // simply the highest: for 1.4.3, 1.2.9 wins over 1.3.0 and 1.5.3 over 1.6.0. Entries that
    // share the best version all stay, as both 1.4.2 do. Texts that are no versions stay beside
    // the best one, as the last case shows.
    const std::tuple<std::string_view, Versions, Versions> cases[] = {
        {"1.4.3", {"1.3.9", "1.4.0", "1.4.2", "1.5.0", "1.4.2"}, {"1.4.2", "1.4.2"}},
        {"1.4.3", {"1.3.0", "1.2.0"}, {"1.3.0"}},
        {"1.4.3", {"1.2.0", "1.3.0"}, {"1.3.0"}},
        {"1.4.3", {"1.3.0", "1.2.9"}, {"1.2.9"}},
        {"1.4.3", {"1.5.3", "1.6.0"}, {"1.5.3"}},
        {"1.11.0", {"1.10.0", "1.9.5"}, {"1.9.5"}},
        {"1.4.3", {"1.4", "1.3.0", "2.4.3"}, {"1.3.0"}},
        {"0.4.3", {"0.4.0", "0.3.0"}, {"0.4.0"}},
        {"1.4.3",
         {"abc", "1.4.0", "1.4.", "1.4.0.0.0", "-1.4.0", "1"},
         {"abc", "1.4.0", "1.4.", "1.4.0.0.0", "-1.4.0", "1"}},
    };
    for (const auto& [application, versions, expected] : cases)
    {
        // The filter removes entries in place, and the cases are constant, so it works on a copy.
        Versions left = versions;
        RemoveDataNotForVersion(*ClientVersion::Parse(application), left, std::identity(), "Data");
        EXPECT_EQ(left, expected) << application;
    }
    // Five errors match the five texts of the last case that are no versions; 1.4.0 is the sixth
    // entry there. "abc" comes first and so has index 0.
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 5);
    EXPECT_TRUE(m_console.Contains("Data with invalid min client version: Data index: 0"));

    // An entry for another major version isn't used, even if that leaves the list empty.
    Versions none = {"1.4.0"};
    RemoveDataNotForVersion({2, 0, 0}, none, std::identity(), "Data");
    EXPECT_THAT(none, IsEmpty());
}

TEST_F(BalancingTableTest, PlayerLevelsFollowTheirNumbers)
{
    // The rows are ordered by the number in their ID: L_1, L_2, L_10. Sorted as text, L_10 would
    // come before L_2.
    const auto levels = Load<PlayerLevelBalancingData>(
        R"([{"ID": "L_10", "xp_required": 10}, {"ID": "L_2", "xp_required": 2.5}, {"ID": "L_1", "xp_required": 1}])");
    // A level picks a row by its position, so level 3 gets L_10, the third row. Levels below 1 get
    // the first row and those past the end the last. The 2.5 of L_2 is cut to 2.
    const std::pair<int, int> xpByLevel[] = {{-1, 1}, {0, 1}, {1, 1}, {2, 2}, {3, 10}, {45, 10}};
    for (const auto& [level, xp] : xpByLevel)
        EXPECT_EQ(levels.GetPlayerLevelData(level)->m_xpRequired, xp) << level;
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 2);

    EXPECT_EQ(PlayerLevelBalancingData().GetPlayerLevelData(1), nullptr);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 3);
}

TEST_F(BalancingTableTest, OnlyEnabledNodesCount)
{
    // Just a JSON true enables a row, so node 1 of A, with the number 1, is missing below. The
    // nodes come back in order although 2 is listed first, and a row without a node_index counts
    // as node -1.
    const auto levels = Load<LevelBalancingData>(R"([
        {"id": "A", "node_index": 2, "enabled": true}, {"id": "B", "node_index": 0, "enabled": false},
        {"id": "A", "node_index": 0, "enabled": true}, {"id": "A", "node_index": 1, "enabled": 1},
        {"id": "C", "enabled": true}])");
    EXPECT_THAT(levels.GetAllUniqueLevelIDs(), ElementsAre("A", "C"));
    EXPECT_THAT(levels.GetLevelNodes("A"), ElementsAre(0, 2));
    EXPECT_THAT(levels.GetLevelNodes("C"), ElementsAre(-1));
    EXPECT_THAT(levels.GetLevelNodes("B"), IsEmpty());
    EXPECT_TRUE(m_console.Contains("Could not find list of nodes for level with id B"));
}

TEST_F(BalancingTableTest, DrawsChestsByWeight)
{
    const auto chests = Load<EarnedChestBalancingData>(R"([
        {"chest_id": "c", "weight": 3}, {"chest_id": "a", "weight": 1}, {"chest_id": "b"}])");
    std::map<std::string, int> counts;
    // The weights 3 and 1 give "a" a quarter of 4000 draws, 1000. The standard deviation is about
    // 27, so a margin of 200 doesn't fail by chance. "b" has no weight and must never be drawn.
    for (int i = 0; i < 4000; ++i)
        ++counts[chests.GetRandomChestID()];
    EXPECT_THAT(counts, ElementsAre(testing::Pair("a", testing::_), testing::Pair("c", testing::_)));
    EXPECT_NEAR(counts["a"], 1000, 200);
    EXPECT_EQ(EarnedChestBalancingData().GetRandomChestID(), "");
}

TEST_F(BalancingTableTest, RewardsAreWrittenAsTheyWereRead)
{
    // Compared as text after a round trip, so the order of the keys and the lack of blanks have to
    // be just what Write() and Serialise() produce.
    constexpr std::string_view Json =
        R"([{"ID":"r","prizes":[{"Type":"SoftCurrency","PrizeData":-1,"SecondaryData":-1,"Min":5,"Max":9,"Weight":0.5},)"
        R"({"Type":"Customisation","PrizeData":0,"SecondaryData":4,"Min":1,"Max":1,"Weight":1}],)"
        R"("min_client_version":"1.2.3","version":"B"}])";
    const auto rewards = Load<RewardBalancingData>(Json);
    EXPECT_EQ(Engine::JSON::Serialise(RewardBalancingData::Write(rewards.Data())), Json);
    // The SoftCurrency prize is dropped and the Customisation one remains. IDs differ by case, so
    // "R" below finds nothing.
    const RewardDefinition kept = rewards.GetReward("r")->GetNonConsumableRewards();
    EXPECT_EQ(kept.m_prizes.size(), 1U);
    EXPECT_TRUE(kept.HasPrizes(PrizeType::Customisation));
    EXPECT_EQ(rewards.GetReward("R"), nullptr);
}

TEST(ClientVersion, WritesNumbersAsVersions)
{
    // The last three digits are the patch, the three before them the minor version and the rest
    // the major, which may be longer than three digits.
    EXPECT_EQ(VersionIntToString(1'002'003), "1.2.3");
    EXPECT_EQ(VersionIntToString(2'147'483'647), "2147.483.647");
}
