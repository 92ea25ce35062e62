/*
 * Takes the player's chests through earning, waiting, opening and being loaded again, with a clock
 * that moves when a test says so. Popups and reports are recorded by the fixture and outlast a
 * restart of the economy. To keep a change across Start() or UseTable(), a test calls
 * m_application->Step() first, as the end of a frame is when it is saved.
 */
#include "game/data/PlaySettings.h"
#include "game/player/NUFManager.h"
#include "tests/game/economy/EconomyFixture.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace
{

class ChestTest : public EconomyFixture
{
protected:
    // Looked up on each call, because Start() builds a new economy and a reference kept from
    // before would dangle.
    ChestManager& Chests() { return m_economy->m_chests; }
    // Returns a copy of the handle, so a test can still hold a chest after it has left the list.
    ChestManager::Chest At(std::size_t index) { return Chests().ChestInstances().at(index); }

    std::vector<std::string> IDs()
    {
        std::vector<std::string> ids;
        for (const ChestManager::Chest& chest : Chests().ChestInstances())
            ids.push_back(chest->ChestID());
        return ids;
    }
};

} // namespace

TEST_F(ChestTest, HoldsFourChestsOfWhichOneOpensAtATime)
{
    int earned = 0;
    Chests().OnChestEarned().Add([&earned] { ++earned; });
    // The first four are given, and the fifth finds no room and raises no event.
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(Chests().TryGiveEarnedChest(), i < 4);
    EXPECT_EQ(earned, 4);
    EXPECT_THAT(IDs(), ElementsAre("nuf_chest_1", "nuf_chest_2", "nuf_chest_3", testing::StartsWith("earned_chest")));

    Chests().BeginTracker(At(2)); // 30 minutes.
    // Ignored, since another chest's timer is running already.
    Chests().BeginTracker(At(1));
    EXPECT_FALSE(At(1)->Tracker().IsRunning());
    EXPECT_EQ(Chests().NextTrackerExpiryTime(), 30min);

    // Saves the running timer. The 29 minutes then pass with the old economy still there, and the
    // new one has to find 30 - 29 = 1 minute left.
    m_application->Step();
    m_clock->Advance(29min);
    Start();
    EXPECT_EQ(Chests().NextTrackerExpiryTime(), 1min);
    EXPECT_FALSE(Chests().HasReadyChest());
    m_clock->Advance(1min);
    EXPECT_TRUE(Chests().HasReadyChest());
    EXPECT_EQ(Chests().NextTrackerExpiryTime(), std::nullopt);

    const ChestManager::Chest opened = At(2);
    Chests().OpenChestInstance(opened);
    // The second call must not pay again: there is one popup, one report of opening and 300 coins
    // in all.
    Chests().OpenChestInstance(opened); // Pressed twice.
    EXPECT_EQ(m_economy->m_currency.Coins(), 300);
    EXPECT_EQ(IDs().size(), 3U);
    EXPECT_THAT(m_popups.m_opened, ElementsAre("RewardPopup"));
    EXPECT_EQ(m_popups.m_contexts[0].As<RewardPopupContext>()->m_chest.m_instance, opened);
    // The "+" was recorded before the restart and the "-" after it.
    EXPECT_THAT(m_reports.m_chests, ElementsAre("+ nuf_chest_3 30", "- nuf_chest_3 30"));
    EXPECT_THAT(m_reports.m_sources, ElementsAre("ChestOpen~Bigger"));
}

TEST_F(ChestTest, NoneStaysShutAfterTheClockWasAhead)
{
    Chests().TryGiveEarnedChest(); // 30 seconds.
    const Engine::DateTime now = m_clock->UtcNow();
    // The timer is started on a clock that is 30 days ahead. With the clock put right, the plain
    // difference would be 30 days and 30 seconds, but no more than the chest's own 30 seconds may
    // remain.
    m_clock->SetUtcNow(now.AddTicks(30 * 24 * 3600 * Engine::DateTime::TicksPerSecond));
    Chests().BeginTracker(At(0));
    m_application->Step();
    m_clock->SetUtcNow(now);
    Start();
    EXPECT_EQ(Chests().NextTrackerExpiryTime(), 30s);
}

TEST_F(ChestTest, OpeningNowCostsByTheHour)
{
    // Otherwise the first chests would be the fixed ones for new players, not those drawn from
    // EarnedChests.
    NUFManager::Instance()->SkipNUF();
    UseTable("EarnedChests", R"([{"chest_id": "earned_chest_3", "weight": 1}])"); // 8 hours.
    Chests().TryGiveEarnedChest();
    Chests().BeginTracker(At(0));
    EXPECT_EQ(Chests().PriceToOpenNow(*At(0)), 800);
    // The steps add up, and an hour that has begun costs 100. After 1s, 7:59:59 remain, which is
    // 800; an hour later 6:59:59, which is 700. Further on, 31 seconds still cost 100, but 30
    // seconds cost nothing.
    const std::pair<std::chrono::seconds, int> later[] = {{1s, 800},  {1h, 700}, {6h, 100}, {59min, 100},
                                                          {28s, 100}, {1s, 0},   {1h, 0}};
    for (const auto& [pass, price] : later)
    {
        m_clock->Advance(pass);
        EXPECT_EQ(Chests().PriceToOpenNow(*At(0)), price);
    }
}

TEST_F(ChestTest, AdvertsShortenTheTimer)
{
    NUFManager::Instance()->SkipNUF();
    UseTable("EarnedChests", R"([{"chest_id": "earned_chest_2", "weight": 1}])"); // 3 hours.
    Chests().TryGiveEarnedChest();
    // The advert is counted although there is no time to shorten, so two have been watched below
    // while just one hour is gone.
    Chests().ReduceChestTracker(At(0), true); // Nothing runs yet.
    Chests().BeginTracker(At(0));
    Chests().ReduceChestTracker(At(0), true);
    EXPECT_EQ(Chests().NextTrackerExpiryTime(), 2h);
    EXPECT_EQ(Chests().PriceToOpenNow(*At(0)), 200);
    EXPECT_EQ(At(0)->TotalAdsWatched(), 2);

    TimerSettings settings;
    // Two adverts have been watched. A limit of -1 means none, 3 leaves one more, and 2 is used
    // up.
    for (const auto& [limit, canDecrease] : {std::pair(-1, true), std::pair(3, true), std::pair(2, false)})
    {
        settings.m_maxAdWatchPerPVPChest = limit;
        EXPECT_EQ(At(0)->CanDecreaseTime(settings), canDecrease);
    }
}

TEST_F(ChestTest, KeepsWhatItCantOpen)
{
    // "a" is missing from the Chests table, so the first attempt gives nothing, but the next one
    // moves on to "b".
    UseTable("NUFChests", R"([{"chest_id": "a"}, {"chest_id": "b"}])");
    UseTable("Chests", R"([{"ID": "b", "reward_id": "nonsense"}, {"ID": "free_chest_1"}])");
    int earned = 0;
    Chests().OnChestEarned().Add([&earned] { ++earned; });
    EXPECT_FALSE(Chests().TryGiveEarnedChest());
    EXPECT_TRUE(Chests().TryGiveEarnedChest());
    EXPECT_EQ(earned, 1);
    // The reward "nonsense" doesn't exist. The chest stays with the player instead of vanishing
    // without a prize, and so it does below when its own definition is gone.
    Chests().OpenChestInstance(At(0));
    EXPECT_THAT(IDs(), ElementsAre("b"));
    EXPECT_TRUE(m_console->Contains("nonsense"));

    m_application->Step();
    UseTable("Chests", R"([{"ID": "free_chest_1"}])");
    Chests().OpenChestInstance(At(0));
    EXPECT_THAT(IDs(), ElementsAre("b"));
}

TEST_F(ChestTest, IsTheNearestOneWhileItsOwnKindIsGone)
{
    for (int i = 0; i < 3; ++i)
        Chests().TryGiveEarnedChest(); // The third takes half an hour.
    Chests().BeginTracker(At(2));
    m_application->Step();
    // nuf_chest_3 is gone and took 1800 seconds, which is nearer to the 3600 of "hour" than to the
    // 86400 of "day". nuf_chest_1 is still defined and stays itself.
    UseTable("Chests", R"([{"ID": "nuf_chest_1", "reward_id": "earned_chest_reward_1"}, {"ID": "free_chest_1"},
        {"ID": "hour", "Time": 3600, "reward_id": "earned_chest_reward_1"}, {"ID": "day", "Time": 86400}])");
    UseTable("EarnedChests", R"([{"chest_id": "day"}, {"chest_id": "hour"}])");
    m_clock->Advance(30min);
    EXPECT_THAT(IDs(), ElementsAre("nuf_chest_1", "hour", "hour"));
    // The timer keeps the half hour that it was started with and doesn't take over the hour of the
    // new kind.
    EXPECT_TRUE(At(2)->Tracker().HasCompleted());
    Chests().OpenChestInstance(At(2));
    EXPECT_THAT(IDs(), ElementsAre("nuf_chest_1", "hour"));

    m_application->Step();
    // With the built-in tables back, the second chest is nuf_chest_2 again, so the save keeps the
    // original ID and not the one it was shown as.
    m_tables = {}; // Those of the player's other phone.
    Start();
    EXPECT_THAT(IDs(), ElementsAre("nuf_chest_1", "nuf_chest_2"));
}

TEST_F(ChestTest, TheFreeChestComesAgain)
{
    // A new free chest isn't ready until a second has passed, so this call brings nothing. Of the
    // two calls after that, the first pays and begins a wait of 5 hours, which the other one runs
    // into.
    Chests().AwardFreeChest();
    EXPECT_EQ(m_economy->m_currency.Coins(), 0);
    m_clock->Advance(1s);
    Chests().AwardFreeChest();
    Chests().AwardFreeChest();
    EXPECT_THAT(m_reports.m_sources, ElementsAre("ChestOpen~Free"));
    EXPECT_EQ(Chests().FreeChest()->Tracker().TimeRemaining(), 5h);

    // Without a saved record the free chest starts over, with its first wait of 1 second.
    RIROSave::FreeChestInstance.Set(std::nullopt); // By another save.
    Chests().ReloadChests();
    EXPECT_EQ(Chests().FreeChest()->Tracker().TimeRemaining(), 1s);
}

TEST_F(ChestTest, SkipsSavedRecordsThatItCantRead)
{
    // The first record has no timer and is skipped with an error, while the one after it is still
    // read. The free chest's record below lacks its timer as well and makes the second error.
    PlayerProfile::SetString(
        "ChestInstances", R"([{"ID": "a"}, {"T": {"T": 60, "O": false}, "ID": "nuf_chest_2", "AD": 2}])");
    PlayerProfile::SetString("FreeChestInstance", R"({"ID": "a"})");
    Chests().ReloadChests();
    EXPECT_THAT(IDs(), ElementsAre("nuf_chest_2"));
    EXPECT_EQ(At(0)->TotalAdsWatched(), 2);
    EXPECT_EQ(m_console->Count(Engine::MessageType::Error), 2);

    // "1200", packed by other means.
    PlayerProfile::SetString(
        "Currencies",
        R"([{"CType": "PREMIUM", "CV": "H4sIAAAAAAACAzM0MjAAAHl3o7cEAAAA"}, {"CType": "NONE", "CV": "?"}])");
    // No reload is needed before this: the balance follows the saved text. The bad NONE entry adds
    // the third error but doesn't keep PREMIUM from being read.
    EXPECT_EQ(m_economy->m_currency.Coins(), 1200);
    EXPECT_EQ(m_console->Count(Engine::MessageType::Error), 3);
}
