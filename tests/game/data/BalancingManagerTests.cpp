/*
 * Feeds BalancingManager a remote configuration from memory and checks which balancing data is in
 * use afterwards. The remote brings two packed texts, "data" with the tables and "settings" with
 * the settings by version and A/B group. A test fills m_remoteConfig, calls Initialise() and
 * compares State(), which reads "Bandit 25" for the built-in data and "Ann 7" once both texts have
 * been taken. Initialise() is expected to return true even when the remote is refused, so its
 * result alone doesn't tell which data won.
 */
#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/json/JSON.h"
#include "engine/scenes/AssetSource.h"
#include "game/data/BalancingManager.h"
#include "packages/core/text/GZip.h"

#include <fstream>

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace
{

class RemoteConfig : public IRemoteConfig
{
public:
    bool Enabled() const override { return m_enabled; }
    const Engine::Dictionary<std::string, std::string>* BalancingDataResource() const override
    {
        // An empty dictionary becomes null, which is how a test gets the case of "Remote balancing
        // data is null!".
        return m_values.Empty() ? nullptr : &m_values;
    }

    bool m_enabled = true;
    Engine::Dictionary<std::string, std::string> m_values;
};

class BalancingManagerTest : public testing::Test
{
protected:
    BalancingManagerTest() { Engine::Device::Current().m_applicationVersion = "1.0.0"; } // The tests' rows are for it.

    static BalancingManager& Manager() { return *BalancingManager::Instance(); }
    bool Initialise() { return Manager().Initialise(m_remoteConfig).Result(); }

    // What tells the built-in data from the remote.
    static std::string State()
    {
        // The name comes from the tables and the number from the settings, so both halves show in
        // one text: "Bandit 7" means built-in names with remote settings. There has to be at least
        // one name for front().
        const std::vector<std::string> names = Manager().Get<BotNameBalancingData>().GetAllUniqueNames();
        return Engine::Format("{0} {1}", names.front(), Manager().GetSettings<BallSettings>().m_goalMaxVelocityToSink);
    }

    // Declared before m_current, so that the application exists when its context is entered and
    // outlives that scope. The path is relative, so the tests have to run from the folder that
    // holds "content".
    Engine::Application m_application{{.m_assets = std::make_shared<Engine::FolderSource>("content")}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    RemoteConfig m_remoteConfig;
};

// A version may also be a number: 1000000 stands for 1.0.0, as 1002003 does for 1.2.3. That is the
// application's own version, so Bo stays beside Ann, who names no version.
constexpr std::string_view Tables = R"({"BotNames": [{"id": "Ann"}, {"id": "Bo", "min_client_version": 1000000}]})";
constexpr const char* Needed = R"("level_duration": 60, "best_of_level_duration": 60, "best_of_levels_to_play": 5,
    "best_of_points_per_place_level_1": "10/8", "final_xp_bonus": 5, "best_of_lobby_player_join_time": 3,
    "goal_bot_max_velocity_to_sink": 9)";
// Doubled braces come out as single ones, and {0} puts the shared keys of Needed into both groups.
// The groups differ just in the last value, 7 for "B" and 8 for "default", so a 7 in State() shows
// that "B" was chosen.
const std::string Settings = Engine::Format(
    R"([{{"client_version": "1.0.0", "ab_versions": [
        {{"ab_version": "B", "balancing_settings": {{{0}, "goal_max_velocity_to_sink": 7}}}},
        {{"ab_version": "default", "balancing_settings": {{{0}, "goal_max_velocity_to_sink": 8}}}}]}}])",
    Needed);

// As a server without this code would pack it.
std::string PackWithSystemTools(std::string_view text)
{
    // The process number keeps test processes that run side by side from writing to the same file.
    const std::string file = testing::TempDir() + "balancing" + std::to_string(getpid());
    // The unnamed stream is closed at the end of this statement, so the whole text is on disk
    // before gzip reads it.
    std::ofstream(file) << text;
    FILE* pipe = popen(("gzip -c " + file + " | base64").c_str(), "r");
    std::string packed;
    // c is an int so that EOF differs from each possible character. Line breaks that base64 puts
    // in stay in the text, and the reader has to cope with them.
    for (int c = fgetc(pipe); c != EOF; c = fgetc(pipe))
        packed += char(c);
    // Waits for the command to end, so the file is removed after its last use.
    pclose(pipe);
    std::filesystem::remove(file);
    return packed;
}

} // namespace

TEST_F(BalancingManagerTest, TheBackEndReplacesTheBuiltInData)
{
    EXPECT_EQ(State(), "Bandit 25");
    const std::size_t chests = Manager().Get<ChestBalancingData>().Data().size();

    // With the remote switched off, Initialise() still succeeds and leaves the built-in data in
    // place.
    m_remoteConfig.m_enabled = false;
    EXPECT_TRUE(Initialise());
    EXPECT_EQ(State(), "Bandit 25");

    m_remoteConfig.m_enabled = true;
    m_remoteConfig.m_values = {{"data", PackWithSystemTools(Tables)}, {"settings", PackWithSystemTools(Settings)}};
    EXPECT_TRUE(Initialise());
    EXPECT_EQ(State(), "Ann 7");
    EXPECT_THAT(Manager().Get<BotNameBalancingData>().GetAllUniqueNames(), ElementsAre("Ann", "Bo"));
    // Tables holds nothing but BotNames. A table that the remote doesn't name keeps its built-in
    // rows.
    EXPECT_EQ(Manager().Get<ChestBalancingData>().Data().size(), chests);
}

TEST_F(BalancingManagerTest, TakesWhatTheGameGetsAlongWith)
{
    // These flaws don't make the remote unusable: an empty NUFChests list, a level without
    // xp_required, two levels with the same one, a reward that doesn't exist and a free chest of
    // weight 0.
    m_remoteConfig.m_values = {
        {"data", Core::GZipData(R"({"NUFChests": [], "BotNames": [{"id": "Ann"}], "PlayerLevel": [
             {"ID": "L_1"}, {"ID": "L_2", "xp_required": 5}, {"ID": "L_3", "reward_id": "none", "xp_required": 5}],
             "FreeChests": [{"chest_id": "free_chest_1", "weight": 0}, {"chest_id": "nuf_chest_1", "weight": 1}]})")},
        {"settings", Core::GZipData(Settings)}};
    EXPECT_TRUE(Initialise());
    EXPECT_EQ(State(), "Ann 7");
    // The cast to a reference throws std::bad_cast if the current reporter isn't a CrashRecorder,
    // which fails the test at once.
    const auto& reporter = dynamic_cast<const Engine::CrashRecorder&>(Engine::CrashReporter::Current());
    EXPECT_EQ(reporter.Exceptions().size(), 1U);
    EXPECT_THAT(m_console.Lines().back().m_text, testing::Not(testing::HasSubstr("stays")));
    EXPECT_TRUE(m_console.Contains("L_3.reward_id: there is no reward 'none'"));
}

TEST_F(BalancingManagerTest, LeavesOutWhatOnlyNewerApplicationsHave)
{
    // Taken before Initialise(), which may replace the tables. The remote below is made of these
    // same rows and a few more, so afterwards the counts have to be equal again.
    const std::vector<std::string> rewards = Manager().Get<RewardBalancingData>().GetAllIds();
    const std::size_t levels = Manager().Get<LevelBalancingData>().Data().size();
    Engine::JsonDictionary tables{
        {"Level", LevelBalancingData::Write(Manager().Get<LevelBalancingData>().Data())},
        {"Environment", EnvironmentBalancingData::Write(Manager().Get<EnvironmentBalancingData>().Data())},
        {"Rewards", RewardBalancingData::Write(Manager().Get<RewardBalancingData>().Data())}};
    // LEVELS_BOG_01 asks for 1.0.1 and still gets as far as the check for its scene, which is then
    // reported as missing. LEVELS_FEN_01 asks for 1.1.0 and goes without a message. The other rows
    // name no version and are left out as well.
    const std::pair<std::string_view, std::string_view> newer[] = {
        {"Level", R"({"id": "LEVELS_STRIP_01", "node_index": 99, "enabled": true})"},
        {"Level", R"({"id": "LEVELS_BOG_01", "node_index": 9, "enabled": true, "min_client_version": "1.0.1"})"},
        {"Level", R"({"id": "LEVELS_FEN_01", "node_index": 9, "enabled": true, "min_client_version": "1.1.0"})"},
        {"Environment", R"({"id": "ENV_BOG_01"})"},
        {"Rewards", R"({"ID": "pet", "prizes": [{"Type": "Pet"}]})"}};
    // The pointers that Find() and As() return are used unchecked, so a table named in newer has
    // to be a key of tables.
    for (const auto& [table, row] : newer)
        tables.Find(table)->As<Engine::JsonList>()->push_back(Engine::JSON::Parse(row));
    // An entry for another version, whose ab_version is a number instead of a text, must not spoil
    // the one for 1.0.0. This text opens the list itself, so substr(1) below drops the opening
    // bracket of Settings.
    const std::string settings = R"([{"client_version": "1.0.1", "ab_versions": [{"ab_version": 5}]}, )";
    m_remoteConfig.m_values = {
        {"data", Core::GZipData(Engine::JSON::Serialise(std::move(tables)))},
        {"settings", Core::GZipData(settings + std::string(Settings.substr(1)))}};
    EXPECT_TRUE(Initialise());
    // The tables bring no BotNames, so the name is still the built-in one, while the 7 is the
    // remote's.
    EXPECT_EQ(State(), "Bandit 7");
    EXPECT_EQ(Manager().Get<LevelBalancingData>().Data().size(), levels);
    EXPECT_THAT(Manager().Get<EnvironmentBalancingData>().GetAllIds(), ElementsAre("ENV_BEACH_01", "ENV_REDROCK_01"));
    EXPECT_EQ(Manager().Get<RewardBalancingData>().GetAllIds(), rewards);
    EXPECT_TRUE(m_console.Contains("Level: left out: there is no Scenes/LEVELS_BOG_01.json"));
    EXPECT_FALSE(m_console.Contains("LEVELS_FEN_01")); // That comes with the next version.
}

TEST_F(BalancingManagerTest, KeepsItsDataWholeWhenTheRemoteIsUnusable)
{
    // Both texts are good, so that a case can pair one of them with a single bad half.
    const std::string tables = Core::GZipData(Tables);
    const std::string settings = Core::GZipData(Settings);
    const auto values = [](std::string data, std::string of) -> Engine::Dictionary<std::string, std::string> {
        return {{"data", std::move(data)}, {"settings", std::move(of)}};
    };

    // Each case pairs a remote with a part of the message that it must cause. "!" is no Base64,
    // while "AAAA" is, but decodes to three zero bytes, which don't begin a gzip stream. 40 is a
    // multiple of four, so the shortened text is still whole Base64 and it is the gzip stream that
    // breaks off. Where a good BotNames comes with a bad Chests or EarnedChests, Ann must not
    // appear either: the remote is taken whole or not at all.
    const std::pair<Engine::Dictionary<std::string, std::string>, std::string_view> cases[] = {
        {{}, "Remote balancing data is null!"},
        {{{"data", tables}}, "not present"},
        {values("!", settings), "Base64"},
        {values("AAAA", settings), "gzip"},
        {values(tables.substr(0, 40), settings), "gzip"},
        {values(Core::GZipData("[]"), settings), "no tables"},
        {values(Core::GZipData(R"({"BotNames": {}})"), settings), "BotNames: there is no list"},
        {values(Core::GZipData(R"({"PlayerLevel": []})"), settings), "PlayerLevel has nothing for this version"},
        {values(Core::GZipData(R"({"BotNames": [{"id": "Ann"}, 5]})"), settings), "BotNames: some items"},
        {values(Core::GZipData(R"({"BotNames": [{"id": "Ann"}], "Chests": [{"Type": "Brass"}]})"), settings),
         "Chests has nothing for this version"},
        {values(Core::GZipData(R"({"Chests": [{"ID": "a", "min_client_version": "2.0.0"}]})"), settings),
         "Chests has nothing for this version"},
        {values(Core::GZipData(R"({"BotNames": [{"id": "Ann"}], "EarnedChests": [{"chest_id": "none"}]})"), settings),
         "there is no chest 'none'"},
        {values(Core::GZipData(R"({"Chests": [{"ID": "other", "reward_id": "coin_chest_reward_1"}]})"), settings),
         "new players have to find coin_chest_1"},
        {values(tables, Core::GZipData("{}")), "there is no list"},
        {values(tables, Core::GZipData(R"([{"client_version": "1.0.0"}])")), "BalancingSettings has nothing"},
        {values(tables, Core::GZipData(R"([{"client_version": "1.0.0", "ab_versions": []}])")),
         "BalancingSettings has nothing"},
        {values(tables, Core::GZipData(R"([{"client_version": "2.0.0", "ab_versions": [
                         {"ab_version": "default", "balancing_settings": {}}]}])")),
         "BalancingSettings has nothing"},
    };
    for (const auto& [remote, reason] : cases)
    {
        m_remoteConfig.m_values = remote;
        EXPECT_TRUE(Initialise());
        // The same manager goes through the cases in turn, so anything that a refused remote left
        // behind would show here or in a later case.
        EXPECT_EQ(State(), "Bandit 25") << reason;
        EXPECT_THAT(m_console.Lines().back().m_text, testing::HasSubstr(reason));
    }
    const auto& reporter = dynamic_cast<const Engine::CrashRecorder&>(Engine::CrashReporter::Current());
    // One exception is reported for each refused remote, no more and no fewer.
    EXPECT_EQ(reporter.Exceptions().size(), std::size(cases));
}
