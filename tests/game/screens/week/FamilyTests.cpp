#include "tests/game/screens/week/HouseholdTest.h"
#include "tests/support/Seeds.h"

using namespace std::chrono_literals;

namespace Game
{

// Three people share three phones. Whoever takes one signs in, whatever the last one was doing, and finds their own
// game: each phone is to each of them as one of their own. Some mornings there is a new phone, set up from a copy of
// any. Now and then somebody takes one who has never played before.
class FamilyTest : public HouseholdTest
{
protected:
    FamilyTest() : HouseholdTest("family", 4, 3) {}

    void Begin();
    void PlayDay() override;
    void HappenSomething() override;
    void Rest() override;
    void ChangePeople(int shift, std::chrono::nanoseconds time);

    Person& SomebodyNew();
    Person& Anybody();
    AuditedPhone& AnyPhone() { return m_phones[std::size_t(m_world.m_chance.Range(0, int(m_phones.size())))]; }

    int m_newcomers = 0;
};

Person& FamilyTest::SomebodyNew()
{
    Person& person = m_world.m_people.back();
    person.m_accountFolder = m_folder / Engine::Format("new{0}", ++m_newcomers);
    return person;
}

Person& FamilyTest::Anybody()
{
    Person& person = m_world.m_people[std::size_t(m_world.m_chance.Range(0, int(m_world.m_people.size())))];
    return &person == &m_world.m_people.back() ? SomebodyNew() : person;
}

// Each of them has a phone of their own, and wins something there, as a rule.
void FamilyTest::Begin()
{
    ChangePeople(0, 0s);
    for (AuditedPhone& phone : m_phones)
    {
        phone.PickUp();
        for (int moment = 0; moment < 12 && phone.Account().empty(); ++moment)
            Pass(5s);
        phone.SetResting(true);
        Pass(20s);
        phone.PutDown();
        phone.SetResting(false);
    }
}

void FamilyTest::PlayDay()
{
    if (m_world.Happens(3))
        AnyPhone().Replace(AnyPhone());
    for (int session = m_world.m_chance.Range(1, 4); session > 0; --session)
    {
        for (AuditedPhone& phone : m_phones)
        {
            if (m_world.Happens(3))
                phone.SignIn(Anybody());
            if (m_world.Happens(6))
                phone.MakeCopy();
        }
        PlaySession();
    }
}

void FamilyTest::HappenSomething()
{
    HouseholdTest::HappenSomething();
    AuditedPhone& phone = AnyPhone();
    if (!phone.IsInUse() || !m_world.Happens(8))
        return;
    phone.SignIn(Anybody());
    phone.PickUp();
}

// Everybody signs in on each phone, first with no more time than their answers take, and then to look whether all is
// there. In between they come back to each: a phone that had no time to save can do so only when its person is there.
void FamilyTest::Rest()
{
    const int count = int(m_phones.size());
    for (const auto time : {5s, 15s})
        for (int shift = 0; shift < count; ++shift)
        {
            ChangePeople(shift, time);
            while (std::ranges::any_of(m_phones, &AuditedPhone::IsAsking))
                Pass(6s); // And until the other phones can know the answer.
        }
    for (int shift = 0; shift < count; ++shift)
    {
        ChangePeople(shift, 15s);
        for (AuditedPhone& phone : m_phones)
            CheckBooks(phone);
    }
    for (AuditedPhone& phone : m_phones)
    {
        phone.SignIn(SomebodyNew());
        phone.PickUp();
    }
    Pass(15s);
    for (AuditedPhone& phone : m_phones)
        CheckAccount(phone);
}

void FamilyTest::ChangePeople(int shift, std::chrono::nanoseconds time)
{
    const std::size_t count = m_phones.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        m_phones[i].SignIn(m_world.m_people[(i + std::size_t(shift)) % count]);
        if (m_world.Happens(2))
            m_phones[i].TurnOff();
        if (time > 0s)
            m_phones[i].PickUp();
    }
    Pass(time);
}

TEST_P(FamilyTest, EverybodyHasTheirOwnGameOnEachPhone)
{
    Begin();
    Live({"Friday", "Saturday", "Sunday"});
}

INSTANTIATE_TEST_SUITE_P(Seeds, FamilyTest, testing::ValuesIn(Tests::WantedSeeds("FAMILY_SEEDS", "6")));

} // namespace Game
