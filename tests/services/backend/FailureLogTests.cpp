#include "services/backend/server/FailureLog.h"

#include <algorithm>

#include <gtest/gtest.h>

TEST(FailureLogTest, IsReadableWhileEverythingFails)
{
    Backend::FailureLog log;
    testing::internal::CaptureStderr();
    for (int i = 0; i < 10'000; ++i)
        log.Tell("Writing failed", "The disk is full");
    const std::string lines = testing::internal::GetCapturedStderr();
    EXPECT_TRUE(lines.starts_with("Writing failed: The disk is full\n"));
    EXPECT_LE(std::ranges::count(lines, '\n'), 20);
}
