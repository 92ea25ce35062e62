#include "tests/game/screens/week/HouseholdTest.h"

#include "game/economy/PaidOrders.h"

#include <unistd.h>

using namespace std::chrono_literals;

namespace Game
{

namespace
{

constexpr auto FrameTime = 50ms;
int s_kills = 0; // In all days of this run.

int CountOf(const Books::Account& account, int coins)
{
    return int(std::ranges::count(account, coins, [](const auto& entry) { return entry.second; }));
}

std::vector<Person> Meet(const std::filesystem::path& folder, int count)
{
    std::vector<Person> people;
    for (const char* name : {"Xenia", "Yuri", "Zoe", "Somebody new"})
        if (int(people.size()) < count)
            people.push_back({.m_name = name, .m_accountFolder = folder / name});
    return people;
}

} // namespace

HouseholdTest::HouseholdTest(const std::string& name, int people, int phones)
    : m_folder(
          std::filesystem::path(testing::TempDir()) / Engine::Format("{0}{1}-{2}", name, GetParam(), int(getpid()))),
      m_world{{m_folder, Engine::Random(std::uint64_t(GetParam()))}, Meet(m_folder, people)}
{
    constexpr int Year = 365 * 24 * 3600; // With all seasons, and a sale at its end.
    const Engine::DateTime begin = Engine::DateTime::Parse("2026-01-01T00:00:00Z")
                                       ->AddTicks(m_world.m_chance.Range(0, Year) * Engine::DateTime::TicksPerSecond);
    m_world.m_clock.SetUtcNow(begin);
    m_world.m_backEnd.BeginAt(begin);
    for (int i = 0; i < phones; ++i)
        m_phones.emplace_back(m_world, std::string(1, char('A' + i)), m_world.m_people.front());
    m_world.m_backEnd.m_findWay = [this](std::string_view) { return m_world.m_active->FindWay(); };
}

HouseholdTest::~HouseholdTest()
{
    for (const AuditedPhone& phone : m_phones)
        s_kills += phone.Kills();
    m_phones.clear();
    std::filesystem::remove_all(m_folder);
}

void HouseholdTest::TearDownTestSuite()
{
    std::cout << "Games were killed " << std::exchange(s_kills, 0) << " times." << std::endl;
}

// ---- A day ----------------------------------------------------------------------------------------------------------

void HouseholdTest::Live(std::initializer_list<const char*> days)
{
    for (const char* day : days)
    {
        m_world.m_diary.BeginDay();
        m_world.m_diary.Write("It is {0:yyyy-MM-dd}", m_world.m_clock.UtcNow());
        try
        {
            PlayDay();
            m_world.m_diary.Write("The evening");
            MakePeace();
            Rest();
            CheckGifts();
            for (AuditedPhone& phone : m_phones)
            {
                phone.PutDown();
                phone.SetResting(false);
            }
        }
        catch (const std::exception& fault)
        {
            ADD_FAILURE() << fault.what();
        }
        ASSERT_FALSE(HasFailure()) << "The seed " << GetParam() << " on " << day << ':' << m_world.m_diary.Today();
    }
}

void HouseholdTest::PlaySession()
{
    Engine::Random& chance = m_world.m_chance;
    const int who = chance.Range(1, 1 << m_phones.size()); // Some of the phones, or all.
    for (std::size_t i = 0; i < m_phones.size(); ++i)
        if ((who >> i & 1) != 0)
            m_phones[i].PickUp();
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

void HouseholdTest::Pass(std::chrono::nanoseconds time)
{
    for (; time > 0ns; time -= FrameTime)
    {
        m_world.Pass(FrameTime);
        for (AuditedPhone& phone : m_phones)
            phone.Step(FrameTime);
    }
}

void HouseholdTest::Sleep(std::chrono::nanoseconds time)
{
    m_world.m_clock.Advance(time);
    for (AuditedPhone& phone : m_phones)
        phone.Step(time);
    m_world.m_backEnd.Tidy();
}

void HouseholdTest::MakePeace()
{
    m_world.m_backEnd.SetClockError(0);
    for (AuditedPhone& phone : m_phones)
    {
        phone.MakePeace();
        phone.SetResting(true);
    }
}

// ---- What happens ---------------------------------------------------------------------------------------------------

void HouseholdTest::HappenSomething()
{
    TroubleBackEnd();
    for (AuditedPhone& phone : m_phones)
    {
        if (m_world.Happens(3))
            phone.DrawTrouble();
        else if (m_world.Happens(3))
            phone.MakePeace();
        if (m_world.Happens(50))
            phone.Travel();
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

// A day's work for whoever runs the server.
void HouseholdTest::TroubleBackEnd()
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

void HouseholdTest::SendGift(AuditedPhone& phone)
try
{
    const int coins = 10'000 + int(m_gifts.size());
    const PlayerId account = phone.TheGame().Player().Id();
    m_world.m_backEnd.SendGift(std::int64_t(account), coins);
    m_gifts.push_back({coins, account});
    m_world.m_diary.Write("A gift of {0} coins", coins);
}
catch (const std::runtime_error&)
{
    m_world.m_diary.Write("The back-end has lost the player of {0}, for now", phone.Name());
}

// ---- What there has to be -------------------------------------------------------------------------------------------

void HouseholdTest::CheckBooks(AuditedPhone& phone)
{
    const Person& person = phone.Who();
    const testing::ScopedTrace trace(__FILE__, __LINE__, person.m_name + " on phone " + phone.Name());
    EXPECT_EQ(person.m_books.FindMissing(person.m_books.All(), phone.Account()), "") << "is lost";
    EXPECT_EQ(Books::Subtract(phone.Account(), person.m_books.All()), Books::Account()) << "is somebody else's";
    for (const Gift& gift : m_gifts)
        EXPECT_LE(CountOf(phone.Account(), gift.m_coins), 1) << "a gift came twice";
    CheckAccount(phone);
    phone.Do([&] { CheckOrders(phone); });
}

void HouseholdTest::CheckAccount(AuditedPhone& phone)
{
    const Person* owner = m_accounts.emplace(phone.TheGame().Player().Id(), &phone.Who()).first->second;
    EXPECT_EQ(owner, &phone.Who()) << phone.Who().m_name << " is online as " << owner->m_name << " on " << phone.Name();
}

void HouseholdTest::CheckGifts() const
{
    for (const Gift& gift : m_gifts)
        if (const auto owner = m_accounts.find(gift.m_account); owner != m_accounts.end())
            for (const Person& person : m_world.m_people)
                if (&person != owner->second)
                    EXPECT_EQ(CountOf(person.m_books.All(), gift.m_coins), 0)
                        << person.m_name << " has got a gift for " << owner->second->m_name;
}

void HouseholdTest::CheckOrders(AuditedPhone& phone)
{
    const std::map<std::string, int> packs{
        {"riro.coins1", 1000}, {"riro.coins2", 5500}, {"riro.coins3", 12000}, {"riro.coins3.sale", 12000}};
    const std::vector<PaidOrder> given = PaidOrders::GetAll();
    std::vector<std::string> others;
    std::ranges::transform(given, std::back_inserter(others), &PaidOrder::m_token);
    std::vector<Phones::Order> orders = phone.ThePhone().m_purchases.Orders();
    for (Phones::Order order : m_world.m_openOrders)
        if (std::ranges::count(others, order.m_token) > 0 &&
            std::ranges::count(orders, order.m_token, &Phones::Order::m_token) == 0)
        {
            order.m_state = Phones::OrderState::Paid;
            orders.push_back(order);
        }
    std::map<int, int> paid;
    for (const Phones::Order& order : orders)
    {
        std::erase(others, order.m_token);
        if (order.m_state != Phones::OrderState::Paid && order.m_state != Phones::OrderState::Consumed)
            continue;
        const auto isGiven = [&](const PaidOrder& its) { return its.m_token == order.m_token && !its.m_isOwed; };
        EXPECT_EQ(std::ranges::count_if(given, isGiven), 1) << order.m_product;
        if (const auto pack = packs.find(order.m_product); pack != packs.end())
            ++paid[pack->second];
    }
    EXPECT_EQ(others, std::vector<std::string>()) << "somebody else has paid for";
    for (const auto& [product, coins] : packs)
        EXPECT_EQ(CountOf(phone.Account(), coins), paid[coins]) << product;
}

} // namespace Game
