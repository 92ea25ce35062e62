#include "services/backend/server/RecentNonces.h"

#include <ctime>
#include <unordered_set>

#include <gtest/gtest.h>

// Clients choose their nonces, and all threads wait for this.
TEST(RecentNoncesTest, AreFoundFastWhateverTheyAre)
{
    constexpr std::int64_t Count = 250'000;
    std::unordered_set<std::int64_t> hashed;
    while (hashed.size() < 200'000)
        hashed.insert(std::int64_t(hashed.size()));
    const auto step = std::int64_t(hashed.bucket_count()); // All multiples of it would share a bucket.

    Backend::RecentNonces nonces;
    const std::clock_t begin = std::clock();
    for (std::int64_t i = 0; i < Count; ++i)
        ASSERT_TRUE(nonces.Take(i * step));
    EXPECT_LT(std::clock() - begin, 3 * CLOCKS_PER_SEC);
    EXPECT_FALSE(nonces.Take((Count - 1) * step));
}
