/*
 * Tests when RIROSave writes the profile to disk and what its typed accessors keep. Changes must
 * be saved at the end of a frame, on pause and on quit, and after a failure the save must be tried
 * again later. The other tests cover records, the player's level and stars, boosts and duplicates,
 * mostly by setting a value and reading it back.
 */
#include "engine/async/Workers.h"
#include "game/profile/RIROSave.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/keyvaluesave/KVSDictionary.h"
#include "tests/game/profile/ProfileFixture.h"

#include <fstream>

#include <gmock/gmock.h>

using namespace Game;
using namespace std::chrono_literals;

namespace
{

using RIROSaveTest = ProfileFixture;

struct Coin
{
    std::int32_t m_value = 0;

    void Visit(Engine::Archive& archive) { archive.Field("Value", m_value); }
    bool operator==(const Coin&) const = default;
};

} // namespace

TEST_F(RIROSaveTest, SavesAtTheEndOfAFrameWithChanges)
{
    // The result is dropped: the call only makes sure that the object exists before the first
    // frame. A frame without changes must write nothing.
    RIROSave::Instance();
    m_application->Step();
    EXPECT_TRUE(std::filesystem::is_empty(m_folder));

    RIROSave::TotalGamesPlayed.Set(3);
    // This change goes past RIROSave into another chunk, yet the same frame must save it.
    Core::DefaultSave::Instance().SetInt("other", 4, 9);
    m_application->Step();
    Restart();
    EXPECT_EQ(RIROSave::TotalGamesPlayed.Get(), 3);
    EXPECT_EQ(Core::DefaultSave::Instance().GetInt("other", 0, 9), 4);
}

TEST_F(RIROSaveTest, SavesWhenThePhonePausesOrQuitsTheGame)
{
    RIROSave::Instance();
    const auto savedBy = [&](int value, auto&& event)
    {
        RIROSave::TotalGamesPlayed.Set(value);
        event();
        // Opens the file a second time while the game still runs, so the value must be on disk as
        // soon as the event returns. Each event gets a value of its own, lest the second pass on
        // what the first had saved.
        Core::KeyValueSave saved(std::make_unique<Core::KeyValueSaveFileStream>("CoreSave", m_folder));
        return saved.GetInt("TotalGamesPlayed", 0, PlayerProfile::PLAYER_PROFILE_CHUNK);
    };
    EXPECT_EQ(savedBy(3, [&] { m_application->Pause(true); }), 3);
    EXPECT_EQ(savedBy(4, [&] { m_application->Quit(); }), 4);
}

TEST_F(RIROSaveTest, TriesAgainNowAndThenWhenSavingFails)
{
    Engine::Workers::Current().SetInline(true);
    // With a plain file where the folder should be, no save can be written.
    std::filesystem::remove(m_folder);
    std::ofstream(m_folder) << "a file in the folder's place";
    RIROSave::Instance();
    RIROSave::TotalGamesPlayed.Set(3);
    // Ten frames of 16 ms make 160 ms, and only one error may appear in them: a failed save is not
    // tried again every frame.
    for (int frame = 0; frame < 10; ++frame)
    {
        m_clock->Advance(16ms);
        m_application->Step();
    }
    EXPECT_EQ(m_console->Count(Engine::MessageType::Error), 1);

    // Only the obstacle is removed; the folder itself is not made again here, so the next try has
    // to create it.
    std::filesystem::remove(m_folder);
    m_clock->Advance(1s);
    m_application->Step();
    Restart();
    EXPECT_EQ(RIROSave::TotalGamesPlayed.Get(), 3);
}

TEST_F(RIROSaveTest, KeepsRecordsAndTheirAbsence)
{
    const ProfileRecord<Coin> one{ProfileKind::Note, "One"};
    const ProfileRecords<Coin> many{ProfileKind::Note, "Many"};
    EXPECT_EQ(one.Get(), std::nullopt);
    EXPECT_EQ(many.Get(), std::vector<Coin>());

    one.Set(Coin{5});
    many.Set({{1}, {2}});
    EXPECT_EQ(one.Get(), Coin{5});
    EXPECT_EQ(many.Get(), std::vector<Coin>({{1}, {2}}));

    // Clearing a record stores "{}", which must read back as no record rather than as a Coin of
    // value 0.
    one.Set(std::nullopt);
    EXPECT_EQ(PlayerProfile::GetString("One", ""), "{}");
    EXPECT_EQ(one.Get(), std::nullopt);
}

TEST_F(RIROSaveTest, NeverLowersTheLevelUnlessForced)
{
    RIROSave::SavePlayerLevel(5, false);
    RIROSave::SavePlayerStars(90, false);
    RIROSave::SavePlayerLevel(3, false);
    RIROSave::SavePlayerStars(20, false);
    EXPECT_EQ(RIROSave::GetPlayerLevel(), 5);
    EXPECT_EQ(RIROSave::GetPlayerStars(), 90);
    EXPECT_TRUE(m_console->Contains("Player Level tried to set Lower than current Level [5 > 3]. Ignoring Change"));

    // A level-up sets both numbers at once and may lower the stars, here from 90 to 10.
    RIROSave::SaveLevelUp(6, 10);
    EXPECT_EQ(RIROSave::GetPlayerLevel(), 6);
    EXPECT_EQ(RIROSave::GetPlayerStars(), 10);
    RIROSave::SavePlayerLevel(3, true);
    EXPECT_EQ(RIROSave::GetPlayerLevel(), 3);
}

TEST_F(RIROSaveTest, CountsBoostsFromFive)
{
    // A boost never set counts as 5, so adding 2 gives 7, while the untouched Wings still reads 5.
    EXPECT_EQ(RIROSave::AddBoost(BoostType::Speed, 2), 7);
    EXPECT_EQ(PlayerProfile::GetInt("Boost_Speed", 0), 7);
    EXPECT_EQ(RIROSave::GetBoost(BoostType::Wings), 5);
}

TEST_F(RIROSaveTest, CountsDuplicatesOfEachKind)
{
    const Customization ball{CustomizationType::Balls, 12};
    const Customization goal{CustomizationType::GoalVFX, 12};
    const Customization emote{CustomizationType::Emotes, 12};
    // The ball and the goal share the id 12 and must be counted apart. The goal is set first but
    // listed last, and the emote's count is not kept: it reads 0.
    for (const Customization& customization : {goal, ball, emote})
        RIROSave::SetDuplicates(customization, 2);
    // A key that is no number must be left out of the list without upsetting it.
    PlayerProfile::GetDict("DuplicateFlagsDict")->SetInt("flag", 1);
    EXPECT_EQ(RIROSave::GetDuplicates(ball), 2);
    EXPECT_EQ(RIROSave::GetDuplicates(emote), 0);
    EXPECT_THAT(RIROSave::GetCustomizationsWithDuplicates(), testing::ElementsAre(ball, goal));

    // Clearing takes the item off the list instead of listing it with a count of 0.
    RIROSave::ClearDuplicates(ball);
    EXPECT_EQ(RIROSave::GetDuplicates(ball), 0);
    EXPECT_THAT(RIROSave::GetCustomizationsWithDuplicates(), testing::ElementsAre(goal));
}
