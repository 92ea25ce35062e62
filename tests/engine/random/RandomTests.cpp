/*
 * Pins down the generator's exact sequence for a seed, how it treats the bounds of ranges, and
 * that two contexts hold separate generators. Fixed seeds make the statistical limits repeatable.
 * Current() depends on the innermost scope, so the last test opens one before it draws.
 */
#include "engine/context/Context.h"
#include "engine/random/Random.h"

#include <limits>

#include <gmock/gmock.h>

using Engine::Random;

TEST(Random, ASeedGivesTheSameNumbersEverywhere)
{
    Random random(42);
    const std::uint32_t drawn[] = {random.Next(), random.Next(), random.Next()};
    EXPECT_THAT(drawn, testing::ElementsAre(1971522493U, 242089394U, 3457789919U));

    random.SetSeed(42);
    EXPECT_EQ(random.Next(), drawn[0]);
}

TEST(Random, DrawsEveryNumberOfARangeAlike)
{
    Random random(7);
    // The upper bound is left out: -2 to 2 become indexes 0 to 4, and at() throws for a draw
    // outside.
    std::array<int, 5> counts{};
    for (int i = 0; i < 50'000; ++i)
        ++counts.at(std::size_t(random.Range(-2, 3) + 2));
    // 50,000 draws over 5 numbers make 10,000 each, with 4% allowed either way.
    EXPECT_THAT(counts, testing::Each(testing::AllOf(testing::Ge(9'600), testing::Le(10'400))));

    constexpr int Least = std::numeric_limits<int>::min();
    constexpr int Most = std::numeric_limits<int>::max();
    bool negative = false;
    // The width of this range, 2^32 - 1, doesn't fit an int.
    for (int i = 0; i < 100; ++i)
        negative |= random.Range(Least, Most) < 0;
    EXPECT_TRUE(negative);
    // An empty or reversed range gives its first bound.
    EXPECT_EQ(random.Range(3, 3), 3);
    EXPECT_EQ(random.Range(3, 1), 3);
}

TEST(Random, KeepsFractionsWithinTheirBounds)
{
    Random random(7);
    float least = 1;
    float most = 0;
    for (int i = 0; i < 10'000; ++i)
    {
        const float value = random.Range(0.1F, 0.7F);
        least = std::min(least, value);
        most = std::max(most, value);
    }
    EXPECT_GE(least, 0.1F);
    EXPECT_LT(least, 0.101F);
    EXPECT_LE(most, 0.7F);
    EXPECT_GT(most, 0.699F);
}

TEST(Random, ApplicationsDrawFromTheirOwn)
{
    Engine::Context first;
    Engine::Context second;
    Engine::Context::Scope scope(first);
    Random::Current().SetSeed(1);
    const std::uint32_t drawn = Random::Current().Next();
    Random::Current().SetSeed(1);
    {
        Engine::Context::Scope inner(second);
        Random::Current().Next();
    }
    EXPECT_EQ(Random::Current().Next(), drawn);
}
