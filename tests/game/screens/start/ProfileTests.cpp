/*
 * Runs the whole game on a made-up phone against a local back-end and room server, with one
 * virtual clock for all, and checks that what a player owns is neither lost nor doubled. The
 * fixture outlives the phone: Kill keeps only what is on the disk, and TurnOn starts a new phone
 * from that. ExchangeProfile swaps the saves under the running game, which has to be followed by
 * Reset and by frames until the reset is complete. Count takes a picture of the belongings, which
 * the tests compare before and after. Apart from direct changes to the clock, things move on only
 * through Step.
 */
#include "engine/preferences/Preferences.h"
#include "game/economy/Economy.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/offers/OfferManager.h"
#include "game/online/OnlineServiceManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/BoostManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/ServerTime.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/orvane/services/ConsentService.h"
#include "services/rooms/transport/DelayedLink.h"
#include "tests/game/screens/ScreensTest.h"

#include <map>
#include <random>

using namespace std::chrono_literals;

namespace Game
{

namespace
{

// What a player would miss, as the game has it in memory.
struct Belongings
{
    std::int64_t m_account = 0;
    std::int64_t m_coins = 0;
    std::vector<std::int32_t> m_boosts;
    std::vector<std::string> m_chests;
    std::set<std::int32_t> m_balls;
    int m_level = 0;

    // Compares each field, so a new one counts at once. It also has to be filled in Count, whose
    // list follows the order of the fields, and to be printed below.
    bool operator==(const Belongings&) const = default;
    // GoogleTest finds this by its name and uses it for failures. One test also compares the
    // printed text word for word, so a change of wording has to be made there too.
    friend void PrintTo(const Belongings& its, std::ostream* out)
    {
        *out << "account " << its.m_account << ", " << its.m_coins << " coins, level " << its.m_level << ", boosts "
             << testing::PrintToString(its.m_boosts) << ", chests " << testing::PrintToString(its.m_chests)
             << ", balls " << testing::PrintToString(its.m_balls);
    }
};

} // namespace

// One phone with two saves that take each other's place. It can be killed at any moment.
class ProfileTest : public testing::Test
{
protected:
    struct Phone : GameOnPhone
    {
        // Each life has a data folder of its own, named by its number, while the account folder is
        // shared by all lives. The 1 is added after the widening to 64 bits, so the seed is
        // neither 0 nor does it overflow.
        explicit Phone(ProfileTest& test)
            : GameOnPhone(
                  {.m_clock = test.m_clock,
                   .m_backEnd = test.m_backEnd.Deployment(),
                   .m_dataFolder = test.m_folder / std::to_string(test.m_lives),
                   .m_phone = {.m_accountFolder = test.m_folder / "account"},
                   .m_language = Engine::SystemLanguage::German,
                   .m_randomSeed = std::uint64_t(test.m_random()) + 1,
                   .m_isReturning = test.m_isReturning},
                  Rooms::WithConditions(
                      [&test](const std::string&) { return test.m_rooms.Open(); }, test.m_network, *test.m_clock, 1))
        {
            for (const auto question : {Phones::Question::SavedGamesOpen, Phones::Question::SavedGamesSave})
                m_phone.m_answers[question].m_manner =
                    Phones::Answers::Manner::Fails; // It would ask which save to keep.
        }

        // Members are made in this order and destroyed in the opposite one, so the context is
        // current before the console is captured and until after that has ended.
        Engine::Context::Scope m_current{m_game.Application().GetContext()};
        Engine::ConsoleCapture m_console;
    };

    ProfileTest() { TurnOn(); }
    ~ProfileTest() override
    {
        // The game has to be gone before its folder is removed, as it might still write there.
        m_phone.reset();
        std::filesystem::remove_all(m_folder);
    }

    // Returns when the given state is reached. Where a start can't get to the menu, an empty name
    // lets it return while no state is active yet.
    void TurnOn(const std::string& state = "MainMenu")
    {
        m_phone.emplace(*this);
        // Needed for each new phone, since the application that was served before went with the
        // old one.
        m_backEnd.Serve(m_phone->m_game.Application());
        m_phone->m_screens.Open(m_phone->m_game);
        WaitFor([&] { return State() == state; });
    }
    // What the next run finds is what was on the disk.
    void Kill()
    {
        // The copy is made while the game still runs, because an orderly end could write more than
        // a killed game would. Life 0 is copied to folder 1, and only then does the phone go, and
        // folder 0 after it. Until TurnOn there is no phone, so Step must not be called in
        // between.
        const std::filesystem::path folder = m_folder / std::to_string(m_lives);
        std::filesystem::copy(folder, m_folder / std::to_string(++m_lives), std::filesystem::copy_options::recursive);
        m_phone.reset();
        std::filesystem::remove_all(folder);
    }

    void Step()
    {
        // The clock goes first, so that the rooms and the phone work with the new time in the same
        // frame.
        m_clock->Advance(17ms);
        m_rooms.Update();
        m_phone->Step();
    }
    void WaitFor(const std::function<bool()>& condition)
    {
        // At 17 ms a frame, that is at most 340 s of virtual time. A condition that already holds
        // takes no frame at all.
        for (int frame = 0; frame < 20'000 && !condition(); ++frame)
            Step();
        // Leaves only this method when it fails. The test itself goes on, unless it looks at
        // HasFailure.
        ASSERT_TRUE(condition()) << State();
    }
    static void Press(std::string_view name)
    {
        // Raises the click of the first button with that name, without asking whether it can be
        // seen or is covered.
        for (const auto* button : Engine::FindObjects<Engine::Button>())
            if (button->Name() == name)
                return button->m_onClick.Raise();
        FAIL() << "There is no " << name;
    }
    std::string State() const { return m_phone->m_screens.State(); }
    RIROFlowManager& Flow() { return m_phone->m_screens.Flow(); }
    Economy& TheEconomy() { return m_phone->m_game.Managers().m_economy; }
    RIROInboxManager& TheInbox() { return *m_phone->m_game.Managers().m_inbox; }

    // Reads the managers and values that the running game works with, not the files, so it shows
    // whether a reset has brought them all up to date.
    Belongings Count()
    {
        Belongings its{
            std::int64_t(m_phone->m_game.Player().Id()),
            TheEconomy().m_currency.Coins(),
            BoostManager::Instance()->GetBoostCountArray(),
            {},
            RIROSave::BallsOwned.Get(),
            PlayerLevelManager::PlayerLevel()};
        for (const ChestManager::Chest& chest : TheEconomy().m_chests.ChestInstances())
            its.m_chests.push_back(chest->ChestID());
        return its;
    }

    // As after a cloud save was loaded: a new player's at first, and the former one from then on.
    void ExchangeProfile()
    {
        Core::DefaultSave& save = Core::DefaultSave::Instance();
        auto former = std::make_unique<Core::KeyValueSaveMemoryStream>("former");
        // The present save is put aside before it is overwritten, as it is what the next call has
        // to bring back.
        save.SaveTo(*former);
        if (m_otherSave)
            save.LoadFrom(*m_otherSave);
        else
        {
            PlayerProfile::DeleteAll();
            // Counts the introduction as done, so that the new player comes to the menu and not
            // into a guided match.
            NUFManager::Instance()->SetNUFPart(NUFManager::MAX_PARTS_COMPLETED);
        }
        // Comes last, because LoadFrom above still reads the stream that this replaces. After two
        // calls, the first player is back.
        m_otherSave = std::move(former);
    }

    // Only starts the reset. The caller has to keep stepping until the task is complete.
    Engine::Task<> Reset() { return m_phone->m_screens.Resets().ResetFlowCloudSave(); }

    // Anywhere on the way between two screens, or in a match.
    void Wander()
    {
        static constexpr const char* Triggers[] = {"Settings", "JoinFriendsPopup", "Store", "RateGamePopup", "Back"};
        // Of the seven values, 0 to 4 choose a trigger. The other two start a match from the menu,
        // and elsewhere they just let time pass.
        const unsigned way = m_random() % (std::size(Triggers) + 2);
        if (way < std::size(Triggers))
            Flow().ReliableTrigger(Triggers[way]);
        else if (State() == "MainMenu")
            Flow().CreatePublicRoom(GameMode::BestOf).Forget();
        // Half of the walks last up to 1499 frames, about 25 s, which is enough to get into a
        // match. The others end within 29 frames, often in the middle of a change of screens.
        const unsigned mostFrames = m_random() % 2 == 0 ? 1500 : 30;
        for (unsigned frames = m_random() % mostFrames; frames > 0; --frames)
            Step();
    }

    // The process number keeps test runs that go on side by side out of each other's files.
    std::filesystem::path m_folder = std::filesystem::path(testing::TempDir()) / ("profile" + std::to_string(getpid()));
    int m_lives = 0;
    bool m_isReturning = true;
    std::unique_ptr<Core::KeyValueSaveMemoryStream> m_otherSave;
    // Without a seed of its own, a test gets the same numbers in each run.
    std::mt19937 m_random;
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    Rooms::LinkConditions m_network;
    Backend::TestBackEnd m_backEnd{*m_clock};
    // Declared last, so that it is destroyed before the clock, the rooms and the back-end that it
    // uses.
    std::optional<Phone> m_phone;
};

TEST_F(ProfileTest, TheBackEndsClockCountsAndItLearnsTheLanguage)
{
    // The division drops fractions, so a result of 1 stands for anything below two seconds.
    const auto difference = [this]
    { return std::abs(Utils::GetServerTime().Ticks() - m_backEnd.Now().Ticks()) / Engine::DateTime::TicksPerSecond; };
    EXPECT_LE(difference(), 1);
    EXPECT_TRUE(m_backEnd.m_language.starts_with("de")) << m_backEnd.m_language;
    WaitFor([this] { return !TheInbox().Messages().empty(); });
    EXPECT_EQ(TheInbox().Messages()[0]->m_data.m_title, "Willkommen!");

    // Moves the phone's date by years. The server's time, as the game reckons it, must not go
    // along.
    m_clock->SetUtcNow(*Engine::DateTime::Parse("2031-01-01T00:00:00Z"));
    EXPECT_LE(difference(), 1);

    // One that doesn't answer at first keeps nobody waiting, and is asked again.
    Kill();
    bool isSilent = true;
    // Only the question for the time takes 1000 s. All else is answered at once, so a slow start
    // could only come from waiting for that answer.
    m_backEnd.m_findWay = [&isSilent](std::string_view path)
    { return Backend::TestBackEnd::Way{.m_seconds = isSilent && path == "/time" ? 1000.0F : 0}; };
    const std::chrono::nanoseconds start = m_clock->Monotonic();
    TurnOn();
    EXPECT_LT(m_clock->Monotonic() - start, 10s);
    // Without the answer, the game has to make do with the phone's clock, which still stands at
    // 2031.
    EXPECT_GT(difference(), 1);
    isSilent = false;
    WaitFor([&] { return difference() <= 1; });
}

TEST_F(ProfileTest, WhoTriesAgainIsConnectedAtOnce)
{
    // With each request lost, the start can't reach the menu, hence the empty state below and the
    // wait for the message.
    m_backEnd.m_losesRequest = [](std::string_view) { return true; };
    Kill();
    TurnOn("");
    WaitFor([this] { return Flow().Game().m_messages.IsShowing(); });
    m_backEnd.m_losesRequest = [](std::string_view) { return false; };
    const std::chrono::nanoseconds pressed = m_clock->Monotonic();
    Press("MessageButton1");
    WaitFor([this] { return State() == "MainMenu"; });
    // The time is counted from the press, so sitting out a long pause between attempts would fail
    // here.
    EXPECT_LT(m_clock->Monotonic() - pressed, 4s);
}

TEST_F(ProfileTest, AnObjectionIsKeptForWhoHasMadeItUntilTheBackEndHasIt)
{
    // Reads what the adverts have been told, not what the save says, so it also covers the way
    // from one to the other.
    const auto mustNotSell = [this] { return m_phone->m_phone.m_adverts.WhatIsKnown().m_metaData.at("do_not_sell"); };
    const auto exchange = [this]
    {
        ExchangeProfile();
        const Engine::Task<> resetting = Reset();
        WaitFor([&] { return resetting.IsComplete() && State() == "MainMenu"; });
    };
    const auto restart = [this](bool keepsPreferences)
    {
        Kill();
        // Has to happen between the two lives: the folder is already that of the next one, and no
        // game is running that could write the file again.
        if (!keepsPreferences) // Only the back-end knows then.
            std::filesystem::remove(m_folder / std::to_string(m_lives) / "preferences.json");
        TurnOn();
    };
    // The objection can't be delivered for now, so after the restart it has to come from what the
    // phone has kept.
    m_backEnd.m_losesRequest = [](std::string_view path) { return path == "/consent/v1/update"; };
    EXPECT_EQ(mustNotSell(), "false");
    Flow().Game().m_live.m_consent.OpenManageConsentLink();
    WaitFor([this] { return Flow().Game().m_messages.IsShowing(); });
    Press("MessageButton1");
    WaitFor([&] { return mustNotSell() == "true"; });
    restart(true);
    EXPECT_EQ(mustNotSell(), "true");

    // The other player has not objected, and must not inherit the objection that is still waiting.
    exchange();
    EXPECT_EQ(mustNotSell(), "false");
    m_backEnd.m_losesRequest = [](std::string_view) { return false; };
    // About 20 s, 1200 times 17 ms, in which the waiting objection can go out while the other
    // player is in. The exchanges that follow show whether it was put down to the right one.
    for (int frame = 0; frame < 1200; ++frame)
        Step();
    exchange();
    EXPECT_EQ(mustNotSell(), "true");
    exchange();
    EXPECT_EQ(mustNotSell(), "false");
    // Back to the player who has objected, this time without the phone's own notes.
    exchange();
    restart(false);
    EXPECT_EQ(mustNotSell(), "true");
}

TEST_F(ProfileTest, OfWhatAnOlderVersionHasNotSentOnlyAnObjectionCounts)
{
    const auto mustNotSell = [this] { return m_phone->m_phone.m_adverts.WhatIsKnown().m_metaData.at("do_not_sell"); };
    // The order counts: the objection comes first, and the consent that is left over in the second
    // round must not take it back.
    for (const Orvane::ConsentAction action : {Orvane::ConsentAction::Rejected, Orvane::ConsentAction::OptIn})
    {
        Engine::Preferences::Current().SetInt("Consent.UnsentAction", int(action));
        Kill();
        TurnOn();
        EXPECT_EQ(mustNotSell(), "true");
    }
}

TEST_F(ProfileTest, AFullDiskIsToldAndTheGameGoesOn)
{
    Kill();
    const std::filesystem::path folder = m_folder / std::to_string(m_lives);
    // A folder stands where the game would write its temporary file, and the one inside keeps it
    // from being removed as an empty folder.
    for (const char* file : {"CoreSave.sav.tmp", "preferences.json.tmp"}) // Nothing can be written there.
        std::filesystem::create_directories(folder / file / "full");
    TurnOn();
    // One change goes into the save and one into the preferences, since both files are blocked and
    // both have to be made up for later.
    TheEconomy().m_currency.AddCoins(500);
    Engine::Preferences::Current().SetInt("kept", 7);
    const std::int64_t coins = TheEconomy().m_currency.Coins();
    GenericMessagePopup& messages = Flow().Game().m_messages;
    WaitFor([&] { return messages.IsShowing(); });
    Press("MessageButton1");
    // About 5 s in which writing goes on failing.
    for (int frame = 0; frame < 300; ++frame)
        Step();
    EXPECT_FALSE(messages.IsShowing()); // Once is enough.

    for (const char* file : {"CoreSave.sav.tmp", "preferences.json.tmp"})
        std::filesystem::remove_all(folder / file);
    // The game has to notice by itself that there is room again. Killed before that, it would
    // leave the old files behind.
    WaitFor([] { return !RIROSave::IsDiskFull(); });
    Kill();
    TurnOn();
    EXPECT_EQ(TheEconomy().m_currency.Coins(), coins);
    EXPECT_EQ(Engine::Preferences::Current().GetInt("kept"), 7);
}

TEST_F(ProfileTest, ASoftResetWorksFromEverywhere)
{
    TheEconomy().m_currency.AddCoins(500);
    TheEconomy().m_chests.TryGiveEarnedChest();
    BoostManager::Instance()->AddBoosts(BoostType::Wings, 3);
    const Belongings rich = Count();
    Belongings poor;
    bool isRich = true;
    // Waits for the given state, swaps the saves and then asks for two resets, one frame apart.
    // Both have to complete and end at the menu with the belongings of the player who is in now.
    const auto exchange = [&](const std::string& state)
    {
        SCOPED_TRACE(state);
        WaitFor([&] { return State() == state; });
        ExchangeProfile();
        const Engine::Task<> first = Reset();
        Step();
        const Engine::Task<> second = Reset();
        WaitFor([&] { return first.IsComplete() && second.IsComplete() && State() == "MainMenu"; });
        first.Result();
        isRich = !isRich;
        // The first exchange makes the new player, whose belongings become the measure for later
        // visits. An account of 0 means that they haven't been taken yet.
        if (poor.m_account == 0)
            poor = Count();
        EXPECT_EQ(Count(), isRich ? rich : poor);
        // A match or lobby that the reset came upon has to be left as well.
        EXPECT_FALSE(Flow().Game().m_realtime.Layer().IsConnected());
        EXPECT_TRUE(m_phone->m_game.Managers().m_account->IsReady());
    };

    exchange("MainMenu");
    EXPECT_NE(poor.m_account, rich.m_account);
    EXPECT_EQ(poor.m_coins, 0);
    EXPECT_TRUE(poor.m_chests.empty());
    for (const char* popup : {"Settings", "Store", "JoinFriendsPopup", "QuitPopup"})
    {
        // At the menu, Back is what opens the question whether to quit. One side is made a
        // std::string, since two plain pointers would be compared by address.
        Flow().Trigger(popup == std::string("QuitPopup") ? "Back" : popup);
        exchange(popup);
    }
    Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget();
    exchange("LobbyUI");
    Flow().CreatePublicRoom(GameMode::BestOf).Forget();
    exchange("PlayerHittingBall");
    Flow().CreatePublicRoom(GameMode::BestOf).Forget();
    WaitFor([&] { return State() == "PlayerHittingBall"; });
    // Slows the network down, so that the reset falls into the time in which the game tries to get
    // back into the match.
    m_network.m_delay = 300ms;
    Flow().Game().m_realtime.Disconnect(Realtime::ErrorCode::Timeout); // It is soon back in the match, but not at once.
    WaitFor([this] { return !Flow().Game().m_realtime.Layer().IsConnected(); });
    exchange("PlayerHittingBall");
    // About 3.4 s, so that an attempt to rejoin that was still on its way would show itself.
    for (int frame = 0; frame < 200; ++frame)
        Step();
    EXPECT_FALSE(Flow().Game().m_realtime.Layer().IsConnected());
    for (const auto& line : m_phone->m_console.Lines())
        EXPECT_TRUE(line.m_type != Engine::MessageType::Error && line.m_type != Engine::MessageType::Exception)
            << line.m_text;
}

TEST_F(ProfileTest, ASoftResetDoesNotWaitForASilentBackEnd)
{
    // The handshake would take 1000 s, far more than the wait allows. The player has to be told
    // within 5 s.
    m_backEnd.m_findWay = [](std::string_view path)
    { return Backend::TestBackEnd::Way{.m_seconds = path == "/handshake" ? 1000.0F : 0}; };
    const std::chrono::nanoseconds start = m_clock->Monotonic();
    const Engine::Task<> resetting = Reset();
    WaitFor([this] { return Flow().Game().m_messages.IsShowing(); });
    EXPECT_LT(m_clock->Monotonic() - start, 5s);
}

// The shop tells of an order while the game waits for the back-end.
TEST_F(ProfileTest, WhatOpensDuringASoftResetDoesNotKeepIt)
{
    // Loses nothing. It serves as a signal: a request that is sent while the state is Boot shows
    // that the reset is under way, and the popup is opened at that moment.
    m_backEnd.m_losesRequest = [this](std::string_view)
    {
        if (State() == "Boot")
            m_phone->m_screens.Open("PurchaseMessagePopup", PurchaseMessageContext{{}});
        return false;
    };
    const Engine::Task<> resetting = Reset();
    WaitFor([&] { return resetting.IsComplete() && State() == "MainMenu"; });
}

TEST_F(ProfileTest, StartingAnewLeavesNothingOfTheFormerPlayer)
{
    using OfferType = OfferInstance::OfferType;
    // The amount by which findGift tells this gift from other messages.
    constexpr int Gift = 70;
    const auto findGift = [this]() -> RIROInboxManager::Message
    {
        for (const RIROInboxManager::Message& message : TheInbox().Messages())
            if (message->m_data.m_reward.TotalCoinValue() == Gift)
                return message;
        return nullptr;
    };
    // Puts everything into one text, so that a failure shows all that differs at once. Other tests
    // compare only the belongings.
    const auto describe = [&]
    {
        return testing::PrintToString(Count()) +
               Engine::Format(
                   ", part {0}, {1} offers, has gift: {2}, {3} fixed levels, unseen rewards: {4}",
                   NUFManager::GetCurrentPart(),
                   m_phone->m_game.Managers().m_offers->GetAllOffersOfType(OfferType::FirstTimeOffer).size(),
                   findGift() != nullptr, CourseManager::Instance()->m_localCourseOverrides.size(),
                   TheEconomy().m_levels.HasUnseenRewards());
    };
    const auto exchange = [this]
    {
        ExchangeProfile();
        const Engine::Task<> resetting = Reset();
        WaitFor([&] { return resetting.IsComplete() && State() == "MainMenu"; });
    };

    m_backEnd.SendGift(Count().m_account, Gift);
    // The back-end has the gift, but the game learns of it only when it asks for its messages.
    TheInbox().RefreshMessages(true);
    WaitFor([&] { return findGift() != nullptr; });
    TheEconomy().m_currency.AddCoins(500);
    TheEconomy().m_chests.TryGiveEarnedChest();
    BoostManager::Instance()->AddBoosts(BoostType::Wings, 3);
    RIROSave::BallsOwned.Set({4, 7});
    m_phone->m_game.Managers().m_offers->OnPurchased("FirstTimeOffer");
    CourseManager::Instance()->SaveOverrides({{"ENV_BEACH_01", "LEVELS_STRIP_01", 9}}, true);
    // Leaves a reward that hasn't been looked at. It must not turn up with the new player, and it
    // isn't expected back with the former one either.
    TheEconomy().m_levels.AddLevels(1);
    EXPECT_TRUE(TheEconomy().m_levels.HasUnseenRewards());
    const Belongings rich = Count();

    exchange();
    // Doubled braces stand for single ones in the format, so the lists look as GoogleTest prints
    // them. The account is taken from the game, as its number can't be known beforehand.
    EXPECT_EQ(
        describe(),
        Engine::Format(
            "account {0}, 0 coins, level 1, boosts {{ 5, 5, 5 }}, chests {{}}, balls {{}}, part 5, 1 offers, "
            "has gift: False, 0 fixed levels, unseen rewards: False",
            Count().m_account));
    EXPECT_NE(Count().m_account, rich.m_account);

    exchange();
    // Waited for separately, as the messages may arrive after the reset is complete.
    WaitFor([&] { return findGift() != nullptr; });
    EXPECT_EQ(
        describe(),
        testing::PrintToString(rich) + ", part 4, 0 offers, has gift: True, 1 fixed levels, unseen rewards: False");
}

// The back-end forgets a gift as soon as it hears that the player has it.
TEST_F(ProfileTest, AGiftIsGivenOnceWhereverTheGameIsKilled)
{
    const auto isWaiting = [this]
    {
        return std::ranges::any_of(
            TheInbox().Messages(),
            [](const auto& message) { return !message->m_isRead && message->m_data.ShowGiftButton(); });
    };
    // Doesn't look at m_isRead, so after a restart it also tries a gift that was already taken.
    // The coins must still rise by only 10.
    const auto collect = [this]
    {
        for (const RIROInboxManager::Message& message : TheInbox().Messages())
            if (message->m_data.ShowGiftButton())
                TheInbox().MarkMessageRead(message);
    };
    std::int64_t coins = Count().m_coins;
    for (const bool losesReply : {false, true})
        for (const int frames : {0, 1, 2, 3, 5})
        {
            SCOPED_TRACE(Engine::Format("{0} frames later, the reply gets lost: {1}", frames, losesReply));
            // The request arrives but its answer doesn't, so the back-end knows that the gift was
            // taken while the game can't be sure of it.
            m_backEnd.m_losesReply = [=](std::string_view path)
            { return losesReply && path.ends_with("set_read/user"); };
            m_backEnd.SendGift(Count().m_account, 10);
            TheInbox().RefreshMessages(true);
            WaitFor(isWaiting);
            collect();
            // The kill comes 0 to 5 frames after the gift was taken, to hit different moments
            // between saving the coins and hearing from the back-end.
            for (int frame = 0; frame < frames; ++frame)
                Step();
            Kill();
            TurnOn();
            WaitFor([this] { return !TheInbox().Messages().empty(); });
            collect();
            // The expected sum grows with each round. The macro evaluates it once, so the addition
            // is safe to make here.
            EXPECT_EQ(Count().m_coins, coins += 10);
        }
}

TEST_F(ProfileTest, AGuidedMatchCountsFromItsResultsOn)
{
    Kill();
    // Takes the account folder along as well, so the next start finds neither a save nor an
    // account.
    std::filesystem::remove_all(m_folder);
    m_isReturning = false;
    TurnOn("WaitingForPlayers");
    for (int level = 0; level < 3; ++level)
    {
        WaitFor([this] { return State() == "WaitingForPlayers"; });
        // The events go to the simulation as the host's own, which takes each level to its end
        // without a ball being hit.
        m_phone->m_game.Simulation().QueueHostEvent({.m_type = HostEventInput::EventType::SkipTutorial});
        WaitFor([this] { return State() == "PlayerHittingBall"; });
        m_phone->m_game.Simulation().QueueHostEvent({.m_type = HostEventInput::EventType::EndRound});
    }
    // The match counts from this moment, so the belongings are taken and the game is killed
    // without another frame between them.
    WaitFor([] { return NUFManager::GamePlayed.Get(); });
    Belongings won = Count();
    EXPECT_EQ(won.m_chests.size(), 1U);
    EXPECT_LT(won.m_coins, 500);
    Kill();
    TurnOn();
    won.m_coins = 500; // With the menu come the coins that a first chest still takes.
    EXPECT_EQ(Count(), won);
}

// Whatever happens to the phone, nothing is lost and nothing comes twice.
TEST_F(ProfileTest, AllThatThePlayersOwnBalancesToTheUnit)
{
    const char* wanted = std::getenv("PROFILE_SEED"); // That of a run that failed, say.
    const unsigned seed = wanted ? unsigned(std::stoul(wanted)) : std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    // The lost requests and replies, the steps and the seeds of later phones are drawn from this
    // one source, so the seed settles them all.
    m_random.seed(seed);
    const auto chance = [this](unsigned many) { return m_random() % many == 0; };
    // One request in three is lost before it arrives. Of those that do arrive, every second reply
    // on average is lost.
    m_backEnd.m_losesRequest = [&](std::string_view path) { return path.ends_with("set_read/user") && chance(3); };
    m_backEnd.m_losesReply = [&](std::string_view path) { return path.ends_with("set_read/user") && chance(2); };

    // What ought to be there, kept apart from the game. The variable current belongs to the player
    // who is in, and other to the one whose save is put aside.
    struct Profile
    {
        Belongings m_belongings;
        std::optional<Engine::DateTime> m_chestEnds = {}; // By the back-end's clock.
    };
    Profile current{Count()};
    std::optional<Profile> other;

    const auto collectGift = [&]
    {
        const int coins = 1 + int(m_random() % 100);
        m_backEnd.SendGift(current.m_belongings.m_account, coins);
        TheInbox().RefreshMessages(true);
        const auto findGift = [&]() -> RIROInboxManager::Message
        {
            for (const RIROInboxManager::Message& message : TheInbox().Messages())
                if (!message->m_isRead && message->m_data.ShowGiftButton())
                    return message;
            return nullptr;
        };
        WaitFor([&] { return findGift() != nullptr; });
        // The amounts are random between 1 and 100, so a different one points to an earlier gift
        // that is offered again.
        EXPECT_EQ(findGift()->m_data.m_reward.TotalCoinValue(), coins) << "a gift came twice";
        EXPECT_TRUE(TheInbox().MarkMessageRead(findGift()));
        // Worked out here and not read from the game, so that a gift that is paid twice or not at
        // all shows at the end of the step.
        current.m_belongings.m_coins += coins;
    };
    const auto useChests = [&]
    {
        ChestManager& chests = TheEconomy().m_chests;
        if (chests.ChestInstances().empty())
            chests.TryGiveEarnedChest();
        const ChestManager::Chest chest = chests.ChestInstances().front();
        // A chest moves on by one stage for each call: its time is started, and when that is over,
        // it is opened. In between, nothing happens to it.
        if (chests.HasReadyChest())
        {
            chests.OpenChestInstance(chest);
            current.m_chestEnds.reset();
        }
        else if (!chests.HasRunningTracker())
        {
            chests.BeginTracker(chest);
            const std::int64_t ticks = chest->Tracker().GetTotalTime().count() * Engine::DateTime::TicksPerMillisecond;
            // Reckoned by the back-end's clock, because the steps below set the phone's own clock
            // wrong on purpose.
            current.m_chestEnds = m_backEnd.Now().AddTicks(ticks);
        }
        // What a chest holds isn't worked out here, so this is read back from the game. From the
        // next step on, it has to stay as it is.
        current.m_belongings = Count();
    };
    const auto exchange = [&]
    {
        ExchangeProfile();
        const Engine::Task<> resetting = Reset();
        WaitFor([&] { return resetting.IsComplete() && State() == "MainMenu"; });
        // The first exchange makes a new player, so there is nothing yet to compare with and what
        // is found becomes the measure. After the swap, current is the player who is in now.
        if (!other)
            other = {Count()};
        std::swap(current, *other);
    };

    // Stops after the first failure, since the steps after it would only repeat the same
    // difference.
    for (int step = 0; step < 60 && !HasFailure(); ++step)
    {
        const unsigned action = m_random() % 7;
        SCOPED_TRACE(Engine::Format("step {0}, action {1}, in {2}", step, action, State()));
        switch (action)
        {
        case 0:
            collectGift();
            break;
        case 1:
            useChests();
            break;
        case 2:
            // Sets the phone's date between 1000 days before and 999 days after the back-end's.
            // The factor is one day in ticks of 100 ns.
            m_clock->SetUtcNow(m_backEnd.Now().AddTicks((std::int64_t(m_random() % 2000) - 1000) * 864'000'000'000));
            break;
        case 3:
            // Up to ten minutes pass at once, without frames in between, so the time of a chest
            // can run out unseen.
            m_clock->Advance(std::chrono::seconds(m_random() % 600));
            break;
        case 4:
            Kill();
            TurnOn();
            break;
        case 5:
            exchange();
            break;
        default:
            Wander();
        }
        // One frame in which the game can take notice of a changed clock before its belongings are
        // counted.
        Step();
        EXPECT_EQ(Count(), current.m_belongings);
        if (const auto ends = current.m_chestEnds)
        {
            const auto left = TheEconomy().m_chests.ChestInstances().front()->Tracker().TimeRemaining();
            constexpr double Rounding = 4000; // Whole seconds on their way through three clocks.
            // Ticks divided by 10'000 are milliseconds, so the two may differ by 4 s.
            EXPECT_NEAR(double(left.count()), double(ends->Ticks() - m_backEnd.Now().Ticks()) / 10'000, Rounding);
        }
    }
}

} // namespace Game
