/*
 * Reads categories of settings from short JSON texts and checks the fields, and the answers that
 * the settings work out from them. Load() parses a text and has Engine::FromJson() fill a
 * category, inside the context of an application that the fixture makes first. Messages about bad
 * values go to the captured console, where the tests look for them.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/json/JsonRecords.h"
#include "game/data/DuplicatesSettings.h"
#include "game/data/GameModeSettings.h"
#include "game/data/PlaySettings.h"
#include "game/data/SettingsFields.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace
{

class SettingsTest : public testing::Test
{
protected:
    // Category can't be deduced from the argument, so the caller has to name it.
    template<class Category>
    static Category Load(std::string_view json)
    {
        return Engine::FromJson<Category>(Engine::JSON::Deserialise(json));
    }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(SettingsTest, ReadsValuesOfManyKinds)
{
    // A fraction counts by its whole part: 0.5 is 0 and so false, 1.5 is 1 and so true. A JSON
    // true is not taken as 1.
    const std::pair<std::string_view, bool> flags[] = {
        {"1", true}, {"0", false}, {"true", false}, {"0.5", false}, {"1.5", true}};
    for (const auto& [json, expected] : flags)
    {
        const auto bots =
            Load<BotBalancingSettings>(Engine::Format("{{\"replace_leaving_players_with_bots\": {0}}}", json));
        EXPECT_EQ(bots.m_replaceLeavingPlayersWithBots, expected) << json;
    }

    // Slashes part the numbers. A leading blank, a plus and a minus are accepted, a bare number
    // makes a list of one, and an empty text or null an empty list. What isn't a number becomes 0,
    // so the later items keep their places.
    const std::pair<std::string_view, std::vector<std::int32_t>> lists[] = {
        {R"("10/20/x")", {10, 20, 0}}, {R"(" 10/+20/-3")", {10, 20, -3}}, {R"("")", {}}, {"5", {5}}, {"null", {}}};
    for (const auto& [json, expected] : lists)
        EXPECT_EQ(Load<MiscSettings>(Engine::Format("{{\"rate_game_delay\": {0}}}", json)).m_rateGameDelays, expected)
            << json;
    // The index counts from zero, so 2 is the "x" of "10/20/x".
    EXPECT_TRUE(m_console.Contains("Failed to Load Int List. Invalid Value in rate_game_delay at index 2"));

    // A number given for a text field is kept as text, and 2.5 is cut to 2. A quoted "9" is not
    // read as a number. 3000000000 is above 2147483647, the largest signed 32-bit value, and
    // throws instead of wrapping round.
    const auto bots =
        Load<BotBalancingSettings>(R"({"bot_version": 1.5, "initial_bot_count": 2.5, "max_bots_per_round": "9"})");
    EXPECT_EQ(bots.m_botVersion, "1.5");
    EXPECT_EQ(bots.m_initialBotCount, 2);
    EXPECT_EQ(bots.m_maxBotsAddedPerRound, 1);
    EXPECT_THROW(Load<BotBalancingSettings>(R"({"initial_bot_count": 3000000000})"), Engine::JsonError);
}

TEST_F(SettingsTest, PointsFallBackToTheLastLevelAndPlace)
{
    const auto bestOf = Load<BestOfGameModeSettings>(R"({"best_of_levels_to_play": 5, "final_xp_bonus": "100/50",
        "best_of_points_per_place_level_1": "10/6/3", "best_of_points_per_place_level_2": "20/12",
        "best_of_points_per_place_level_4": "99"})");
    // Levels count from 0 and places from 1, so {0, 3} is the third number of level_1. Place 7 is
    // past the end and takes the last number, 3. Level index 3 gives 20 and not the 99 of level_4:
    // level_3 is missing, so the lists end with level_2. Place 0 and level -1 earn nothing.
    const std::tuple<int, int, int> points[] = {{0, 1, 10}, {0, 3, 3}, {0, 7, 3}, {3, 1, 20}, {1, 0, 0}, {-1, 1, 0}};
    for (const auto& [level, place, expected] : points)
        EXPECT_EQ(bestOf.GetPointsEarned(level, place), expected) << level << " " << place;
    EXPECT_EQ(bestOf.GetXPEarned(8), 50);
    EXPECT_EQ(bestOf.GetXPEarned(0), 0);

    // Settings without any lists give 0 for both, instead of reaching into an empty list.
    EXPECT_EQ(BestOfGameModeSettings().GetPointsEarned(0, 1) + BestOfGameModeSettings().GetXPEarned(1), 0);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Exception), 2);
}

TEST_F(SettingsTest, NewPlayersBeginAlone)
{
    NUFGameModeSettings settings(Load<BestOfGameModeSettings>(R"({"best_of_level_duration": 60, "bot_version": "2"})"));
    const auto state = [&settings](int part, int level)
    {
        // The same object is used for all four calls, so SetState() has to overwrite what the call
        // before it left. The threshold of 8 from part 0, level 2 is back at 0 for part 7.
        settings.SetState(part, level);
        return std::tuple(
            settings.m_initialBotCount, settings.m_minRealPlayerThreshold, settings.m_waitForPlayersTime,
            settings.m_levelDuration, settings.m_finalResultsMaxWaitTime);
    };
    EXPECT_EQ(state(0, 1), std::tuple(0, 0, 60, 120, 120));
    EXPECT_EQ(state(0, 2), std::tuple(0, 8, 60, 120, 120));
    EXPECT_EQ(state(7, 2), std::tuple(8, 0, 60, 60, 300));
    EXPECT_EQ(state(1, 3), std::tuple(8, 0, 5, 60, 300));
    // What SetState() doesn't deal with is still as it was in the settings passed to the
    // constructor.
    EXPECT_EQ(settings.m_botVersion, "2");
}

TEST_F(SettingsTest, DrawsRaritiesByWeight)
{
    using enum CustomizationRarity;
    const auto duplicates = Load<DuplicatesSettings>(
        R"({"reward_distribution_rare": 30, "reward_distribution_epic": 15, "reward_distribution_legendary": 5})");
    // Takes the place of chance: the function gets the end of the range and returns the wanted
    // number, held below that end.
    const auto draw = [&](CustomizationRarity min, CustomizationRarity max, int drawn)
    { return duplicates.GetRandomRarity(min, max, [drawn](int end) { return std::min(drawn, end - 1); }); };
    // Rare, epic and legendary weigh 30, 15 and 5. The draws show that the rarities below them
    // fill 0 to 49, so Rare has 50 to 79, Epic 80 to 94 and Legendary 95 to 99. Between Rare and
    // Epic the count starts anew, and 29 is the last number for Rare.
    EXPECT_EQ(draw(Common, Legendary, 49), Uncommon);
    EXPECT_EQ(draw(Common, Legendary, 50), Rare);
    EXPECT_EQ(draw(Common, Legendary, 99), Legendary);
    EXPECT_EQ(draw(Rare, Epic, 29), Rare);
    // An empty function can't be called, so a range of a single rarity has to be answered without
    // a draw.
    EXPECT_EQ(duplicates.GetRandomRarity(Epic, Epic, {}), Epic);
    EXPECT_EQ(duplicates.GetDuplicatesRequiredToUnlock(Common), 1);
    EXPECT_EQ(duplicates.GetCoinValue(Bundle), 0);
}
