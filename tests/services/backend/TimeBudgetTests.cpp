#include "services/backend/server/TimeBudget.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using Backend::TimeBudget;

TEST(TimeBudgetTest, TellsWhoOwesHowMuch)
{
    TimeBudget budget;
    TimeBudget::Time playersDebt{};
    TimeBudget::Time greedysDebt{};
    for (TimeBudget::Time now = 1h; now < 1h + 60s; now += 500ms)
    {
        playersDebt = std::max(playersDebt, budget.Charge({"player", true}, 200us, now));
        greedysDebt = budget.Charge({"greedy", true}, 5ms, now);
        greedysDebt = budget.Charge({"greedy", true}, -1ms, now); // It took less than expected.
    }
    EXPECT_EQ(playersDebt, 0ms);
    EXPECT_NEAR(double(greedysDebt / 1s), 120 * 4 - 5 - 60, 1);
    EXPECT_EQ(budget.Charge({"greedy", true}, 0ms, 2h), 0ms); // Who stops is as good as others after a while.
}
