#include "engine/physics/PhysicsWorld.h"
#include "tests/game/match/support/TestMatch.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::Vector3;

namespace
{

class ShippedLevels : public testing::TestWithParam<std::size_t>
{
protected:
    bool IsInside(const Vector3& place) const
    {
        bool isInside = false;
        for (std::size_t i = 0; i < m_level.m_outline.size(); ++i)
        {
            const Vector3& a = m_level.m_outline[i];
            const Vector3& b = m_level.m_outline[(i + 1) % m_level.m_outline.size()];
            const float x = a.x + (place.z - a.z) / (b.z - a.z) * (b.x - a.x);
            isInside ^= (a.z > place.z) != (b.z > place.z) && place.x < x;
        }
        return isInside && place.y > 0;
    }

    const Level& m_level = ShippedContent().m_levels.at(GetParam());
};

// Whatever is shot, however hard, stays inside; and shots come by the goal.
TEST_P(ShippedLevels, AreClosedAndCanBePlayed)
{
    const auto goal = std::ranges::find(m_level.m_objects, LevelObject::Goal) - m_level.m_objects.begin();
    int entries = 0;
    Engine::PhysicsWorld world(
        [&](const Engine::PhysicsEvent& event)
        { entries += event.m_kind == Engine::PhysicsEvent::Kind::TriggerEntered && event.m_collider == goal; });
    world.SetLevel(m_level.m_collision);
    for (int i = 0; i < Level::StartCount; ++i)
    {
        world.Ball(i).m_position = m_level.m_startPositions[std::size_t(i)];
        world.Ball(i).m_isVisible = true;
    }
    world.Restored();
    for (int i = 0; i < Level::StartCount; ++i)
        EXPECT_EQ(world.Touched(i).size(), 1U) << "Start " << i << " should be on free ground";

    const unsigned seed = std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);
    std::uniform_real_distribution<float> part(-1, 1);
    for (int step = 0; step < 20'000; ++step)
    {
        for (int i = 0; i < Level::StartCount; ++i)
            if (random() % 100 == 0)
                world.Ball(i).m_velocity = 110 * Engine::Normalised(Vector3{part(random), 0, part(random)});
        world.Step(0.016F);
    }
    EXPECT_GT(entries, 10);

    for (int i = 0; i < Level::StartCount; ++i)
        EXPECT_TRUE(IsInside(world.Ball(i).m_position)) << i;
}

INSTANTIATE_TEST_SUITE_P(All, ShippedLevels, testing::Range(std::size_t(0), std::size_t(6)));

} // namespace
