#include "services/sockets/Budgets.h"
#include "services/sockets/Origin.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using Sockets::Budgets;

TEST(BudgetsTest, TellsWhoOwesHowMuch)
{
    Budgets budgets({0.001, 0.005});
    Budgets::Time modestsDebt{};
    Budgets::Time greedysDebt{};
    for (Budgets::Time now = 1h; now < 1h + 60s; now += 500ms)
    {
        modestsDebt = std::max(modestsDebt, budgets.Charge("modest", 0.0002, now));
        greedysDebt = budgets.Charge("greedy", 0.005, now);
        greedysDebt = budgets.Charge("greedy", -0.001, now); // It took less than expected.
        for (int i = 0; i < 100; ++i)                        // However many others there are.
            budgets.Charge(std::to_string(now.count() + i), 0.0001, now);
    }
    EXPECT_EQ(modestsDebt, 0ms);
    EXPECT_NEAR(double(greedysDebt / 1s), 120 * 4 - 5 - 60, 1);
    EXPECT_EQ(budgets.Charge("greedy", 0, 2h), 0ms); // Who stops is as good as others after a while.
}

TEST(BudgetsTest, GivesTheirIncomeToThoseWhoAskWithoutEnd)
{
    Budgets budgets({10, 50});
    int taken = 0;
    for (Budgets::Time now = 1h; now < 1h + 60s; now += 1ms)
    {
        taken += budgets.Take("greedy", 1, now);
        budgets.Take(std::to_string(now.count()), 1, now); // However many others there are.
    }
    EXPECT_NEAR(taken, 50 + 10 * 60, 1);
}

TEST(BudgetsTest, LetsANetworkTakeNoMoreThanAFewLines)
{
    Budgets budgets({10, 50});
    int taken = 0;
    for (Budgets::Time now = 1h; now < 1h + 60s; now += 1ms)
        taken += budgets.Take("2001:db8:1::/" + std::to_string(now / 1ms % 256), 1, now);
    EXPECT_NEAR(taken, Sockets::BusyLines * (50 + 10 * 60), 2);
    EXPECT_TRUE(budgets.Take("2001:db8:2::/0", 1, 1h + 60s));
}
