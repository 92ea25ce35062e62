#include "tests/game/screens/week/HouseholdTest.h"
#include "tests/support/Seeds.h"

using namespace std::chrono_literals;

namespace Game
{

// A person plays for a week on two phones.
class WeekTest : public HouseholdTest
{
protected:
    WeekTest() : HouseholdTest("week", 1, 2) {}

    void PlayDay() override
    {
        for (int session = m_world.m_chance.Range(1, 4); session > 0; --session)
            PlaySession();
    }
    void Rest() override;
};

void WeekTest::Rest()
{
    constexpr int MostRounds = 4;
    for (int round = 0; round < MostRounds && (round < 2 || m_phones[0].Account() != m_phones[1].Account()); ++round)
        for (AuditedPhone& phone : m_phones)
        {
            phone.PickUp();
            Pass(15s);
            phone.PutDown();
        }
    for (AuditedPhone& phone : m_phones)
        CheckBooks(phone);
}

TEST_P(WeekTest, NothingThatIsWonOrPaidIsLost)
{
    Live({"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"});
}

INSTANTIATE_TEST_SUITE_P(Seeds, WeekTest, testing::ValuesIn(Tests::WantedSeeds("WEEK_SEEDS", "1-3")));

} // namespace Game
