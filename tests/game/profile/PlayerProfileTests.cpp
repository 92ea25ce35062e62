/*
 * Checks PlayerProfile against the save beneath it: values of each type must survive a restart,
 * and the list of keys kept under "all_keys" must name each with its type. Further tests cover
 * dates once kept as text, a damaged list of keys, the disabled state, deletion, and the move from
 * old Preferences. Most of them write through PlayerProfile, then look through it, through
 * DefaultSave or through Preferences to see what was really stored. Restart drops whatever was not
 * saved.
 */
#include "engine/preferences/Preferences.h"
#include "engine/text/Format.h"
#include "game/profile/PlayerProfile.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "tests/game/profile/ProfileFixture.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::DateTime;
using Engine::Preferences;
using testing::ElementsAre;

namespace
{

class PlayerProfileTest : public ProfileFixture
{
protected:
    // Reads the list of keys as raw text from the profile's chunk, past PlayerProfile, so that the
    // order, the type names and the exact JSON can be compared.
    static std::string Registry()
    {
        return Core::DefaultSave::Instance().GetString("all_keys", "", PlayerProfile::PLAYER_PROFILE_CHUNK);
    }
    // Puts any text in place of the list of keys, even one that PlayerProfile would not write
    // itself.
    static void SetRegistry(std::string_view json)
    {
        Core::DefaultSave::Instance().SetString("all_keys", json, PlayerProfile::PLAYER_PROFILE_CHUNK);
    }
};

// 43,200 seconds are 12 hours, so this is 01/01/1970 12:00:00, the date that the tests below also
// write as text.
constexpr DateTime NOON = DateTime(DateTime::UnixEpochTicks + 43'200 * DateTime::TicksPerSecond, DateTime::Kind::Utc);

} // namespace

TEST_F(PlayerProfileTest, KeepsEveryKindOfValueAndListsItsKey)
{
    PlayerProfile::SetInt("i", -5);
    PlayerProfile::SetLong("l", 1LL << 40);
    PlayerProfile::SetFloat("f", 0.5F);
    PlayerProfile::SetBool("b", true);
    PlayerProfile::SetString("s", "text");
    PlayerProfile::SetDateTime("d", NOON);
    PlayerProfile::SetList("sl", {"x", "", "x"});
    PlayerProfile::SetIntList("il", {3, 1, 3});
    // A set comes back sorted, as 1 and 3, while the lists above keep their order and their
    // duplicates.
    PlayerProfile::SetIntSet("is", {3, 1});
    // A second write replaces the value but must neither repeat the key in the list nor move it:
    // "i" is still expected first and once.
    PlayerProfile::SetInt("i", -6);
    // The dictionary is saved like the rest, yet the list of keys expected below has no entry for
    // it.
    PlayerProfile::SetDictValue("dict", -12, 2);
    PlayerProfile::Save();
    Restart();

    EXPECT_EQ(PlayerProfile::GetInt("i", 0), -6);
    EXPECT_EQ(PlayerProfile::GetLong("l", 0), 1LL << 40);
    EXPECT_EQ(PlayerProfile::GetFloat("f", 0), 0.5F);
    EXPECT_EQ(PlayerProfile::GetBool("b", false), true);
    EXPECT_EQ(PlayerProfile::GetString("s", ""), "text");
    EXPECT_EQ(PlayerProfile::GetDateTime("d", {}), NOON);
    EXPECT_THAT(PlayerProfile::GetList("sl", {}), ElementsAre("x", "", "x"));
    EXPECT_THAT(PlayerProfile::GetIntList("il", {}), ElementsAre(3, 1, 3));
    EXPECT_THAT(PlayerProfile::GetIntSet("is", {}), ElementsAre(1, 3));
    EXPECT_EQ(PlayerProfile::GetDictValue("dict", -12, 0), 2);
    // A key that was never set gives the caller's default.
    EXPECT_THAT(PlayerProfile::GetIntSet("absent", {7}), ElementsAre(7));

    EXPECT_EQ(
        Registry(), R"({"keys":[{"Key":"i","ValueType":"System.Int32"},{"Key":"l","ValueType":"System.Int64"},)"
                    R"({"Key":"f","ValueType":"System.Single"},{"Key":"b","ValueType":"System.Boolean"},)"
                    R"({"Key":"s","ValueType":"System.String"},{"Key":"d","ValueType":"System.DateTime"},)"
                    R"({"Key":"sl","ValueType":"System.Collections.Generic.List`1[System.String]"},)"
                    R"({"Key":"il","ValueType":"System.Collections.Generic.List`1[System.Int32]"},)"
                    R"({"Key":"is","ValueType":"System.Collections.Generic.HashSet`1[System.Int32]"}]})");
    // Nine keys were listed, so deleting one must leave eight: the key has to go from the list as
    // well as from the save.
    PlayerProfile::DeleteKey("is");
    EXPECT_FALSE(PlayerProfile::HasKey("is"));
    EXPECT_EQ(PlayerProfile::GetAllSavedKeys().m_keys.size(), 8);
}

TEST_F(PlayerProfileTest, RewritesADateThatWasKeptAsText)
{
    PlayerProfile::SetString("seen", "01/01/1970 12:00:00");
    // The first read parses the text and stores it again as a date; the second must get the same
    // moment from the new form. The list of keys then names the date type instead of the string
    // type.
    EXPECT_EQ(PlayerProfile::GetDateTime("seen", {}), NOON);
    EXPECT_EQ(PlayerProfile::GetDateTime("seen", {}), NOON);
    EXPECT_EQ(Registry(), R"({"keys":[{"Key":"seen","ValueType":"System.DateTime"}]})");

    // An empty text, a word, a day that February does not have, and a trailing PM are all refused.
    // The error must leave the stored text as it was, so a failed read loses nothing.
    for (const char* text : {"", "soon", "02/30/2024 12:00:00", "01/01/1970 12:00:00 PM"})
    {
        PlayerProfile::SetString("bad", text);
        EXPECT_THROW(PlayerProfile::GetDateTime("bad", {}), Engine::FormatError) << text;
        EXPECT_EQ(PlayerProfile::GetString("bad", "gone"), text);
    }
}

TEST_F(PlayerProfileTest, ReplacesADamagedListOfKeys)
{
    for (const char* json : {"nonsense", "{}", R"({"keys": 5})"})
    {
        // Each round gets a new console capture, so the warning looked for below must come from
        // this round's text.
        Restart();
        SetRegistry(json);
        // Setting a value is what loads the damaged list. It must be replaced by a new one that
        // holds just this key, whether the text is no JSON, lacks the keys or has a number in
        // their place.
        PlayerProfile::SetInt("i", 1);
        EXPECT_EQ(Registry(), R"({"keys":[{"Key":"i","ValueType":"System.Int32"}]})") << json;
        EXPECT_TRUE(m_console->Contains("Loaded bad PlayerPrefKeyList. Remaking"));
    }
}

TEST_F(PlayerProfileTest, ChangesNothingWhileDisabled)
{
    PlayerProfile::SetInt("i", 1);
    Preferences::Current().SetInt("old", 2);
    // From here on each call that writes, deletes, migrates or saves must do nothing, while
    // reading goes on working: "i" stays 1, the old preference is not taken away and no save file
    // appears.
    PlayerProfile::SetIsEnabled(false);
    PlayerProfile::SetInt("i", 2);
    PlayerProfile::DeleteKey("i");
    PlayerProfile::DeleteAll();
    PlayerProfile::MigrateData({"old", "System.Int32"});
    PlayerProfile::Save();
    EXPECT_EQ(PlayerProfile::GetInt("i", 0), 1);
    EXPECT_EQ(Preferences::Current().GetInt("old"), 2);
    EXPECT_FALSE(std::filesystem::exists(m_folder / "CoreSave.sav"));
}

TEST_F(PlayerProfileTest, DeletingLeavesNothing)
{
    // Leaves 1 on disk and 2 in memory. A deletion that cleared only the memory would bring the 1
    // back after a restart, which is why expectEmpty runs again then.
    const auto fill = []
    {
        PlayerProfile::SetInt("i", 1);
        // A value in another chunk, outside the profile, has to go too.
        Core::DefaultSave::Instance().SetInt("other", 1, 5);
        PlayerProfile::Save();
        PlayerProfile::SetInt("i", 2);
    };
    const auto expectEmpty = []
    {
        EXPECT_FALSE(PlayerProfile::HasKey("i"));
        EXPECT_FALSE(Core::DefaultSave::Instance().ContainsKey("other", 5));
        EXPECT_TRUE(PlayerProfile::GetAllSavedKeys().m_keys.empty());
    };

    fill();
    PlayerProfile::DeleteAll();
    expectEmpty();
    PlayerProfile::Flush();
    Restart();
    expectEmpty();

    fill();
    Preferences::Current().SetInt("preference", 1);
    // Besides the save, this clears the preferences and makes the game quit, which is checked
    // after one more frame.
    PlayerProfile::DeleteSave();
    PlayerProfile::Flush();
    m_application->Step();
    EXPECT_TRUE(m_application->HasQuit());
    Restart();
    expectEmpty();
    EXPECT_FALSE(Preferences::Current().HasKey("preference"));
}

TEST_F(PlayerProfileTest, TakesOverOldPreferences)
{
    Preferences& preferences = Preferences::Current();
    preferences.SetInt("i", 3);
    preferences.SetString("s", "text");
    // Preferences hold the long as text, the bool as the integer 1 and the list as JSON, so
    // migrating has to convert each by the type that the list of keys gives.
    preferences.SetString("l", "-5000000000");
    preferences.SetFloat("f", 0.5F);
    preferences.SetInt("b", 1);
    preferences.SetString("sl", R"(["x","y"])");
    // Not in the list of keys below, so the loop passes it by and it is migrated by hand
    // afterwards. Its JSON is valid but holds a number where a string is due.
    preferences.SetString("broken", "[1]");
    preferences.SetString("odd", "?");
    preferences.SetString(
        "all_keys", R"({"keys":[{"Key":"i","ValueType":"System.Int32"},{"Key":"s","ValueType":"System.String"},)"
                    R"({"Key":"l","ValueType":"System.Int64"},{"Key":"f","ValueType":"System.Single"},)"
                    R"({"Key":"b","ValueType":"System.Boolean"},{"Key":"odd","ValueType":"Odd"},)"
                    R"({"Key":"sl","ValueType":"System.Collections.Generic.List`1[System.String]"}]})");

    const AllKeys keys = PlayerProfile::GetPreferencesKeys();
    for (const PlayerPrefData& data : keys.m_keys)
    {
        PlayerProfile::MigrateData(data);
        // Each migrated key must leave the old preferences, even the one whose type is not
        // recognised.
        EXPECT_FALSE(preferences.HasKey(data.m_key)) << data.m_key;
    }
    EXPECT_THROW(
        PlayerProfile::MigrateData({"broken", "System.Collections.Generic.List`1[System.String]"}),
        Engine::FormatError);
    // When migrating throws, the old preference has to stay, or its value would be lost.
    EXPECT_TRUE(preferences.HasKey("broken"));
    EXPECT_TRUE(m_console->Contains("Unrecognised ValueType: 'Odd'"));

    PlayerProfile::Save();
    Restart();
    EXPECT_EQ(PlayerProfile::GetInt("i", 0), 3);
    EXPECT_EQ(PlayerProfile::GetString("s", ""), "text");
    EXPECT_EQ(PlayerProfile::GetLong("l", 0), -5'000'000'000);
    EXPECT_EQ(PlayerProfile::GetFloat("f", 0), 0.5F);
    EXPECT_TRUE(PlayerProfile::GetBool("b", false));
    EXPECT_THAT(PlayerProfile::GetList("sl", {}), ElementsAre("x", "y"));
    // Seven keys were listed, and the new list must be as long although only six of them had a
    // known type.
    EXPECT_EQ(PlayerProfile::GetAllSavedKeys().m_keys.size(), keys.m_keys.size());
}

// Scopes nest: progress counts as paid while at least one is open, so the end of the inner scope
// does not end the outer one. The three calls report true, true and false.
TEST_F(PlayerProfileTest, TellsWhatWasPaidForFromWhatWasWon)
{
    std::vector<bool> arePaid;
    PlayerProfile::OnProgress().Add([&arePaid](bool isPaid) { arePaid.push_back(isPaid); });
    {
        const PlayerProfile::PaidScope order;
        {
            const PlayerProfile::PaidScope part;
            PlayerProfile::CountProgress();
        }
        PlayerProfile::CountProgress();
    }
    PlayerProfile::CountProgress();
    EXPECT_THAT(arePaid, ElementsAre(true, true, false));
}
