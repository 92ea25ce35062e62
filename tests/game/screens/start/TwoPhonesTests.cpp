#include "engine/ui/graphics/UIImage.h"
#include "game/economy/PaidOrders.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/profile/RIROSave.h"
#include "packages/core/keyvaluesave/KeyValueSave.h"
#include "packages/core/text/Base64.h"
#include "packages/script/Player.h"
#include "tests/game/screens/ScreensTest.h"
#include "tests/support/Disk.h"

#include <fstream>
#include <random>
#include <regex>

namespace Game
{

namespace
{

// What a player has.
struct Progress
{
    std::string m_name; // Of this state, in the order in which they came.
    std::int64_t m_coins = 0;
    std::int32_t m_experience = 0;
    std::int32_t m_wings = 0;
    std::set<std::int32_t> m_balls = {};

    bool operator==(const Progress&) const = default;
    friend void PrintTo(const Progress& its, std::ostream* out)
    {
        *out << its.m_name << ": " << its.m_coins << " coins, " << its.m_experience << " experience, " << its.m_wings
             << " wings, " << its.m_balls.size() << " balls";
    }
};

constexpr const char* NameKey = "TestsName";
constexpr std::string_view Base64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/=";

std::string ReadFile(const std::filesystem::path& file)
{
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

} // namespace

// One person with two phones, which run at the same time. Somebody else may borrow them.
class TwoPhonesTest : public testing::Test
{
protected:
    struct Run : GameOnPhone
    {
        Run(TwoPhonesTest& test, const std::filesystem::path& folder)
            : GameOnPhone(
                  {.m_clock = test.m_clock,
                   .m_backEnd = test.m_backEnd.Deployment(),
                   .m_dataFolder = folder,
                   .m_phone = {.m_folder = folder / "phone", .m_accountFolder = test.AccountFolder()},
                   .m_randomSeed = std::uint64_t(test.m_random()) + 1,
                   .m_isReturning = test.m_isReturning},
                  [&test](const std::string&) { return test.m_rooms.Open(); })
        {
            test.m_backEnd.Serve(m_game.Application());
            Open();
        }
    };

    struct Device
    {
        std::filesystem::path m_folder;
        int m_lives = 0;
        std::optional<Run> m_run = {};
        Progress m_progress = {}; // That the player expects there.
        bool m_isPaused = false;

        template<class F>
        auto Do(F&& action)
        {
            return m_run->m_game.Application().Do(std::forward<F>(action));
        }
        std::string State()
        {
            return Do([this] { return m_run->m_screens.State(); });
        }
        Progress Count()
        {
            return Do(
                []
                {
                    return Progress{
                        PlayerProfile::GetString(NameKey, ""),
                        CurrencyManager::GetCurrencyValue(CurrencyTypes::PREMIUM), RIROSave::GetPlayerStars(),
                        RIROSave::GetBoost(BoostType::Wings), RIROSave::BallsOwned.Get()};
                });
        }
        bool TryPress(const std::string& button)
        {
            return Do(
                [&button]
                {
                    for (const auto* control : Engine::FindObjects<Engine::Button>())
                        if (control->Name() == button)
                        {
                            control->m_onClick.Raise();
                            return true;
                        }
                    return false;
                });
        }
        void Press(const std::string& button) { EXPECT_TRUE(TryPress(button)) << "There is no " << button; }
        // As when the player comes back from another application.
        void ComeBack()
        {
            m_run->m_game.Application().Pause(true);
            m_run->m_game.Application().Pause(false);
        }
        void SetOffline(bool isOffline)
        {
            using enum Phones::Answers::Manner;
            for (const Phones::Question question : {Phones::Question::SavedGamesOpen, Phones::Question::SavedGamesSave})
                m_run->m_phone.m_answers[question].m_manner = isOffline ? Fails : Works;
        }
    };

    TwoPhonesTest() { std::filesystem::remove_all(m_folder); }
    ~TwoPhonesTest() override
    {
        for (Device& device : m_devices)
            device.m_run.reset();
        std::filesystem::remove_all(m_folder);
    }

    // The other person takes the phones, whether or not their games run.
    void ChangePerson()
    {
        m_isOther = !m_isOther;
        for (Device& device : m_devices)
            if (device.m_run)
                device.m_run->m_phone.ChangeAccount(AccountFolder());
    }
    std::filesystem::path AccountFolder() const { return m_folder / (m_isOther ? "other" : "account"); }

    static void Win(Device& device, std::int64_t coins)
    {
        device.Do([&] { device.m_run->m_game.Managers().m_economy.m_currency.AddCoins(coins); });
    }
    // A visit whose win gets to the cloud.
    void WinAndLeave(Device& device, std::int64_t coins)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        Win(device, coins);
        Step(600);
        device.m_run.reset();
    }
    // The smallest pack.
    void BuyCoins(Device& device)
    {
        Step(100); // The shop's prices come.
        device.Do([&device]
                  { device.m_run->m_game.Managers().m_live.m_store.PurchaseProduct("coin_pack_1").Forget(); });
        Step(60);
        device.Press("PhoneBuy");
        WaitFor(device, "PurchaseMessagePopup");
        device.Press("OkButton");
    }

    // Both win something that the other doesn't hear of. The second one asks which game to keep.
    void Part(const std::function<void(Device&)>& win)
    {
        for (Device& device : m_devices)
        {
            TurnOn(device);
            WaitFor(device, "MainMenu");
        }
        for (Device& device : m_devices)
        {
            device.SetOffline(true);
            win(device);
        }
        m_devices[0].SetOffline(false);
        Step(1200);
        m_devices[1].SetOffline(false);
        WaitFor(m_devices[1], "CloudConflict");
    }
    void Part()
    {
        Part([this](Device& device) { Play(device); });
    }

    void TurnOn(Device& device) { device.m_run.emplace(*this, device.m_folder / std::to_string(device.m_lives)); }
    // What the next run finds is what was on the disk.
    void Kill(Device& device)
    {
        device.SetOffline(true); // It has no last words.
        const std::filesystem::path last = device.m_folder / std::to_string(device.m_lives);
        std::filesystem::copy(
            last, device.m_folder / std::to_string(++device.m_lives), std::filesystem::copy_options::recursive);
        device.m_run.reset();
        std::filesystem::remove_all(last);
    }

    // The save and its backup lose the player's profile, or all the rest.
    static void Damage(const Device& device, bool isProfile)
    {
        for (const char* name : {"CoreSave.sav", "CoreSave.sav.bak"})
        {
            const std::filesystem::path file = device.m_folder / std::to_string(device.m_lives) / name;
            std::string content = ReadFile(file);
            (isProfile ? content.back() : content[100]) ^= 1; // The profile comes last.
            std::ofstream(file) << content;
        }
    }

    // Kills it in the middle of its next write but so many to a save, be it the phone's or the cloud's, or only from
    // the cloud's next one on. Acts in each frame until then. Ends with whether there were as many.
    bool KillInWrite(Device& device, int writes, const std::function<void()>& act, bool isFromCloud = false)
    {
        namespace fs = std::filesystem;
        const fs::path last = device.m_folder / std::to_string(device.m_lives);
        const fs::path next = device.m_folder / std::to_string(device.m_lives + 1);
        const fs::path account = AccountFolder();
        const fs::path accountThen = m_folder / "then";
        bool isDead = false;
        {
            const Tests::WatchedDisk disk(
                [&](const fs::path& file)
                {
                    isFromCloud &= file.parent_path() != account;
                    const bool isSave = file.parent_path() == last || file.parent_path() == account;
                    if (isSave && !isFromCloud && !isDead && writes-- == 0)
                    {
                        isDead = true;
                        fs::copy(last, next, fs::copy_options::recursive);
                        fs::copy(account, accountThen, fs::copy_options::recursive);
                    }
                    return true;
                });
            for (int frame = 0; frame < 600 && !isDead; ++frame)
            {
                act();
                Step();
            }
        }
        if (!isDead)
            return false;
        device.m_run.reset();
        fs::remove_all(last);
        fs::remove_all(account);
        fs::rename(accountThen, account);
        ++device.m_lives;
        return true;
    }

    void Step()
    {
        m_clock->Advance(std::chrono::milliseconds(17));
        m_rooms.Update();
        for (Device& device : m_devices)
        {
            m_clock->Advance(std::chrono::microseconds(1)); // No two phones do anything at the very same time.
            if (device.m_run && !device.m_isPaused)
                device.m_run->Step();
        }
        if (m_checksCloud)
            CheckCloud();
    }
    void Step(int frames)
    {
        for (; frames > 0; --frames)
            Step();
    }
    // The player comes back from another application, and the cloud is there again.
    void Reconnect(Device& device, int frames = 0)
    {
        device.SetOffline(false);
        device.ComeBack();
        Step(frames);
    }
    void WaitFor(Device& device, const std::string& state)
    {
        for (int frame = 0; frame < 20'000 && device.State() != state; ++frame)
            Step();
        ASSERT_EQ(device.State(), state);
    }

    // The player wins or spends something, and comes back to the menu.
    void Play(Device& device)
    {
        const std::string name = std::to_string(m_played.size());
        const Progress before = device.Count();
        device.Do(
            [&]
            {
                const unsigned what = m_random() % 4;
                if (what == 0)
                    device.m_run->m_game.Managers().m_economy.m_currency.AddCoins(1 + int(m_random() % 1'000'000));
                else if (what == 1)
                    RIROSave::SavePlayerStars(before.m_experience + 1, false);
                else if (what == 2)
                    RIROSave::SaveBoost(BoostType::Wings, (before.m_wings + 1 + int(m_random() % 8)) % 9);
                else
                    RIROSave::BallsOwned.Set({int(100 + m_played.size()), int(m_random() % 100)});
                PlayerProfile::SetString(NameKey, name);
                device.m_run->m_screens.OnToyLeft().Raise();
            });
        m_parents[name] = before.m_name;
        m_played[name] = device.m_progress = device.Count();
        Step();
    }

    // Whether nothing of a state is lost when this one takes its place.
    bool HasGrownFrom(std::string name, const std::string& former) const
    {
        while (name != former && m_parents.contains(name))
            name = m_parents.at(name);
        return name == former;
    }

    // By itself a phone changes only to what the player has made of its progress elsewhere, or has chosen instead.
    void CheckDevice(Device& device)
    {
        const Progress now = device.Count();
        if (now == device.m_progress)
            return;
        EXPECT_EQ(now, m_played[now.m_name]);
        EXPECT_TRUE(HasGrownFrom(now.m_name, device.m_progress.m_name) || m_givenUp.contains(device.m_progress.m_name))
            << testing::PrintToString(device.m_progress) << " became " << testing::PrintToString(now);
        device.m_progress = now;
    }

    // So does the cloud, but for what the player has given up. Of states that were saved at the same time, one goes,
    // but stays on its phone.
    void CheckCloud()
    {
        std::error_code isMissing;
        const auto time = std::filesystem::last_write_time(CloudFile(), isMissing);
        if (isMissing || time == std::exchange(m_cloudTime, time))
            return;
        const std::vector<std::string> saved = ReadCloud();
        if (m_cloud.size() == 1)
            EXPECT_TRUE(
                m_givenUp.contains(m_cloud[0]) ||
                std::ranges::any_of(saved, [this](const std::string& name) { return HasGrownFrom(name, m_cloud[0]); }))
                << m_cloud[0] << " is lost to " << testing::PrintToString(saved);
        m_cloud = saved;
    }
    std::filesystem::path CloudFile() const { return AccountFolder() / "games.json"; }
    std::vector<std::string> ReadCloud() const
    {
        using Engine::JSON;
        using Engine::JsonDictionary;
        std::vector<std::string> names;
        const Engine::JsonValue account = JSON::Parse(ReadFile(CloudFile()));
        for (const Engine::JsonValue& game : account.As<JsonDictionary>()->Get<Engine::JsonList>("savedGames"))
        {
            const Engine::JsonValue blob = JSON::Parse(game.As<JsonDictionary>()->Get<std::string>("data"));
            const std::string data = Core::FromBase64(blob.As<JsonDictionary>()->Get<std::string>("ProfileSaveData"));
            const Core::KeyValueSaveMemoryStream stream("cloud", std::vector<std::uint8_t>(data.begin(), data.end()));
            names.push_back(Core::KeyValueSave::PeekChunkFromFile(stream, PlayerProfile::PLAYER_PROFILE_CHUNK)
                                .GetString(NameKey, ""));
        }
        return names;
    }

    // Marks a state in the popup, and goes on with it. What it says of the cloud's has to be true.
    void Choose(Device& device, bool takesCloud)
    {
        const std::string coins = device.Do(
            []
            {
                for (const auto* text : Engine::FindObjects<UI::SmartText>())
                    if (const auto* row = text->GetGameObject().Parent();
                        row && row->Name() == "Coins" && row->Parent()->Name() == "CloudButton")
                        return text->GetText();
                return std::string();
            });
        std::set<std::string> shown;
        for (const auto& [name, progress] : m_played)
            if (std::to_string(progress.m_coins) == coins)
                shown.insert(name);
        ASSERT_FALSE(shown.empty()) << coins;
        device.Press(takesCloud ? "CloudButton" : "LocalButton");
        device.Press("KeepButton");
        device.Press("KeepButton");
        if (takesCloud)
            m_givenUp.insert(device.m_progress.m_name);
        for (int frame = 0; frame < 20; ++frame)
        {
            if (!takesCloud) // Nor what the other phone has made of it up to now.
                std::ranges::copy_if(
                    m_cloud, std::inserter(m_givenUp, m_givenUp.end()),
                    [&](const std::string& saved) { return !HasGrownFrom(saved, device.m_progress.m_name); });
            Step();
        }
        if (!takesCloud)
            return;
        device.m_progress = device.Count();
        EXPECT_TRUE(std::ranges::any_of(
            shown, [&](const std::string& name) { return HasGrownFrom(device.m_progress.m_name, name); }));
        EXPECT_EQ(device.m_progress, m_played[device.m_progress.m_name]);
    }

    std::map<std::string, Progress> m_played;     // By their names.
    std::map<std::string, std::string> m_parents; // What the player has made them of.
    std::set<std::string> m_givenUp;
    std::vector<std::string> m_cloud; // All versions of the saved game.
    std::filesystem::file_time_type m_cloudTime;
    bool m_checksCloud = false;
    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("two-phones" + std::to_string(getpid()));
    bool m_isReturning = true;
    bool m_isOther = false; // Who has the phones.
    std::mt19937 m_random;
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    Backend::TestBackEnd m_backEnd{*m_clock};
    std::array<Device, 2> m_devices{{{m_folder / "A"}, {m_folder / "B"}}};
};

// They play, go offline, are killed and restore, in any order. Nothing changes but what the player has done or chosen,
// and it comes as a whole.
TEST_F(TwoPhonesTest, NoChosenStateIsLostAndNoneIsMixed)
{
    const char* wanted = std::getenv("PROFILE_SEED"); // That of a run that failed, say.
    const unsigned seed = wanted ? unsigned(std::stoul(wanted)) : std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    m_random.seed(seed);
    m_checksCloud = true;
    int choices = 0;
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        Play(device);
    }

    for (int step = 0; step < 40 && !HasFailure(); ++step)
    {
        Device& device = m_devices[m_random() % 2];
        const std::string state = device.State();
        const unsigned action = m_random() % 7;
        SCOPED_TRACE(Engine::Format("step {0}, action {1}, in {2}", step, action, state));
        if (state == "CloudConflict" && action < 4)
        {
            Choose(device, m_random() % 2 == 0);
            ++choices;
        }
        else if (action == 0)
            device.SetOffline(m_random() % 2 == 0);
        else if (action == 1)
        {
            Kill(device);
            TurnOn(device);
        }
        else if (action == 2)
            device.ComeBack();
        else if (state == "MainMenu" && action == 3)
            device.Do([&device] { device.m_run->m_screens.Flow().CreatePublicRoom(GameMode::BestOf).Forget(); });
        else if (state == "MainMenu")
            Play(device);
        else if (state == "LobbyUI" || state == "PlayerHittingBall")
            device.Do([&device] { device.m_run->m_screens.Flow().QuitToMainMenu(); });
        const unsigned mostFrames = m_random() % 2 == 0 ? 400 : 10;
        Step(int(m_random() % mostFrames));
        for (Device& each : m_devices)
            CheckDevice(each);
    }

    // In the end they agree, when the player does.
    for (int round = 0; round < 10 && m_devices[0].Count() != m_devices[1].Count(); ++round)
        for (Device& device : m_devices)
        {
            if (const std::string state = device.State(); state == "LobbyUI" || state == "PlayerHittingBall")
                device.Do([&device] { device.m_run->m_screens.Flow().QuitToMainMenu(); });
            Reconnect(device, 200);
            if (device.State() == "CloudConflict")
                Choose(device, &device == &m_devices[1]);
            CheckDevice(device);
        }
    EXPECT_EQ(m_devices[0].Count(), m_devices[0].m_progress);
    EXPECT_EQ(m_devices[1].Count(), m_devices[0].m_progress);
    RecordProperty("choices", choices);
}

TEST_F(TwoPhonesTest, WhoChangesPhonesGoesOnWithoutAQuestion)
{
    // How the player leaves the phone, and comes back to it.
    enum class Way
    {
        Waits, // It is killed a little later.
        Quits,
        Pauses
    };
    TurnOn(m_devices[0]);
    WaitFor(m_devices[0], "MainMenu");
    for (int change = 0; change < 12; ++change)
    {
        const Way way = Way(change / 2 % 3);
        SCOPED_TRACE(Engine::Format("change {0}, way {1}", change, int(way)));
        Device& last = m_devices[std::size_t(change % 2)];
        Device& next = m_devices[std::size_t(1 - change % 2)];
        Step(600);
        const std::int64_t coins = last.Count().m_coins + 5000;
        last.Do([&] { last.m_run->m_game.Managers().m_economy.m_currency.AddCoins(5000); }); // In the menu.
        if (way == Way::Waits)
            Step(600);
        last.m_isPaused = way == Way::Pauses;
        if (last.m_isPaused)
            last.m_run->m_game.Application().Pause(true);
        else
        {
            if (way == Way::Quits)
                last.m_run->m_game.Application().Quit();
            Kill(last);
        }

        if (std::exchange(next.m_isPaused, false))
        {
            next.m_run->m_game.Application().Pause(false);
            Step(600);
        }
        else
            TurnOn(next);
        WaitFor(next, "MainMenu");
        EXPECT_EQ(next.Count().m_coins, coins);
    }
}

// They buy and win, pay later, go offline, are killed and restore, in any order. Coins come from the shop alone here.
TEST_F(TwoPhonesTest, EachPaidOrderIsThereOnceWhateverGoesOn)
{
    struct Product
    {
        const char* m_id;
        const char* m_soldAs;
        std::int64_t m_coins;
    };
    constexpr Product Products[] = {
        {"coin_pack_1", "riro.coins1", 1000},
        {"removeads", "riro.removeads", 0},
        {"FirstTimeOffer", "riro.firsttimeoffer", 2500}};

    const char* wanted = std::getenv("ORDERS_SEED"); // That of a run that failed, say.
    const unsigned seed = wanted ? unsigned(std::stoul(wanted)) : std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    m_random.seed(seed);
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        Step(100); // The shop's prices come.
    }

    const auto store = [](Device& device) -> RIROIAPManager& { return device.m_run->m_game.Managers().m_live.m_store; };
    const auto buy = [&](Device& device, const Product& product, const char* way)
    {
        device.Do([&] { store(device).PurchaseProduct(product.m_id).Forget(); });
        Step(60);
        device.TryPress(way);
        Step(int(m_random() % 60));
    };
    const auto go = [&](Device& device, bool takesCloud)
    {
        const std::string state = device.State();
        if (state == "CloudConflict")
        {
            device.Press(takesCloud ? "CloudButton" : "LocalButton");
            device.Press("KeepButton");
        }
        else if (state == "PurchaseMessagePopup")
            device.Press("OkButton");
        else if (!state.empty() && state != "MainMenu" && state != "Boot")
            device.Do([&device] { device.m_run->m_screens.Flow().Trigger("Back"); });
        Step(30);
        return state == "MainMenu";
    };
    for (int step = 0; step < 40 && !HasFailure(); ++step)
    {
        Device& device = m_devices[m_random() % 2];
        const unsigned action = m_random() % 10;
        SCOPED_TRACE(Engine::Format("step {0}, action {1}, in {2}", step, action, device.State()));
        if (!go(device, m_random() % 2 == 0))
            continue;
        if (action < 3)
            buy(device, Products[m_random() % 3], m_random() % 3 == 0 ? "PhonePayLater" : "PhoneBuy");
        else if (action < 6)
            device.Do([] { RIROSave::SavePlayerStars(RIROSave::GetPlayerStars() + 1, false); });
        else if (action == 6)
            device.SetOffline(m_random() % 2 == 0);
        else if (action == 7)
            device.m_run->m_phone.m_purchases.SettlePending(true);
        else if (action == 8)
            device.ComeBack();
        else
        {
            Kill(device);
            TurnOn(device);
        }
        Step(int(m_random() % (m_random() % 2 == 0 ? 1200 : 10)));
    }

    // In the end the player collects what is theirs, on both.
    std::int64_t coins = 0;
    bool hasNoAds = false;
    m_devices[0].m_run->m_phone.m_purchases.SettlePending(true);
    for (const Phones::Order& order : m_devices[0].m_run->m_phone.m_purchases.Orders())
        for (const Product& product : Products)
            if (order.m_product == product.m_soldAs && order.m_state != Phones::OrderState::Declined)
            {
                coins += product.m_coins;
                hasNoAds |= product.m_coins == 0;
            }
    for (int round = 0; round < 4; ++round)
        for (Device& device : m_devices)
        {
            Reconnect(device);
            for (int frame = 0; frame < 1200; frame += 30)
                go(device, &device == &m_devices[1]);
            device.Do([&] { store(device).RestorePurchases(true).Forget(); });
            for (int frame = 0; frame < 300; frame += 30)
                go(device, &device == &m_devices[1]);
        }
    for (Device& device : m_devices)
    {
        EXPECT_EQ(device.Count().m_coins, coins);
        EXPECT_EQ(device.Do([&] { return store(device).GetProduct("removeads")->m_isPurchased; }), hasNoAds);
    }
}

// What was paid for is no reason to choose, not even where a phone's save has nothing else yet.
TEST_F(TwoPhonesTest, AFirstPurchaseOnEachPhoneIsOnBothWithoutAQuestion)
{
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        device.SetOffline(true);
    }
    for (Device& device : m_devices)
        BuyCoins(device);
    for (int round = 0; round < 2; ++round)
        for (Device& device : m_devices)
        {
            Reconnect(device, 200);
            EXPECT_NE(device.State(), "CloudConflict");
        }
    for (Device& device : m_devices)
        EXPECT_EQ(device.Count().m_coins, 2000);
}

// Also where the player has won something on the other one, which hears of it later.
TEST_F(TwoPhonesTest, WhoHasPaidForNoAdvertsHasNoneOnTheirOtherPhone)
{
    auto& [first, second] = m_devices;
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        Step(100); // The shop's prices come.
        device.SetOffline(true);
    }
    first.Do([&] { first.m_run->m_game.Managers().m_live.m_store.PurchaseProduct("removeads").Forget(); });
    Step(60);
    first.Press("PhoneBuy");
    WaitFor(first, "PurchaseMessagePopup");
    first.Press("OkButton");
    second.Do([&] { second.m_run->m_game.Managers().m_economy.m_currency.AddCoins(5000); });
    for (Device& device : m_devices)
        Reconnect(device, 1200);
    EXPECT_TRUE(second.Do(
        [&] { return second.m_run->m_game.Managers().m_live.m_store.GetProduct("removeads")->m_isPurchased; }));
}

TEST_F(TwoPhonesTest, WhomThePhoneCouldNotSignInIsSavedOnceTheyComeBack)
{
    Device& device = m_devices[0];
    TurnOn(device);
    Phones::Answers::Reply& signIn = device.m_run->m_phone.m_answers[Phones::Question::GamesSignIn];
    signIn.m_manner = Phones::Answers::Manner::Fails;
    WaitFor(device, "MainMenu");
    Play(device);
    Step(1200);
    ASSERT_FALSE(std::filesystem::exists(CloudFile()));
    signIn.m_manner = Phones::Answers::Manner::Works;
    device.ComeBack();
    Step(1200);
    EXPECT_EQ(ReadCloud(), std::vector{device.m_progress.m_name});
}

TEST_F(TwoPhonesTest, ASaveThatFailedIsTriedAgain)
{
    Device& device = m_devices[0];
    TurnOn(device);
    WaitFor(device, "MainMenu");
    Step(1200);
    Phones::Answers::Manner& saving = device.m_run->m_phone.m_answers[Phones::Question::SavedGamesSave].m_manner;
    saving = Phones::Answers::Manner::Fails;
    Play(device);
    Step(400);
    saving = Phones::Answers::Manner::Works;
    Step(3000);
    EXPECT_EQ(ReadCloud(), std::vector{device.m_progress.m_name});
}

TEST_F(TwoPhonesTest, ACloudThatFailedAtTheStartIsAskedAgain)
{
    auto& [first, second] = m_devices;
    TurnOn(first);
    WaitFor(first, "MainMenu");
    Play(first);
    Step(900);
    first.m_run.reset();
    for (const Phones::Question question : {Phones::Question::GamesSignIn, Phones::Question::SavedGamesOpen})
    {
        SCOPED_TRACE(int(question));
        ++second.m_lives; // A new one.
        TurnOn(second);
        Phones::Answers::Manner& manner = second.m_run->m_phone.m_answers[question].m_manner;
        manner = Phones::Answers::Manner::Fails;
        WaitFor(second, "MainMenu");
        Step(300);
        EXPECT_NE(second.Count(), first.m_progress);
        manner = Phones::Answers::Manner::Works;
        Step(1800);
        EXPECT_EQ(second.State(), "MainMenu");
        EXPECT_EQ(second.Count(), first.m_progress);
        second.m_run.reset();
    }
}

TEST_F(TwoPhonesTest, ASilentCloudHoldsNobodyUpForLong)
{
    Device& device = m_devices[0];
    TurnOn(device);
    device.m_run->m_phone.m_answers[Phones::Question::SavedGamesOpen].m_manner = Phones::Answers::Manner::IsSilent;
    int frames = 0;
    for (; frames < 2000 && device.State() != "MainMenu"; ++frames)
        Step();
    EXPECT_LT(frames, 700); // At 60 a second: the start waits 5 s for the cloud.
}

// The cloud has what the phone could not write. What is won there next is something else.
TEST_F(TwoPhonesTest, WhatIsWonAfterAFullDiskIsNotMistakenForWhatItForgot)
{
    Device& device = m_devices[0];
    TurnOn(device);
    WaitFor(device, "MainMenu");
    Play(device);
    Step(600);
    const auto getObstacle = [&device]
    { return device.m_folder / std::to_string(device.m_lives) / "CoreSave.sav.tmp"; };
    std::filesystem::create_directories(getObstacle() / "full");
    Play(device);
    Step(1200);
    EXPECT_EQ(ReadCloud(), std::vector{device.m_progress.m_name});

    Kill(device);
    std::filesystem::remove_all(getObstacle());
    TurnOn(device);
    device.SetOffline(true);
    WaitFor(device, "MainMenu");
    EXPECT_NE(device.Count(), device.m_progress);
    Play(device);
    Step(60);
    Reconnect(device);
    WaitFor(device, "CloudConflict");
    device.Press("LocalButton");
    device.Press("KeepButton");
    Step(600);
    EXPECT_EQ(device.State(), "MainMenu");
    EXPECT_EQ(ReadCloud(), std::vector{device.m_progress.m_name});
}

// A disk that was full for a moment only has forgotten that the cloud has it all.
TEST_F(TwoPhonesTest, APhoneKnowsItsOwnGameAfterAFullDisk)
{
    Device& device = m_devices[0];
    const auto fillDisk = [&device](bool isFull)
    {
        const std::filesystem::path obstacle =
            device.m_folder / std::to_string(device.m_lives) / "CoreSave.sav.tmp" / "full";
        if (isFull)
            std::filesystem::create_directories(obstacle);
        else
            std::filesystem::remove_all(obstacle.parent_path());
    };
    const auto restart = [&](bool isFull)
    {
        Kill(device);
        fillDisk(isFull);
        TurnOn(device);
        WaitFor(device, "MainMenu");
    };
    for (const bool playsOnFullDisk : {false, true})
    {
        SCOPED_TRACE(playsOnFullDisk);
        if (!device.m_run)
            TurnOn(device);
        WaitFor(device, "MainMenu");
        Step(1200);
        device.SetOffline(true);
        Play(device);
        Step(60); // It is on the disk, but not in the cloud.
        if (playsOnFullDisk)
        {
            restart(true);
            Play(device);
        }
        else
            fillDisk(true);
        device.SetOffline(false);
        Step(1200);
        EXPECT_EQ(ReadCloud(), std::vector{device.m_progress.m_name});
        restart(false);
        if (!playsOnFullDisk)
            Play(device);
        Step(1200);
        EXPECT_EQ(device.State(), "MainMenu");
        EXPECT_EQ(device.Count(), device.m_progress);
        EXPECT_EQ(ReadCloud(), std::vector{device.m_progress.m_name});
    }
}

TEST_F(TwoPhonesTest, APhoneKnowsItsOwnGameInWhicheverWriteItWasKilled)
{
    Device& device = m_devices[0];
    const auto win = [&device](std::int64_t coins)
    { device.Do([&] { device.m_run->m_game.Managers().m_economy.m_currency.AddCoins(coins); }); };
    TurnOn(device);
    WaitFor(device, "MainMenu");
    for (int writes = 0; writes < 8; ++writes)
    {
        SCOPED_TRACE(writes);
        Step(900);
        const auto winInEachFrame = [&] { win(10); }; // So also in that in which it saves.
        EXPECT_TRUE(KillInWrite(device, writes, winInEachFrame, true));
        TurnOn(device);
        device.SetOffline(true);
        WaitFor(device, "MainMenu");
        win(1);
        Step(60);
        Reconnect(device, 900);
        EXPECT_EQ(device.State(), "MainMenu");
    }
}

TEST_F(TwoPhonesTest, EachPersonHasTheirOwnProgressAfterDamage)
{
    auto& [own, shared] = m_devices;
    ChangePerson();
    WinAndLeave(own, 500);
    ChangePerson();
    for (const bool isProfile : {false, true})
    {
        SCOPED_TRACE(isProfile);
        TurnOn(shared);
        WaitFor(shared, "MainMenu");
        Win(shared, 70);
        BuyCoins(shared);
        Step(600);
        const std::int64_t his = shared.Count().m_coins;
        Kill(shared);
        Damage(shared, isProfile);
        for (const std::int64_t coins : {std::int64_t(500), his})
        {
            ChangePerson();
            TurnOn(shared);
            WaitFor(shared, "MainMenu");
            Step(600);
            EXPECT_EQ(shared.Count().m_coins, coins);
            Kill(shared);
        }
    }
}

TEST_F(TwoPhonesTest, AGameThatDamageTookIsNotLostToTheNewOne)
{
    Device& device = m_devices[0];
    TurnOn(device);
    WaitFor(device, "MainMenu");
    BuyCoins(device); // What is paid for is no progress, but the account is worth having.
    Step(600);
    const PlayerId id = device.m_run->m_game.Player().Id();
    Kill(device);
    Damage(device, true);
    TurnOn(device);
    WaitFor(device, "MainMenu");
    EXPECT_EQ(device.m_run->m_game.Player().Id(), id);

    Win(device, 70);
    Step(600);
    Kill(device);
    Damage(device, true);
    TurnOn(device);
    device.SetOffline(true);
    WaitFor(device, "MainMenu");
    Win(device, 7);
    Reconnect(device);
    WaitFor(device, "CloudConflict");
}

// Two people take turns on one phone, which is killed as it takes over the progress of the next one.
TEST_F(TwoPhonesTest, EachPersonHasTheirOwnProgressInWhicheverWriteThePhoneWasKilled)
{
    auto& [own, shared] = m_devices;
    for (const std::int64_t coins : {1000, 2000}) // On a new phone of theirs.
    {
        ChangePerson();
        WinAndLeave(own, coins);
        ++own.m_lives;
    }
    TurnOn(shared);
    WaitFor(shared, "MainMenu");
    std::int64_t coins = 2000;
    bool isKilled = true;
    for (int writes = 0; isKilled; ++writes)
    {
        SCOPED_TRACE(writes);
        EXPECT_EQ(shared.Count().m_coins, coins);
        Kill(shared);
        ChangePerson();
        coins = 3000 - coins;
        isKilled = KillInWrite(
            shared, writes,
            [&]
            {
                if (!shared.m_run)
                    TurnOn(shared);
            });
        if (isKilled)
            TurnOn(shared);
        WaitFor(shared, "MainMenu");
        EXPECT_EQ(shared.Count().m_coins, coins);
        Step(60);
    }
}

// He has played on the phone, and hands it on to her, who has a game of her own. Each buys something in a moment in
// which nobody has asked the cloud yet.
TEST_F(TwoPhonesTest, AnotherPersonOnThePhoneHasTheirOwnProgressAndAllThatTheyHavePaidFor)
{
    enum class Change
    {
        Plain,
        WithoutTimeToSave,
        WithLateSignIn,
        WithLateCloud,
        OnAFullDisk,
        WhileTheGameWaits,
        WithinAMatch
    };
    using enum Change;
    auto& [own, shared] = m_devices;
    std::int64_t hers = 500;
    std::int64_t his = 0;
    ChangePerson();
    WinAndLeave(own, hers);
    for (const Change change :
         {Plain, WithoutTimeToSave, WithLateSignIn, WithLateCloud, OnAFullDisk, WhileTheGameWaits, WithinAMatch})
    {
        SCOPED_TRACE(int(change));
        ChangePerson();
        ++shared.m_lives; // A new one, which gets his progress from the cloud, but for the first.
        TurnOn(shared);
        WaitFor(shared, "MainMenu");
        Step(300);
        shared.SetOffline(change == WithoutTimeToSave);
        BuyCoins(shared);
        Win(shared, 70);
        his += 1070;
        Step(change == WithoutTimeToSave ? 10 : 600);
        EXPECT_EQ(shared.Count().m_coins, his);

        const std::filesystem::path obstacle =
            shared.m_folder / std::to_string(shared.m_lives) / "CoreSave.sav.tmp" / "full";
        if (change == WithinAMatch)
        {
            shared.Do([&] { shared.m_run->m_screens.Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget(); });
            WaitFor(shared, "LobbyUI");
            Step(60);
        }
        if (change == WhileTheGameWaits || change == WithinAMatch)
        {
            shared.m_run->m_game.Application().Pause(true);
            ChangePerson();
            shared.m_run->m_game.Application().Pause(false);
            Win(shared, 9);
            if (change == WithinAMatch)
                shared.Do([&] { shared.m_run->m_screens.Flow().QuitToMainMenu(); });
        }
        else
        {
            shared.m_run.reset();
            ChangePerson();
            if (change == OnAFullDisk)
                std::filesystem::create_directories(obstacle);
            TurnOn(shared);
            constexpr float Late = 12; // Seconds.
            Phones::Answers& answers = shared.m_run->m_phone.m_answers;
            if (change == WithLateSignIn)
                answers[Phones::Question::GamesSignIn].m_seconds = Late;
            else if (change == WithLateCloud)
                answers[Phones::Question::SavedGamesOpen].m_seconds = Late;
        }
        WaitFor(shared, "MainMenu");
        if (change != OnAFullDisk)
        {
            BuyCoins(shared);
            hers += 1000;
        }
        Step(1800);
        EXPECT_EQ(shared.State(), "MainMenu");
        EXPECT_EQ(shared.Count().m_coins, hers);

        for (const std::int64_t coins : {hers, his})
        {
            Kill(shared);
            std::filesystem::remove_all(shared.m_folder / std::to_string(shared.m_lives) / "CoreSave.sav.tmp");
            if (coins == his)
                ChangePerson();
            TurnOn(shared);
            WaitFor(shared, "MainMenu");
            Step(600);
            EXPECT_EQ(shared.State(), "MainMenu");
            EXPECT_EQ(shared.Count().m_coins, coins);
        }
        shared.m_run.reset();
        ChangePerson();
    }
}

// She has played nowhere yet, and takes his phone while its game waits. So does a gift for him.
TEST_F(TwoPhonesTest, WhoIsNewOnAGameThatWaitsIsThemselvesOnline)
{
    auto& [shared, hers] = m_devices;
    const auto getId = [](Device& device) { return device.m_run->m_game.Player().Id(); };
    const auto collect = [&shared]
    {
        RIROInboxManager& inbox = *shared.m_run->m_game.Managers().m_inbox;
        return shared.Do(
            [&]
            {
                return std::ranges::any_of(
                    inbox.Messages(), [&](const auto& message)
                    { return message->m_data.ShowGiftButton() && inbox.MarkMessageRead(message); });
            });
    };
    for (const bool isOffline : {false, true})
    {
        SCOPED_TRACE(isOffline);
        TurnOn(shared);
        WaitFor(shared, "MainMenu");
        const PlayerId his = getId(shared);
        m_backEnd.SendGift(std::int64_t(his), 70);
        shared.Do([&shared] { shared.m_run->m_game.Managers().m_inbox->RefreshMessages(true); });
        Step(60);

        shared.m_run->m_game.Application().Pause(true);
        ChangePerson();
        std::filesystem::remove_all(AccountFolder());
        shared.SetOffline(isOffline);
        shared.m_run->m_game.Application().Pause(false);
        EXPECT_FALSE(collect());
        Step(900);
        EXPECT_EQ(shared.State(), "MainMenu");
        EXPECT_NE(getId(shared), his);
        EXPECT_FALSE(collect());
        Reconnect(shared, 900);
        TurnOn(hers);
        WaitFor(hers, "MainMenu");
        EXPECT_EQ(getId(hers), getId(shared));
        hers.m_run.reset();
        ++hers.m_lives; // The next one's.

        ChangePerson();
        shared.ComeBack();
        Step(900);
        EXPECT_EQ(getId(shared), his);
        EXPECT_TRUE(collect());
        shared.m_run.reset();
        ++shared.m_lives;
    }
}

// The game waits from some frame of its start on until somebody else has the phone. Only the first time they are new.
TEST_F(TwoPhonesTest, WhoeverTakesAPhoneThatStartsGetsNobodyElsesGame)
{
    auto& [own, shared] = m_devices;
    WinAndLeave(own, 70);
    for (int frames = 1; frames < 8; ++frames)
    {
        SCOPED_TRACE(frames);
        ++shared.m_lives; // A new phone.
        TurnOn(shared);
        Step(frames);
        shared.m_run->m_game.Application().Pause(true);
        ChangePerson();
        shared.m_run->m_game.Application().Pause(false);
        WaitFor(shared, "MainMenu");
        Step(600);
        EXPECT_EQ(shared.Count().m_coins, 0);
        EXPECT_EQ(shared.State(), "MainMenu");
        shared.m_run.reset();
        ChangePerson();
    }
}

// Somebody else is signed in for a moment within a match, and the cloud says only then that it has saved.
TEST_F(TwoPhonesTest, WhoComesBackBeforeTheCloudAnswersKeepsTheirOwnGame)
{
    auto& [shared, own] = m_devices;
    TurnOn(shared);
    WaitFor(shared, "MainMenu");
    BuyCoins(shared);
    Step(600);
    const PlayerId id = shared.m_run->m_game.Player().Id();
    shared.Do([&] { shared.m_run->m_screens.Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget(); });
    WaitFor(shared, "LobbyUI");
    shared.m_run->m_phone.m_answers[Phones::Question::SavedGamesSave].m_seconds = 10;
    Win(shared, 70);
    shared.ComeBack(); // The game is saved as they leave.
    for (int change = 0; change < 2; ++change)
    {
        ChangePerson();
        Step(10);
    }
    Step(600);
    shared.ComeBack();
    Step(60);
    Kill(shared);
    TurnOn(own);
    WaitFor(own, "MainMenu");
    EXPECT_EQ(own.m_run->m_game.Player().Id(), id);
    EXPECT_EQ(own.Do([] { return PaidOrders::GetAll().size(); }), 1U);
    EXPECT_EQ(own.Count().m_coins, 1070);
}

// A new phone is set up from a copy, and both are used.
TEST_F(TwoPhonesTest, ACopyOfTheGameIsAnotherPhone)
{
    auto& [former, copy] = m_devices;
    WinAndLeave(former, 500);
    std::filesystem::copy(former.m_folder, copy.m_folder, std::filesystem::copy_options::recursive);
    std::filesystem::remove_all(copy.m_folder / "0" / "phone");
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        device.SetOffline(true);
    }
    Win(former, 1000);
    Win(copy, 10);
    Step();
    Win(copy, 10);
    for (Device& device : m_devices)
    {
        Step(60);
        Reconnect(device, 600);
    }
    EXPECT_EQ(copy.State(), "CloudConflict");
}

// One has more coins, the other one a ball.
TEST_F(TwoPhonesTest, ANewPhoneAsksWhichOfTwoVersionsGoesOn)
{
    auto& [first, second] = m_devices;
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        Step(600);
    }
    Win(first, 3000);
    Step(600);
    second.Do([] { RIROSave::BallsOwned.Set({7}); });
    for (Device& device : m_devices)
        device.m_run.reset();
    ASSERT_EQ(ReadCloud().size(), 2U);
    ++second.m_lives;
    TurnOn(second);
    WaitFor(second, "CloudConflict");
}

// It is sold right after the last match. The other one has saved meanwhile, with more coins.
TEST_F(TwoPhonesTest, WhatAPhoneHasSavedLastOutlivesIt)
{
    auto& [former, next] = m_devices;
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
        Step(600);
    }
    next.Do([&next] { next.m_run->m_game.Managers().m_economy.m_currency.AddCoins(5000); });
    Step(600);
    former.Do([] { RIROSave::BallsOwned.Set({7}); });
    former.m_run.reset();
    next.ComeBack();
    WaitFor(next, "CloudConflict");
    next.Press("CloudButton");
    next.Press("KeepButton");
    next.TryPress("KeepButton");
    WaitFor(next, "MainMenu");
    EXPECT_EQ(next.Count().m_balls, std::set<std::int32_t>{7});
}

TEST_F(TwoPhonesTest, NobodyIsLedIntoTheMatchOfTheirOtherPhone)
{
    auto& [first, second] = m_devices;
    TurnOn(first);
    WaitFor(first, "MainMenu");
    Play(first);
    first.Do([&first] { first.m_run->m_screens.Flow().CreatePrivateRoom(GameMode::BestOf).Forget(); });
    WaitFor(first, "LobbyUI");
    Step(100);
    first.ComeBack(); // From sending the room's code, which saves in the cloud.
    Step(10);
    TurnOn(second);
    WaitFor(second, "MainMenu");
    EXPECT_EQ(second.Count(), first.m_progress);
    Step(300);
    EXPECT_EQ(second.State(), "MainMenu");
}

TEST_F(TwoPhonesTest, NobodyIsLeftWithTheQuestionOfSomebodyElse)
{
    Part();
    Device& device = m_devices[1];
    device.Press("CloudButton");
    device.m_run->m_phone.m_answers[Phones::Question::SavedGamesOpen].m_seconds = 5;
    device.Press("KeepButton");
    Step(60);
    ASSERT_EQ(device.State(), "CloudConflict");
    ChangePerson();
    WaitFor(device, "MainMenu");
}

// The question shows neither boosts nor experience.
TEST_F(TwoPhonesTest, AHastyPressChoosesNoneOfTwoThatLookTheSame)
{
    auto& [first, second] = m_devices;
    Part([&first](Device& device)
         { device.Do([&] { RIROSave::SaveBoost(BoostType::Wings, &device == &first ? 9 : 3); }); });
    second.Press("KeepButton");
    Step(60);
    ASSERT_EQ(second.State(), "CloudConflict");
    second.Press("CloudButton");
    second.Press("KeepButton");
    WaitFor(second, "MainMenu");
    EXPECT_EQ(second.Count().m_wings, 9);
}

TEST_F(TwoPhonesTest, TheSavedGameIsShownPickedAndDeleted)
{
    using Phones::Question;
    Device& device = m_devices[0];
    TurnOn(device);
    WaitFor(device, "MainMenu");
    Play(device);
    Step(60);
    const Progress saved = device.m_progress;
    Phones::Answers& answers = device.m_run->m_phone.m_answers;
    answers[Question::SavedGamesSave].m_manner = Phones::Answers::Manner::Fails;
    Play(device);
    Step(60);

    RiroCloudSaveManager& cloud = device.m_run->m_game.Managers().m_live.m_cloudSave;
    const auto press = [&](const std::string& button)
    {
        device.Do([&] { cloud.ShowSaveSelectionUI(); });
        Step(30);
        EXPECT_TRUE(device.Do([] { return Engine::FindObject<Engine::UIImage>("Picture") != nullptr; }));
        const auto pressing = device.Do([&] { return Script::Play(Script::Read("press " + button), {}); });
        for (int frame = 0; frame < 600 && !pressing.IsComplete(); ++frame)
            Step();
        Step(600);
    };
    press("PhoneOpenGame");
    EXPECT_EQ(device.Count(), saved);
    press("PhoneDeleteGame");
    EXPECT_TRUE(ReadCloud().empty());

    answers[Question::SavedGamesSave].m_manner = Phones::Answers::Manner::Works;
    device.ComeBack();
    Step(60);
    EXPECT_EQ(ReadCloud().size(), 1U);
    const Engine::Task<bool> deleting = device.Do([&] { return cloud.DeleteCloudSaveData(); });
    Step(60);
    EXPECT_TRUE(deleting.IsComplete() && deleting.Result());
    EXPECT_TRUE(ReadCloud().empty());
}

TEST_F(TwoPhonesTest, WhatLiesInTheCloudIsReadAsItWasEverWritten)
{
    auto& [first, second] = m_devices;
    const std::filesystem::path file = CloudFile();
    const auto change = [&](const std::string& pattern, const std::string& replacement)
    {
        const std::string text = ReadFile(file);
        const std::string changed = std::regex_replace(text, std::regex(pattern), replacement);
        EXPECT_TRUE(changed != text) << pattern;
        std::ofstream(file) << changed;
    };
    for (Device& device : m_devices)
    {
        TurnOn(device);
        WaitFor(device, "MainMenu");
    }
    second.SetOffline(true);
    Play(second);
    Play(first);
    Step(10);
    const std::string coins = std::to_string(first.m_progress.m_coins);
    const std::string account = std::to_string(std::int64_t(first.m_run->m_game.Player().Id()));
    // Without the profile itself, which is too long for an expression.
    const auto readFrame = [&file]
    {
        constexpr std::string_view Key = R"(ProfileSaveData\":\")";
        std::string saved = ReadFile(file);
        const std::size_t profile = saved.find(Key) + Key.size();
        const std::size_t end = saved.find_first_not_of(Base64, profile);
        EXPECT_GT(end, profile);
        return saved.erase(profile, end - profile);
    };
    const std::string saved = readFrame();
    const std::regex form(
        R"(\{\\"CloudIdentifier\\":\{\\"Timestamp\\":\\"-\d+\\",\\"OrvaneID\\":\\")" + account +
        R"(\\",\\"Level\\":\\"1\\",\\"PC\\":\\")" + coins +
        R"(\\",\\"Customisation\\":\\"\d+\\"\},\\"ProfileSaveData\\":\\"\\",)"
        R"(\\"TimeStamp\\":\\"\d\d/\d\d/\d{4} \d\d:\d\d:\d\d\\"\})");
    EXPECT_TRUE(std::regex_search(saved, form)) << saved.substr(0, 500);

    // Numbers may stand there as numbers, too.
    change(R"(PC\\":\\"(\d+)\\")", R"(PC\":$1)");
    second.SetOffline(false);
    WaitFor(second, "CloudConflict");

    // Only a choice ends the question. What leads elsewhere puts it off.
    second.Do([] { Engine::Input::Current().m_keys.push_back({Engine::Key::Escape}); });
    Step(100);
    EXPECT_EQ(second.State(), "CloudConflict");
    second.Do([&] { second.m_run->m_screens.Flow().Trigger("Store"); });
    WaitFor(second, "Store");
    WaitFor(second, "CloudConflict");
    Choose(second, true);
    WaitFor(second, "MainMenu");
    EXPECT_EQ(second.Count(), first.m_progress);
    Step(100);

    // Another person's phone by now: they go on with what is in their cloud.
    second.SetOffline(true);
    Play(second);
    Kill(second);
    change(R"("user": "\w+")", R"("user": "another")");
    TurnOn(second);
    WaitFor(second, "MainMenu");
    Step(600);
    EXPECT_EQ(second.Count(), first.m_progress);

    // Nobody is asked for a state that nobody could go on with.
    Kill(second);
    change(R"(PC\\":\\"\d+\\")", R"(PC\":\"77\")");
    change(R"((ProfileSaveData\\":\\".{60}).{4})", "$1AAAA");
    TurnOn(second);
    WaitFor(second, "MainMenu");
    Step(300);
    EXPECT_EQ(second.State(), "MainMenu");
    EXPECT_TRUE(std::regex_search(readFrame(), form)) << "the damaged one is still there";
}

} // namespace Game
