/*
 * Checks that records survive the trip to JSON and back, and which texts are refused, ignored or
 * filled in from defaults. A record names its fields in one Visit method, which serves both
 * writing and reading, so the order of its calls is also the order of the written text. The
 * fixture makes an application's context current and captures the console, where skipped list
 * items are reported.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "game/utils/DataSerialisation.h"
#include "game/utils/Enumerations.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Game;

namespace
{

struct Timer
{
    Engine::DateTime m_end{5};
    bool m_isRunning = false;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("E", m_end);
        archive.Field("R", m_isRunning);
    }
    bool operator==(const Timer&) const = default;
};

// Most defaults are neither zero nor empty, so a reader that cleared an absent field instead of
// leaving it alone would fail the comparisons with Chest().
struct Chest
{
    std::string m_id = "unset";
    std::int32_t m_count = 7;
    std::int64_t m_owner = 7;
    float m_weight = 7;
    CurrencyTypes m_currency = CurrencyTypes::PREMIUM;
    Timer m_timer;
    std::vector<Timer> m_history;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("ID", m_id);
        archive.Field("Count", m_count);
        archive.Field("Owner", m_owner);
        archive.Field("Weight", m_weight);
        archive.Field("Currency", m_currency);
        // Unlike Field, Require raises an error when the member is missing or of another kind.
        // Read appends both required members for this reason.
        archive.Require("T", m_timer);
        archive.Require("History", m_history);
    }
    bool operator==(const Chest&) const = default;
};

class DataSerialisationTest : public testing::Test
{
protected:
    // A chest of which the text tells only some.
    static Chest Read(std::string_view members)
    {
        // The appended text starts with a comma, so members must hold at least one member. The
        // result is dereferenced unchecked, so the text must yield a record.
        return *DataSerialisation::DeserializeJSON<Chest>("{" + std::string(members) + R"(, "T": {}, "History": []})");
    }

    Engine::Application m_application;
    // Takes its context from m_application, so it must be declared after it; it is then also
    // destroyed first.
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(DataSerialisationTest, WritesARecordInTheOrderOfItsFieldsAndReadsItBack)
{
    // The owner needs more than 32 bits, and the two empty braces at the end are default timers,
    // written below as E 5 and R false.
    const Chest chest{
        "gold",  -3, 1'234'567'890'123, 0.1F, CurrencyTypes::NONE, {Engine::DateTime(638'000'000'000'000'000), true},
        {{}, {}}};
    const std::string json = DataSerialisation::SerialiseToJSON(chest);
    EXPECT_EQ(
        json, R"({"ID":"gold","Count":-3,"Owner":1234567890123,"Weight":0.1,"Currency":"NONE",)"
              R"("T":{"E":638000000000000000,"R":true},"History":[{"E":5,"R":false},{"E":5,"R":false}]})");
    EXPECT_EQ(DataSerialisation::DeserializeJSON<Chest>(json), chest);

    const std::vector<Chest> chests = {chest, {}};
    EXPECT_EQ(DataSerialisation::DeserializeJSONToList<Chest>(DataSerialisation::SerialiseToJSON(chests)), chests);
}

TEST_F(DataSerialisationTest, WhatIsMissingOrOfAnotherKindKeepsItsDefault)
{
    EXPECT_EQ(Read(R"("Count": "3", "Owner": true, "Weight": {})"), Chest());

    // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4. Truncation would give 3
    // for the owner, and rounding halves up would give 3 for the count.
    const Chest converted = Read(R"("Count": 2.5, "Owner": 3.5, "Weight": 4)");
    EXPECT_EQ(converted, (Chest{"unset", 2, 4, 4, CurrencyTypes::PREMIUM, {}, {}}));
}

TEST_F(DataSerialisationTest, ReadsEnumerationsByNameAndByNumber)
{
    // The quotes belong to the JSON: a quoted "0" is read as NONE, while a bare 0 leaves PREMIUM,
    // which is also the field's default.
    const std::pair<std::string, CurrencyTypes> cases[] = {
        {R"("NONE")", CurrencyTypes::NONE}, {R"(" NONE ")", CurrencyTypes::NONE}, {R"("0")", CurrencyTypes::NONE},
        {R"("7")", CurrencyTypes::PREMIUM}, {"0", CurrencyTypes::PREMIUM},
    };
    for (const auto& [text, currency] : cases)
        EXPECT_EQ(Read(R"("Currency": )" + text).m_currency, currency) << text;
}

TEST_F(DataSerialisationTest, RefusesWhatNoRecordCanHold)
{
    // These texts bypass Read, so some lack T as well. The first fault in the order of Visit is
    // reported: Currency comes before T, so its bad name wins. 2147483648 is one more than a
    // 32-bit signed integer holds, and the path to a list item counts from zero.
    const std::pair<std::string, std::string> cases[] = {
        {R"({"Currency": "none"})", "Currency: unknown name 'none'"},
        {R"({"Count": 2147483648})", "Count: the number is out of range"},
        {R"({"T": {"E": -1}})", "T.E: there is no such moment"},
        {R"({"ID": "a"})", "T: the field is missing, or of another kind"},
        {R"({"T": {}, "History": 5})", "History: the field is missing, or of another kind"},
        {R"({"T": {}, "History": [{}, {"E": 1e300}]})", "History[1].E: the number is out of range"},
    };
    for (const auto& [json, fault] : cases)
    {
        try
        {
            DataSerialisation::DeserializeJSON<Chest>(json);
            // Reached only when nothing was thrown. An exception of another type passes the
            // handler and fails the test too.
            ADD_FAILURE() << json;
        }
        catch (const Engine::JsonError& error)
        {
            EXPECT_EQ(error.what(), fault);
        }
    }
}

TEST_F(DataSerialisationTest, LeavesOutListItemsThatAreNoRecords)
{
    // A wrong item costs only itself, not the list. The good one gives no R, so it keeps false.
    const auto timers = DataSerialisation::DeserializeJSONToList<Timer>(R"([{"E": 9}, 5, "x"])");
    EXPECT_EQ(timers, std::vector({Timer{Engine::DateTime(9), false}}));
    // ElementsAre wants exactly these lines in this order, one for each skipped item.
    EXPECT_THAT(
        m_console.Lines(), testing::ElementsAre(
                               Engine::ConsoleCapture::Line{Engine::MessageType::Error, "Unknown type: Integer"},
                               Engine::ConsoleCapture::Line{Engine::MessageType::Error, "Unknown type: Text"}));
}

TEST_F(DataSerialisationTest, GivesNoRecordForOtherTexts)
{
    EXPECT_EQ(DataSerialisation::SerialiseToJSON(std::optional<Timer>()), "{}");
    for (const char* json : {"", "{}", "[]", "nonsense", R"({"E": "\uXYZ"})"})
        EXPECT_EQ(DataSerialisation::DeserializeJSON<Timer>(json), std::nullopt) << json;
    for (const char* json : {"", "{}", "5", R"(["\uXYZ"])"})
        EXPECT_EQ(DataSerialisation::DeserializeJSONToList<Timer>(json), std::nullopt) << json;
    // An empty list is still a list, so the optional holds a vector without items.
    EXPECT_EQ(DataSerialisation::DeserializeJSONToList<Timer>("[]"), std::vector<Timer>());
}
