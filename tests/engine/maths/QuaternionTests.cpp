/*
 * Compares AngleAxis with sine and cosine in double precision, over several turns in both
 * directions.
 */
#include "engine/maths/Quaternion.h"

#include <cmath>
#include <numbers>

#include <gtest/gtest.h>

using namespace Engine;

TEST(QuaternionTests, TurnsByAnyAngle)
{
    for (float degrees = -1000; degrees < 1000; degrees += 7.3F)
    {
        const Quaternion turn = AngleAxis(degrees, Vector3::Up);
        // A quaternion holds half the angle, hence 360 and not 180.
        const double half = double(degrees) * std::numbers::pi / 360;
        EXPECT_NEAR(turn.y, std::sin(half), 1e-7) << degrees;
        EXPECT_NEAR(turn.w, std::cos(half), 1e-7) << degrees;
    }
    // Compared exactly: w has to be 0, without the small remainder that a rounded pi leaves in the
    // cosine.
    EXPECT_EQ(AngleAxis(180, Vector3::Up), (Quaternion{0, 1, 0, 0}));
}
