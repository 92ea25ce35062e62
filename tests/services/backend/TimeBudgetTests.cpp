#include "services/backend/server/TimeBudget.h"

#include <gtest/gtest.h>

using namespace Backend;
using namespace std::chrono_literals;

TEST(TimeBudgetTest, ExpectsOfUsersWhatTheyTookTheLastTime)
{
    TimeBudget budget(2);
    const Payer user{"near", "1"};
    const auto expect = [&](const Payer& payer, std::string_view path) { return budget.Expect(payer, path, 200us); };
    EXPECT_EQ(expect(user, "/load"), 200us);
    budget.Settle(user, "/load", 200us, 60ms, 1h);
    EXPECT_EQ(expect(user, "/load"), 60ms);
    EXPECT_EQ(expect(user, "/time"), 200us);
    EXPECT_EQ(expect({"near", "2"}, "/load"), 200us);
    budget.Settle(user, "/load", 60ms, 300us, 1h);
    EXPECT_EQ(expect(user, "/load"), 200us);
}
