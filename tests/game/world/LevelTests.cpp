#include "engine/physics/PhysicsWorld.h"
#include "tests/game/match/support/TestMatch.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::Vector3;

namespace
{

bool IsInside(const Level& level, const Vector3& place)
{
    bool isInside = false;
    for (std::size_t i = 0; i < level.m_outline.size(); ++i)
    {
        const Vector3& a = level.m_outline[i];
        const Vector3& b = level.m_outline[(i + 1) % level.m_outline.size()];
        const float x = a.x + (place.z - a.z) / (b.z - a.z) * (b.x - a.x);
        isInside ^= (a.z > place.z) != (b.z > place.z) && place.x < x;
    }
    return isInside && place.y > 0;
}

// Whatever is shot, however hard, stays inside; and shots come by the goal.
void Play(const Level& level)
{
    const auto goal = std::ranges::find(level.m_objects, LevelObject::Goal) - level.m_objects.begin();
    int entries = 0;
    Engine::PhysicsWorld world(
        [&](const Engine::PhysicsEvent& event)
        { entries += event.m_kind == Engine::PhysicsEvent::Kind::TriggerEntered && event.m_collider == goal; });
    world.SetLevel(level.m_collision);
    for (int i = 0; i < Level::StartCount; ++i)
    {
        world.Ball(i).m_position = level.m_startPositions[std::size_t(i)];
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
        EXPECT_TRUE(IsInside(level, world.Ball(i).m_position)) << i;
}

TEST(Levels, AreClosedAndCanBePlayed)
{
    for (const Level& level : ShippedContent().m_levels)
    {
        SCOPED_TRACE(level.m_id + "." + std::to_string(level.m_node));
        Play(level);
    }
}

} // namespace
