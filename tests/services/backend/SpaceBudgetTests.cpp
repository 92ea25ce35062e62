#include "services/backend/server/SpaceBudget.h"

#include <gtest/gtest.h>

using namespace Backend;
using namespace std::chrono_literals;

TEST(SpaceBudgetTest, HasAReserveForNeighboursOfThousandsWhoTakeAllTheyCan)
{
    SpaceBudget budget;
    std::int64_t taken = 0;
    const auto take = [&](std::int64_t user, std::int64_t size, SpaceBudget::Time now)
    {
        const bool isTaken = budget.Take(user, "near", size, true, now);
        const bool isOtherTaken = budget.Take(user, "near", size, false, now);
        taken += (isTaken + isOtherTaken) * size;
        return isTaken;
    };
    for (SpaceBudget::Time now = 1h; now < 25h; now += 3h)
    {
        for (std::int64_t user = 1; user <= 4000; ++user)
            for (const std::int64_t size : {200'000, 4096})
                while (take(user, size, now))
                    ;
        EXPECT_TRUE(take(5000, 4096, now)) << now / 1h;
    }
    for (std::int64_t user = 10'000; user < 100'000; ++user) // With many more, they get no more of the disk.
        take(user, 4096, 25h);
    EXPECT_LT(taken, 1e9);
}
