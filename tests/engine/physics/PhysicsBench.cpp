/*
 * Times single steps of PhysicsWorld against Bullet in the same level. Ours and Bullet offer the
 * same Shoot, Step and Restore, so PhysicsStep can drive either one, and its second argument
 * decides whether a restore precedes each step. The generator starts from the same seed in every
 * run, so both engines get the same sequence of shots.
 */
#include "tests/engine/physics/BulletLevel.h"

#include <benchmark/benchmark.h>

using namespace Engine;

// One step with eight moving balls, beside a general engine's: as it comes, and with the balls restored before it, as
// in a rollback.
namespace
{
class Ours
{
public:
    Ours()
    {
        m_world.SetLevel(std::make_shared<PhysicsLevel>(TestLevel::Colliders()));
        TestLevel::Place(m_world);
    }

    void Shoot(int ball, const Vector3& velocity) { m_world.Ball(ball).m_velocity = velocity; }
    void Step() { m_world.Step(TestLevel::Step); }
    void Restore()
    {
        for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
            m_saved[ball] = m_world.Ball(ball);
        // Without this the compiler could see that the balls are copied out and straight back, and
        // drop both copies.
        benchmark::DoNotOptimize(m_saved);
        for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
            m_world.Ball(ball) = m_saved[ball];
        m_world.Restored();
    }

private:
    PhysicsWorld m_world;
    std::array<BallBody, PhysicsWorld::BallCount> m_saved;
};

class Bullet
{
public:
    Bullet()
    {
        // A world without a level serves only to get the starting balls from Place.
        PhysicsWorld world;
        TestLevel::Place(world);
        for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
            m_level.AddBall(world.Ball(ball));
    }

    void Shoot(int index, const Vector3& velocity)
    {
        // Restore writes a whole state, so position and spin are read first and carried over.
        BallBody ball = m_level.Ball(index);
        ball.m_velocity = velocity;
        m_level.Restore(index, ball);
    }
    void Step() { m_level.Step(TestLevel::Step); }
    void Restore()
    {
        for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
            m_level.Restore(ball, m_level.Ball(ball));
        m_level.ClearContacts();
    }

private:
    BulletLevel m_level{TestLevel::Colliders()};
};

template<class World, bool Restores>
void PhysicsStep(benchmark::State& state)
{
    constexpr int StepsPerShot = 120; // Two seconds: the balls are still moving when they are shot again.

    World world;
    std::mt19937 random(1);
    int steps = 0;
    for (auto _ : state)
    {
        if (steps++ % StepsPerShot == 0)
            for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
                world.Shoot(ball, TestLevel::Shot(random, 20, 110));
        if (Restores)
            world.Restore();
        world.Step();
    }
    // Checked after the timed loop, so it adds nothing to the measurement.
    if (TestLevel::Play() != TestLevel::PlayedHash)
        state.SkipWithError("This build computes other bits than the tests.");
}
BENCHMARK(PhysicsStep<Ours, false>);
BENCHMARK(PhysicsStep<Bullet, false>);
BENCHMARK(PhysicsStep<Ours, true>);
BENCHMARK(PhysicsStep<Bullet, true>);
} // namespace
