#include "game/economy/PaidOrders.h"
#include "tests/game/screens/week/AuditedPhone.h"
#include "tests/support/Seeds.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Game
{

// A person plays for a week on two phones, in turns and at once. Nothing around the game is to be relied on: services,
// the network, the back-end, disks, clocks and the game's own life. But each evening there is peace for a while, and
// then all is there that was won and paid, once.
class WeekTest : public testing::TestWithParam<int>
{
protected:
    static constexpr auto Frame = 50ms;

    ~WeekTest() override
    {
        s_kills += m_phones[0].Kills() + m_phones[1].Kills();
        std::filesystem::remove_all(m_folder);
    }
    static void TearDownTestSuite() { std::cout << "Games were killed " << s_kills << " times." << std::endl; }

    WeekTest()
    {
        m_world.m_backEnd.m_findWay = [this](std::string_view) { return m_world.m_active->FindWay(); };
    }

    void Step()
    {
        m_world.Pass(Frame);
        for (AuditedPhone& phone : m_phones)
            phone.Step(Frame);
    }
    void Pass(std::chrono::nanoseconds time)
    {
        for (; time > 0ns; time -= Frame)
            Step();
    }
    // With nobody at the phones.
    void Sleep(std::chrono::nanoseconds time)
    {
        m_world.m_clock.Advance(time);
        for (AuditedPhone& phone : m_phones)
            phone.Step(time);
        m_world.m_backEnd.Tidy();
    }

    void PlayDay();
    void HappenSomething();
    void TroubleBackEnd();
    void SendGift(AuditedPhone& phone);
    void Rest();
    void CheckBooks();
    void CheckOrders(AuditedPhone& phone);
    static int CountOf(const Books::Account& account, int coins)
    {
        return int(std::ranges::count(account, coins, [](const auto& entry) { return entry.second; }));
    }

    inline static int s_kills = 0; // In all weeks of this run.

    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("week" + std::to_string(GetParam()));
    World m_world{{m_folder, Engine::Random(std::uint64_t(GetParam()))}};
    bool m_hasCopy = false;   // Of the back-end's data.
    std::vector<int> m_gifts; // Each has another sum.
    std::array<AuditedPhone, 2> m_phones{{{m_world, "A"}, {m_world, "B"}}};
};

void WeekTest::PlayDay()
{
    Engine::Random& chance = m_world.m_chance;
    for (int session = chance.Range(1, 4); session > 0; --session)
    {
        const int who = chance.Range(1, 4); // One of the phones, or both.
        for (int i = 0; i < 2; ++i)
            if ((who >> i & 1) != 0)
                m_phones[std::size_t(i)].PickUp();
        for (int moment = chance.Range(4, 16); moment > 0; --moment)
        {
            HappenSomething();
            Pass(5s);
        }
        for (AuditedPhone& phone : m_phones)
        {
            phone.PutDown();
            if (m_world.Happens(3))
                phone.TurnOff();
        }
        Sleep(std::chrono::minutes(chance.Range(0, 400)));
    }
}

// A day's work for whoever runs the server.
void WeekTest::TroubleBackEnd()
{
    Backend::TestBackEnd& backEnd = m_world.m_backEnd;
    if (!m_hasCopy || m_world.Happens(10))
        backEnd.CopyData();
    else if (m_world.Happens(20))
    {
        m_world.m_diary.Write("The back-end goes on with its last copy");
        backEnd.RestoreCopy();
    }
    m_hasCopy = true;
    constexpr std::int64_t Year = 365 * 24 * 3600;
    const bool isWrong = m_world.Happens(20);
    if (isWrong)
        m_world.m_diary.Write("The back-end's clock is a year ahead");
    backEnd.SetClockError(isWrong ? Year : 0);
    backEnd.Tidy();
}

void WeekTest::HappenSomething()
{
    TroubleBackEnd();
    for (AuditedPhone& phone : m_phones)
    {
        if (m_world.Happens(3))
            phone.DrawTrouble();
        else if (m_world.Happens(3))
            phone.MakePeace();
        if (!phone.IsOn())
            continue;
        if (m_world.Happens(5) && phone.TheGame().Managers().m_account->IsReady())
            SendGift(phone);
        if (m_world.Happens(5))
            phone.ThePhone().m_purchases.SettlePending(!m_world.Happens(4));
        if (m_world.Happens(10))
            phone.KillSoon();
    }
}

void WeekTest::SendGift(AuditedPhone& phone)
try
{
    const int coins = 10'000 + int(m_gifts.size());
    m_world.m_backEnd.SendGift(std::int64_t(phone.TheGame().Player().Id()), coins);
    m_gifts.push_back(coins);
    m_world.m_diary.Write("A gift of {0} coins", coins);
}
catch (const std::runtime_error&)
{
    m_world.m_diary.Write("The back-end has lost the player of {0}, for now", phone.Name());
}

// In peace, the person only answers what the phones ask.
void WeekTest::Rest()
{
    m_world.m_diary.Write("The evening");
    m_world.m_backEnd.SetClockError(0);
    for (AuditedPhone& phone : m_phones)
    {
        phone.MakePeace();
        phone.SetResting(true);
    }
    constexpr int MostRounds = 4;
    for (int round = 0; round < MostRounds && (round < 2 || m_phones[0].Account() != m_phones[1].Account()); ++round)
        for (AuditedPhone& phone : m_phones)
        {
            phone.PickUp();
            Pass(15s);
            phone.PutDown();
        }
    for (AuditedPhone& phone : m_phones)
        phone.SetResting(false);
}

void WeekTest::CheckBooks()
{
    for (AuditedPhone& phone : m_phones)
    {
        const std::string missing = m_world.m_books.FindMissing(m_world.m_books.All(), phone.Account());
        EXPECT_EQ(missing, "") << "is lost on phone " << phone.Name();
        for (const int gift : m_gifts)
            EXPECT_LE(CountOf(phone.Account(), gift), 1) << "a gift came twice on phone " << phone.Name();
        phone.Do([&] { CheckOrders(phone); });
    }
}

void WeekTest::CheckOrders(AuditedPhone& phone)
{
    const std::map<std::string, int> packs{{"riro.coins1", 1000}, {"riro.coins2", 5500}, {"riro.coins3", 12000}};
    const std::vector<PaidOrder> given = PaidOrders::GetAll();
    std::map<int, int> paid;
    for (const Phones::Order& order : phone.ThePhone().m_purchases.Orders())
        if (order.m_state == Phones::OrderState::Paid || order.m_state == Phones::OrderState::Consumed)
        {
            const auto isGiven = [&](const PaidOrder& its) { return its.m_token == order.m_token && !its.m_isOwed; };
            EXPECT_EQ(std::ranges::count_if(given, isGiven), 1) << order.m_product << " on phone " << phone.Name();
            if (const auto pack = packs.find(order.m_product); pack != packs.end())
                ++paid[pack->second];
        }
    for (const auto& [product, coins] : packs)
        EXPECT_EQ(CountOf(phone.Account(), coins), paid[coins]) << product << " on phone " << phone.Name();
}

TEST_P(WeekTest, NothingThatIsWonOrPaidIsLost)
{
    constexpr const char* Days[] = {"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"};
    for (const char* day : Days)
    {
        m_world.m_diary.BeginDay();
        try
        {
            PlayDay();
            Rest();
            CheckBooks();
        }
        catch (const std::exception& fault)
        {
            ADD_FAILURE() << fault.what();
        }
        ASSERT_FALSE(HasFailure()) << "The week " << GetParam() << " on " << day << ':' << m_world.m_diary.Today();
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, WeekTest, testing::ValuesIn(Tests::WantedSeeds("WEEK_SEEDS", "1-3")));

} // namespace Game
