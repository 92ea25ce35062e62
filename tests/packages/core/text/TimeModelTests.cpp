/*
 * Checks the conversion between dates and epoch seconds, and a countdown on a clock that moves
 * only when told to.
 */
#include "engine/context/Context.h"
#include "engine/time/Clock.h"
#include "packages/core/text/DateTimeExtensions.h"
#include "packages/core/text/TimeModel.h"

#include <gtest/gtest.h>

using namespace Core;

TEST(EpochTimestamp, CountsWholeSecondsFrom1970)
{
    constexpr std::int64_t Tenth = Engine::DateTime::TicksPerSecond / 10;
    EXPECT_EQ(ToEpochTimestamp(ToDateTime(1'717'171'717)), 1'717'171'717);
    // 1.9 seconds count as 1 and -1.9 as -1: fractions are cut towards zero, not rounded down.
    EXPECT_EQ(ToEpochTimestamp(ToDateTime(0).AddTicks(19 * Tenth)), 1);
    EXPECT_EQ(ToEpochTimestamp(ToDateTime(0).AddTicks(-19 * Tenth)), -1);
}

TEST(OfflineTimeModel, CountsDownToItsMoment)
{
    Engine::Context application;
    Engine::Context::Scope scope(application);
    const auto clock = std::make_shared<Engine::VirtualClockSource>(ToDateTime(1000));
    // The model reads the current clock, so the source is set before it is used.
    Engine::Clock::Current().SetSource(clock);

    const OfflineTimeModel model = 1010;
    clock->Advance(std::chrono::milliseconds(8500));
    // The clock stands at 1008.5, so 1.5 seconds are left and are rounded up to 2.
    EXPECT_EQ(model.RemainingSeconds(), 2);
    EXPECT_FALSE(model.IsComplete());
    clock->Advance(std::chrono::seconds(60));
    // Long past its moment, the model stays at 0 instead of going negative.
    EXPECT_EQ(model.RemainingSeconds(), 0);
    EXPECT_TRUE(model.IsComplete());

    EXPECT_LT(model, OfflineTimeModel(1011));
    EXPECT_EQ(model, OfflineTimeModel(1010));
}
