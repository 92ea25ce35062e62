#include "services/backend/server/TimeBudget.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using Backend::TimeBudget;

// Two hundred who never stop asking, at calls of 2 ms, and players among them who ask for 1 ms twice a second.
TEST(TimeBudgetTest, LetsThoseWaitWhoAskForTooMuch)
{
    constexpr int Greedy = 200;
    constexpr auto Long = 60s;
    TimeBudget budget(2);
    std::vector<TimeBudget::Time> due(Greedy, 1h);
    TimeBudget::Time taken{};
    TimeBudget::Time longestWait{};
    for (TimeBudget::Time now = 1h; now < 1h + Long; now += 1ms)
    {
        for (int i = 0; i < Greedy; ++i)
            if (due[i] <= now)
            {
                const TimeBudget::Payer payer{std::to_string(i), true};
                due[i] = now + budget.Reserve(payer, 1ms, now) + 2ms;
                budget.Settle(payer, 1ms, 0ms, now);
                taken += 2ms;
            }
        if (now % 500ms == 0ms)
            for (int i = 0; i < 300; ++i)
                longestWait = std::max(longestWait, budget.Reserve({"player" + std::to_string(i), true}, 1ms, now));
    }
    EXPECT_EQ(longestWait, 0ms);
    EXPECT_LT(taken, 1.5 * Long); // Of two cores, where the players took 0.6.
    EXPECT_GT(taken, 0.5 * Long); // Nor is anything left unused.
}
