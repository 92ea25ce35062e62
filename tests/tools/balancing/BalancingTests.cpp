#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/scenes/AssetSource.h"
#include "tools/balancing/editor/BalancingEditor.h"
#include "tools/balancing/editor/BalancingFile.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using Tools::BalancingEditor;

namespace
{

constexpr const char* Tables[] = {"BotNames",  "Chests",      "EarnedChests", "Environment", "FreeChests", "Level",
                                  "NUFChests", "PlacementXP", "PlayerLevel",  "Rewards",     "Settings"};

// Works on a copy of the game's content.
class BalancingTest : public testing::Test
{
protected:
    BalancingTest()
    {
        std::filesystem::copy("content", m_folder, std::filesystem::copy_options::recursive);
        m_editor.emplace(m_folder);
    }
    ~BalancingTest() override { std::filesystem::remove_all(m_folder); }

    std::string Text(std::string_view table) const
    {
        return Tools::ReadText(m_folder / "Resources/Balancing" / (std::string(table) + ".json"));
    }
    std::vector<std::string> Save() { return m_editor->Save(Engine::BuiltFolder() / "pictures"); }
    std::string FindFault(const std::string& text)
    {
        try
        {
            m_editor->Import("Table.csv", text);
            return "";
        }
        catch (const std::exception& error)
        {
            return error.what();
        }
    }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("balancing" + std::to_string(getpid()));
    std::optional<BalancingEditor> m_editor;
};

std::string Replace(std::string text, std::string_view from, std::string_view to)
{
    return text.replace(text.find(from), from.size(), to);
}

std::string InVersion(std::string sheet, std::string_view version)
{
    const std::size_t start = sheet.find_last_of(',', sheet.find('\n')) + 1;
    return sheet.replace(start, sheet.find('\n') - start, version);
}

// As spreadsheets write it.
std::string Rewrite(std::string text)
{
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end + 4))
        text.replace(end, 1, ",,\r\n");
    return "\xEF\xBB\xBF" + text;
}

} // namespace

TEST_F(BalancingTest, TablesComeBackFromASpreadsheetAsTheyWere)
{
    for (const std::string table : Tables)
    {
        const std::string old = Text(table);
        m_editor->Import(table, Rewrite(m_editor->Export(table)));
        const Engine::JsonList rows = Tools::ReadRows(m_folder / "Resources/Balancing" / (table + ".json"));
        EXPECT_EQ(Tools::LayOutRows(rows, table == "Settings", old), old);
    }
    EXPECT_THAT(Save(), IsEmpty());
    for (const std::string table : Tables)
        EXPECT_EQ(Text(table), Tools::ReadText("content/Resources/Balancing/" + table + ".json"));
}

TEST_F(BalancingTest, AChangedTableIsWrittenAndAFaultyOneIsNot)
{
    const std::string rewards = m_editor->Export("Rewards");
    m_editor->Import(
        "Rewards.csv", Replace(rewards, ",Boost,-1,-1,2,3,1\n", ",Boost,-1,-1,2,7,1.5\n,SoftCurrency,,,5,5,1\n"));
    EXPECT_THAT(Save(), IsEmpty());
    const std::string changed = Text("Rewards");
    EXPECT_THAT(
        changed, HasSubstr("\"Max\": 7, \"Weight\": 1.5},\n        {\"Type\": \"SoftCurrency\", \"PrizeData\": -1,"));
    EXPECT_THAT(changed, HasSubstr("    // A new player is to buy a coin chest next"));

    m_editor->Import("Rewards.csv", Replace(rewards, "coin_chest_reward_1", "other"));
    EXPECT_THAT(Save(), ElementsAre(HasSubstr("there is no reward 'coin_chest_reward_1'")));
    EXPECT_EQ(Text("Rewards"), changed);

    m_editor->Import("Rewards.csv", Replace(rewards, "SoftCurrency", "Boost"));
    m_editor->Import("Chests.csv", Replace(m_editor->Export("Chests"), ",500,", ",600,"));
    const std::filesystem::path obstacle = m_folder / "Resources/Balancing/Rewards.json.new"; // As a full disk is one.
    std::filesystem::create_directories(obstacle / "in the way");
    EXPECT_THROW(Save(), std::runtime_error);
    EXPECT_THAT(Text("Chests"), HasSubstr("500"));
    EXPECT_EQ(Text("Rewards"), changed);
    std::filesystem::remove_all(obstacle);

    m_editor->Import("Rewards.csv", rewards);
    std::filesystem::remove_all(m_folder / "Phone"); // So that nobody can say whether it fits.
    EXPECT_THAT(Save(), ElementsAre(HasSubstr("Shop.json")));
    EXPECT_EQ(Text("Rewards"), changed);
}

TEST_F(BalancingTest, ColumnsMayStandInAnyOrder)
{
    const std::string rewards = Text("Rewards");
    std::vector<Tools::CsvLine> lines = Tools::ReadCsv(m_editor->Export("Rewards"));
    for (Tools::CsvLine& line : lines | std::views::drop(1))
        std::ranges::rotate(line, line.begin() + 1);
    m_editor->Import("Rewards.csv", Tools::WriteCsv(lines));
    EXPECT_THAT(Save(), IsEmpty());
    EXPECT_EQ(Text("Rewards"), rewards);
}

TEST_F(BalancingTest, NamesTheCellsAtFault)
{
    const std::string chests = m_editor->Export("Chests", "1.0.0");
    const std::string settings = m_editor->Export("Settings");
    const std::pair<std::string, const char*> cases[] = {
        {Replace(chests, "Bronze", "Brass"), "Table.csv: line 4, column B: 'Brass' can't be a Type"},
        {Replace(chests, ",500,", ",much,"), "Table.csv: line 4, column D: 'much' can't be a purchase_cost"},
        {Replace(chests, "reward_id", "reward"), "Table.csv: line 2, column C: Chests has no field 'reward'"},
        {Replace(chests, "string", "text"), "Table.csv: line 3, column A: 'text' is neither"},
        {Replace(chests, "1.0.0", "one"), "Table.csv: line 1, column C: 'one' is no version"},
        {Replace(chests, "Chests", "Chest"), "Malformed Balancing CSV: Table.csv: there is"},
        {chests + "\"", "Table.csv: a quote never ends"},
        {Replace(chests, "Bronze", "\xE9"), "Table.csv: its letters aren't UTF-8"},
        {Replace(chests, "default,1.0.0", "default"), "Table.csv: Malformed or unknown Balancing CSV"},
        {Replace(chests, "1.0.0", "1.1"), "Table.csv: line 1, column C: '1.1' has no third number"},
        {Replace(chests, "default", "Default"), "Table.csv: line 1, column B: the test group 'Default' is"},
        {Replace(chests, "coin_chest_2", ",,,,\ncoin_chest_2"), "Table.csv: line 6, column A: the table has ended"},
        {Replace(m_editor->Export("Rewards", "1.0.0"), "\ncoin_chest_reward_1,", "\n,"),
         "Table.csv: line 4, column A: there is"},
        {Replace(settings, "ice_drag,0.75", "ice_drag,cold"), "Table.csv: line 18, column B: 'cold' can't be"},
        {Replace(settings, "ice_drag", "ice"), "Table.csv: line 18, column A: there is no setting 'ice'"},
        {"", "Table.csv: Malformed or unknown Balancing CSV"},
        {"Chests;default;1.0.0\nID;Type\n", "Table.csv: line 1, column A: cells end with ';'"},
        {"Chests\tdefault\t1.0.0\nID\tType\n", "Table.csv: line 1, column A: cells end with a tab"},
    };
    for (const auto& [text, fault] : cases)
        EXPECT_THAT(FindFault(text), StartsWith(fault));
}

// They come with the application, and a version that is out can't get them any more.
TEST_F(BalancingTest, WarnsOfWhatPhonesOfAVersionLack)
{
    const auto add = [this](const char* table, const char* lines) { return m_editor->Export(table) + lines; };
    const std::string offer = m_editor->Export("Rewards", "1.0.0");
    const struct
    {
        const char* m_version;
        std::string m_sheet;
        const char* m_warning; // None if empty.
    } cases[] = {
        {"1.1.0", add("Level", ""), ""},
        {"1.90.0", add("Level", "LEVELS_NEW_01,9,true\n"), ""},
        {"1.90.1", add("Level", ""), "phones of version 1.90.0 get the rows of version 1.90.1, too"},
        {"1.1.0", add("Level", "LEVELS_NEW_01,9,true\n"), "line 28: LEVELS_NEW_01,9 is new for version 1.1.0: "},
        {"1.1.0", add("Level", "LEVELS_STRIP_01,13,true\n"), "line 28: LEVELS_STRIP_01,13 is new for version 1.1.0: "},
        {"1.0.0", add("Environment", ""), ": ENV_ISLAND_01 is new for version 1.0.0: "},
        {"1.0.0", offer, ""},
        {"1.0.0", Replace(offer, "Customisation,0,9,", "Customisation,0,71,"),
         "Customisation,0,71 is new for version 1.0.0: phones that have this version already may lack it, and don't "
         "sell an offer"},
        {"1.1.0", add("Rewards", "new_offer,Customisation,0,99,1,1,1\n"), ": Customisation,0,99 is new for "},
        {"1.1.0", add("Rewards", "new_chest,Customisation,-1,-1,1,1,1\n,SoftCurrency,-1,-1,5,5,1\n"), ""},
    };
    for (const auto& [version, sheet, warning] : cases)
    {
        m_editor.emplace(m_folder);
        m_editor->Import("Table.csv", InVersion(sheet, version));
        if (*warning)
            EXPECT_THAT(m_editor->Warnings(), ElementsAre(HasSubstr(warning)));
        else
            EXPECT_THAT(m_editor->Warnings(), IsEmpty()) << version << '\n' << sheet;
    }

    Engine::Device::Current().m_applicationVersion = "1.90.0";
    m_editor->Import("Environment.csv", InVersion(add("Environment", "ENV_NEW_01\n"), "1.89.0"));
    EXPECT_THAT(
        m_editor->Warnings().back(), HasSubstr(": ENV_NEW_01 is new for version 1.89")); // No row says it's out.
}

TEST_F(BalancingTest, WarnsOfRowsThatANewVersionLoses)
{
    const std::string chests = m_editor->Export("Chests");
    const std::size_t second = chests.find("\ncoin_chest_2") + 1;
    m_editor->Import("Chests.csv", InVersion(chests.substr(0, second), "1.90.0"));
    EXPECT_THAT(
        m_editor->Warnings(),
        ElementsAre(
            testing::AllOf(StartsWith("Chests.csv: version 1.90.0 goes without "), HasSubstr("coin_chest_2, "))));
}

TEST_F(BalancingTest, WarnsOfWhatBuyersOfAnOfferLose)
{
    const std::string rewards = m_editor->Export("Rewards");
    m_editor->Import("Rewards.csv", Replace(rewards, "Customisation,0,75", "Customisation,0,74"));
    EXPECT_THAT(Save(), IsEmpty());
    EXPECT_THAT(m_editor->Warnings(), ElementsAre(HasSubstr("season_christmas_former lacks: Customisation,0,75")));
}

TEST_F(BalancingTest, VersionsAndTestGroupsComeAndGo)
{
    const auto add = [this](const char* table, const char* version, const char* group)
    {
        const std::string text = m_editor->Export(table, "1.0.0");
        m_editor->Import(table, Replace(Replace(text, "1.0.0", version), "default", group));
    };
    add("Chests", "1.2.0", "default");
    add("Chests", "1.3.0", "cheap");
    EXPECT_THAT(m_editor->Warnings(), testing::Contains(HasSubstr("no player is in a test group: what 'cheap' says")));
    add("Settings", "1.0.0", "cheap");
    EXPECT_THAT(
        m_editor->FindMissingDefaults(), ElementsAre("Chests does not have any 'default' A/B data for version: 1.3.0"));
    EXPECT_THAT(m_editor->Report(), HasSubstr("cheap:\n-------------------------------------\nChests\nSettings\n"));
    EXPECT_THAT(m_editor->Report(), HasSubstr("1.2.0:\n-------------------------------------\nChests\n\n1.3.0:\n"));
    EXPECT_THAT(Save(), IsEmpty());

    m_editor->RemoveGroup("cheap");
    m_editor->RemoveOlder("1.2.5");
    EXPECT_THROW(m_editor->Export("Chests", "1.0.0"), std::runtime_error);
    EXPECT_THAT(m_editor->Report(), HasSubstr("All tables have data from 1.2.0 on."));
    EXPECT_THROW(m_editor->RemoveVersion("1.2.0"), std::runtime_error); // No chests would be left.
    EXPECT_THROW(m_editor->RemoveGroup("cheap"), std::runtime_error);   // There is none.
}
