/*
 * Tests PhysicsWorld for exact repetition, tight walls, energy, smooth rolling, the order of its
 * events and agreement with Bullet, and PhysicsLevel for ray casts. The tests write balls straight
 * into the world through Ball, advance it in steps of fixed length and look at the balls or the
 * events. Where the seed comes from random_device, SCOPED_TRACE prints it with a failure, so that
 * the same run can be repeated.
 */
#include "tests/engine/physics/BulletLevel.h"

#include <bit>

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
using Events = std::vector<std::tuple<PhysicsEvent::Kind, int, int>>;
using Balls = std::array<BallBody, PhysicsWorld::BallCount>;

Collider Floor(float restitution = 0.5F)
{
    // The top face lies at y = 0: the box is one unit thick and its centre half a unit down.
    Collider floor;
    floor.m_shape = BoxCollider{{200, 1, 200}};
    floor.m_position = {0, -0.5F, 0};
    floor.m_restitution = restitution;
    return floor;
}

BallBody BallAt(const Vector3& position, const Vector3& velocity = {})
{
    BallBody ball;
    ball.m_position = position;
    ball.m_velocity = velocity;
    ball.m_isVisible = true;
    return ball;
}

std::shared_ptr<const PhysicsLevel> MakeLevel(const std::vector<Collider>& colliders)
{
    return std::make_shared<PhysicsLevel>(colliders);
}

Balls Save(const PhysicsWorld& world)
{
    Balls balls;
    for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
        balls[ball] = world.Ball(ball);
    return balls;
}

void Restore(PhysicsWorld& world, const Balls& balls)
{
    for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
        world.Ball(ball) = balls[ball];
    world.Restored();
}

void Shoot(PhysicsWorld& world, std::mt19937& random, float minSpeed = 5, float maxSpeed = 110)
{
    for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
        world.Ball(ball).m_velocity = TestLevel::Shot(random, minSpeed, maxSpeed);
}

float Energy(const BallBody& ball)
{
    // Moment of inertia of a solid ball of mass 1, two fifths of the squared radius; the other
    // terms are for mass 1 too.
    constexpr float Inertia = 0.4F * PhysicsWorld::BallRadius * PhysicsWorld::BallRadius;
    return Dot(ball.m_velocity, ball.m_velocity) / 2 +
           Inertia * Dot(ball.m_angularVelocity, ball.m_angularVelocity) / 2 +
           PhysicsWorld::Gravity * ball.m_position.y;
}

// A game of sorts: its handler speeds balls up, moves, slows and hides them.
struct Game
{
    // Declared before m_world, whose handler writes to it. The handler also holds this, so a Game
    // must stay where it was made.
    Events m_events;
    PhysicsWorld m_world{[this](const PhysicsEvent& event) { Handle(event); }};

    Game() { m_world.SetLevel(MakeLevel(TestLevel::Colliders())); }

    void Handle(const PhysicsEvent& event)
    {
        m_events.emplace_back(event.m_kind, event.m_ball, event.m_collider);
        BallBody& ball = m_world.Ball(event.m_ball);
        switch (event.m_kind)
        {
        case PhysicsEvent::Kind::ContactBegan:
            if (event.m_collider % 5 == 0)
                ball.m_velocity *= 1.2F;
            // Collider 17 is the wall at z = 12.5 and the new place lies over trigger 24, so a
            // ball is moved into another event in the middle of a step.
            if (event.m_collider == 17)
                ball.m_position = {-12, 0.75F, 2}; // into a trigger
            break;
        case PhysicsEvent::Kind::TriggerEntered:
            ball.m_damping = 3;
            if (event.m_collider % 2 == 0)
                m_world.Hide(event.m_ball);
            break;
        case PhysicsEvent::Kind::TriggerLeft:
            ball.m_damping = 1.5F;
            break;
        }
    }
};
} // namespace

TEST(PhysicsWorld, RepeatsItselfToTheBitFromRestoredBalls)
{
    const auto seed = std::random_device{}();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);

    // The second game is only ever given saved states. Its memory differs from the first one's, so
    // a result that hangs on anything besides the balls shows up.
    Game game;
    Game elsewhere;
    for (int round = 0; round < 200; ++round)
    {
        TestLevel::Place(game.m_world);
        if (round % 2) // All in one heap, some inside each other.
            for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
                game.m_world.Ball(ball).m_position = {
                    -18 + float(random() % 20) / 10, 0.75F, float(random() % 20) / 10};
        game.m_world.Restored();
        Shoot(game.m_world, random);
        for (int step = random() % 60; step > 0; --step)
            game.m_world.Step(TestLevel::Step);

        const Balls start = Save(game.m_world);
        const auto play = [&](PhysicsWorld& world)
        {
            std::vector<std::uint32_t> bits;
            for (int step = 0; step < 40; ++step)
            {
                world.Step(TestLevel::Step);
                TestLevel::AppendBits(world, bits);
            }
            return bits;
        };
        game.m_events.clear();
        // The first run goes on from the live world without a restore; the repeats have to match
        // it from the saved balls alone.
        const auto first = play(game.m_world);
        const Events firstEvents = game.m_events;

        for (Game* again : {&game, &elsewhere})
        {
            again->m_events.clear();
            Restore(again->m_world, start);
            ASSERT_TRUE(again->m_events.empty());
            ASSERT_EQ(play(again->m_world), first) << round;
            ASSERT_EQ(again->m_events, firstEvents) << round;
        }
    }
}

TEST(PhysicsWorld, ComputesTheSameBitsInEveryBuild)
{
    EXPECT_EQ(TestLevel::Play(), TestLevel::PlayedHash);
}

TEST(PhysicsWorld, KeepsBallsInAClosedLevel)
{
    constexpr float Touching = PhysicsWorld::BallRadius - 0.001F;
    // The space left to a ball's centre. Walls 1 thick and centred at 20.5 and 12.5 have their
    // inner faces at 20 and 12, the floor is at 0 and the ceiling at 9. Each face is moved in by
    // the radius, less 0.001 of allowed overlap.
    constexpr Bounds inside{{-20 + Touching, Touching, -12 + Touching}, {20 - Touching, 9 - Touching, 12 - Touching}};
    const auto level = MakeLevel(TestLevel::Colliders());
    PhysicsWorld world;
    world.SetLevel(level);
    const auto seed = std::random_device{}();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);

    for (int round = 0; round < 1250; ++round)
    {
        TestLevel::Place(world);
        // At 165 a ball goes 2.64 in one step, far more than the 0.25 of the thinnest wall, so a
        // world that looked only at end positions would let it through.
        Shoot(world, random, 1, 165);
        for (int step = 0; step < 120; ++step)
        {
            world.Step(TestLevel::Step);
            for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
            {
                const Vector3& position = world.Ball(ball).m_position;
                ASSERT_TRUE(Contains(inside, {position, position})) << round << " " << step;
                level->Shapes().ForEach(
                    {position, position},
                    [&](int index)
                    {
                        const LevelShape& shape = level->Shapes()[index];
                        ASSERT_TRUE(shape.m_isTrigger || FindNearest(shape.m_shape, position).m_distance > Touching);
                    });
            }
        }
    }
}

TEST(PhysicsWorld, NeverGainsEnergy)
{
    std::vector<Collider> colliders = TestLevel::Colliders();
    for (Collider& collider : colliders)
        collider.m_restitution = 1;
    PhysicsWorld world;
    world.SetLevel(MakeLevel(colliders));
    const auto seed = std::random_device{}();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);

    const auto total = [&]
    {
        float sum = 0;
        for (const BallBody& ball : Save(world))
            sum += Energy(ball);
        return sum;
    };
    for (int round = 0; round < 500; ++round)
    {
        TestLevel::Place(world);
        Shoot(world, random, 0, 60);
        for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
        {
            // Place sets a damping of 1.5, which would drain energy and cover up small gains.
            world.Ball(ball).m_damping = 0;
            world.Ball(ball).m_velocity.y = float(random() % 20);
        }
        float energy = total();
        for (int step = 0; step < 300; ++step)
        {
            world.Step(TestLevel::Step);
            const float now = total();
            // Measured against the step before and not against the start, so that energy lost
            // earlier can't make up for a later gain. The factor and the 0.002 leave room for
            // rounding.
            ASSERT_LT(now, energy * 1.00001F + 0.002F) << round << " " << step;
            energy = now;
        }
    }
}

// Lays flat ground in two ways, as 400 boxes and as a mesh of 800 triangles. Catching on an edge
// between neighbours would push the ball up, so its vertical speed has to stay exactly 0.
TEST(PhysicsWorld, RollsOverSeamsWithoutAHop)
{
    std::vector<Collider> tiles;
    MeshCollider mesh;
    for (int x = -10; x < 10; ++x)
        for (int z = -10; z < 10; ++z)
        {
            Collider& tile = tiles.emplace_back(Floor());
            tile.m_shape = BoxCollider{{3, 1, 3}};
            tile.m_position = {3 * float(x), -0.5F, 3 * float(z)};

            const auto corner = std::uint32_t(mesh.m_vertices.size());
            for (const auto& [dx, dz] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}})
                mesh.m_vertices.push_back({3 * float(x + dx), 0, 3 * float(z + dz)});
            mesh.m_triangles.push_back({corner, corner + 1, corner + 2});
            mesh.m_triangles.push_back({corner, corner + 2, corner + 3});
        }
    Collider ground;
    ground.m_shape = mesh;

    std::mt19937 random(1);
    for (const auto& level : {MakeLevel(tiles), MakeLevel({ground})})
    {
        PhysicsWorld world;
        world.SetLevel(level);
        for (int round = 0; round < 2000; ++round)
        {
            world.Ball(0) = BallAt({0, PhysicsWorld::BallRadius, 0}, TestLevel::Shot(random, 1, 110));
            // At 110 a ball goes at most 15 * 1.76 = 26.4, which keeps it on the ground, as the
            // nearest edge is 28.5 away.
            for (int step = 0; step < 15; ++step)
            {
                world.Step(TestLevel::Step);
                ASSERT_EQ(world.Ball(0).m_velocity.y, 0) << round << " " << step;
                ASSERT_NEAR(world.Ball(0).m_position.y, PhysicsWorld::BallRadius, 1e-4F);
            }
        }
    }
}

TEST(PhysicsWorld, SlidesThenRollsThenRests)
{
    PhysicsWorld world;
    world.SetLevel(MakeLevel({Floor()}));
    world.Ball(0) = BallAt({0, PhysicsWorld::BallRadius, 0}, {7, 0, 0});
    for (int step = 0; step < 60; ++step)
        world.Step(TestLevel::Step);
    const BallBody& ball = world.Ball(0);
    EXPECT_NEAR(ball.m_velocity.x, 5, 0.25F); // Of the speed 5/7 are left once a sliding ball rolls.
    // Rolling without slipping towards +x turns the ball about -z, with a surface speed equal to
    // its own.
    EXPECT_NEAR(-ball.m_angularVelocity.z * PhysicsWorld::BallRadius, ball.m_velocity.x, 0.001F);

    world.Ball(0).m_damping = 1.5F;
    for (int step = 0; step < 200; ++step)
        world.Step(TestLevel::Step);
    // Compared exactly: a speed that damping only shrinks by a factor would still be about 0.04
    // after these 200 steps, so the ball has to be brought to a full stop.
    EXPECT_EQ(ball.m_velocity, Vector3::Zero);
    EXPECT_EQ(ball.m_angularVelocity, Vector3::Zero);
}

// Runs one step per case and compares the whole list of events. Colliders are numbered as passed
// to MakeLevel: 0 the wall, 1 the floor, 2 the river. The floor is in no expected list, since the
// balls already rest on it when Restored is called. Events come ball by ball, and a ball's
// contacts come before its triggers, even where it crosses the river first.
TEST(PhysicsWorld, TellsWhatBeginsAndEndsInOrder)
{
    using enum PhysicsEvent::Kind;
    constexpr int First = PhysicsWorld::FirstBall;
    constexpr Vector3 Bounced{0, 7, 0};

    Collider river = Floor();
    river.m_shape = BoxCollider{{0.1F, 1, 200}}; // Thinner than a ball's way in one step.
    river.m_position = {-3, 0, 0};
    river.m_isTrigger = true;
    Collider wall = Floor();
    wall.m_shape = BoxCollider{{1, 10, 200}};
    wall.m_position = {2, 0, 0};

    Events events;
    bool drowns = false;
    PhysicsWorld world(
        [&](const PhysicsEvent& event)
        {
            events.emplace_back(event.m_kind, event.m_ball, event.m_collider);
            // Hiding a ball inside the trigger has to end its stay at once, so TriggerLeft follows
            // before the events of the next ball.
            if (drowns && event.m_kind == TriggerEntered)
                world.Hide(event.m_ball);
            if (event.m_kind == ContactBegan)
                world.Ball(event.m_ball).m_velocity = Bounced;
        });
    world.SetLevel(MakeLevel({wall, Floor(), river}));

    const BallBody atWall = BallAt({0.7F, 0.75F, 5}, {20, 0, 0});
    // 400 * 0.016 = 6.4 takes the ball from -5 to 1.4 in one step: over the whole river at -3 and
    // up against the wall, whose face is at 1.5.
    const BallBody throughRiver = BallAt({-5, 0.75F, 0}, {400, 0, 0});
    // 50 * 0.016 = 0.8 ends at -3.2 with the centre still short of the river, so it is the ball's
    // size that touches it.
    const BallBody intoRiver = BallAt({-4, 0.75F, 9}, {50, 0, 0});
    const BallBody nextToIt = BallAt({-5, 0.75F, 3}, {400, 0, 0});
    const BallBody meeting = BallAt({-10, 0.75F, 0}, {50, 0, 0});
    const BallBody met = BallAt({-8.4F, 0.75F, 0});
    BallBody hidden = met;
    hidden.m_isVisible = false;

    struct Case
    {
        const char* m_name;
        bool m_drowns;
        std::array<BallBody, 2> m_balls;
        Events m_events;
    };
    // A hit between two balls is told once for each of them, with FirstBall plus the other's index
    // as the collider.
    const Case cases[] = {
        {"resting, and to the wall", false, {met, atWall}, {{ContactBegan, 1, 0}}},
        {"through the river to the wall",
         false,
         {throughRiver, nextToIt},
         {{ContactBegan, 0, 0},
          {TriggerEntered, 0, 2},
          {TriggerLeft, 0, 2},
          {ContactBegan, 1, 0},
          {TriggerEntered, 1, 2},
          {TriggerLeft, 1, 2}}},
        {"into the river", false, {intoRiver, atWall}, {{TriggerEntered, 0, 2}, {ContactBegan, 1, 0}}},
        {"drowning", true, {intoRiver, atWall}, {{TriggerEntered, 0, 2}, {TriggerLeft, 0, 2}, {ContactBegan, 1, 0}}},
        {"balls", false, {meeting, met}, {{ContactBegan, 0, First + 1}, {ContactBegan, 1, First}}},
        {"hidden ball", false, {meeting, hidden}, {}},
    };
    for (const auto& [name, drownsNow, balls, expected] : cases)
    {
        SCOPED_TRACE(name);
        drowns = drownsNow;
        world.Ball(0) = balls[0];
        world.Ball(1) = balls[1];
        world.Restored();
        events.clear();
        world.Step(TestLevel::Step);
        EXPECT_EQ(events, expected);
        // The velocity written by the handler has to outlast the rest of the step, untouched by
        // the world's own bounce.
        for (const auto& [kind, ball, collider] : expected)
            EXPECT_TRUE(kind != ContactBegan || world.Ball(ball).m_velocity == Bounced);
    }
}

// Plays each case in both engines and compares the velocities at the end. Spin is multiplied by
// the radius, which turns it into a surface speed and lets one tolerance serve for both.
TEST(PhysicsWorld, CollidesLikeAGeneralEngine)
{
    Collider wall = Floor(0.8F);
    wall.m_shape = BoxCollider{{1, 20, 20}};
    wall.m_position = {5, 0, 0};
    wall.m_friction = 0.3F;
    const std::vector<Collider> colliders{Floor(0.8F), wall};

    BallBody spinning = BallAt({2, 5, 0}, {20, 0, 10});
    spinning.m_angularVelocity = {3, 20, -5};
    struct Case
    {
        const char* m_name;
        std::vector<BallBody> m_balls;
        float m_seconds = 0.2F;
    };
    const Case cases[] = {
        {"wall", {BallAt({2, 5, 0}, {20, 0, 10})}},
        {"wall with spin", {spinning}},
        {"floor", {BallAt({0, 1.5F, 0}, {5, -20, 0})}},
        {"from sliding to rolling", {BallAt({0, 0.75F, 0}, {0, 0, 10})}, 0.6F},
        {"balls", {BallAt({-9, 5, 0}, {20, 0, 3}), BallAt({-6, 5, 0}, {-4, 0, 3})}},
    };
    for (const auto& [name, balls, seconds] : cases)
    {
        SCOPED_TRACE(name);
        PhysicsWorld world;
        world.SetLevel(MakeLevel(colliders));
        BulletLevel bullet(colliders);
        for (std::size_t i = 0; i < balls.size(); ++i)
        {
            world.Ball(int(i)) = balls[i];
            bullet.AddBall(balls[i]);
        }
        // For 0.2 seconds this makes 13 steps, as 12 * 0.016 = 0.192 is still below.
        for (float time = 0; time < seconds; time += TestLevel::Step)
        {
            world.Step(TestLevel::Step);
            bullet.Step(TestLevel::Step);
        }
        for (std::size_t i = 0; i < balls.size(); ++i)
        {
            const BallBody& ours = world.Ball(int(i));
            const BallBody theirs = bullet.Ball(int(i));
            // Two percent of the first ball's speed: {20, 0, 10} is 22.36 long, which allows 0.45.
            const float tolerance = 0.02F * Length(balls[0].m_velocity);
            EXPECT_LT(Distance(ours.m_velocity, theirs.m_velocity), tolerance);
            EXPECT_LT(Distance(ours.m_angularVelocity, theirs.m_angularVelocity) * PhysicsWorld::BallRadius, tolerance);
        }
    }
}

TEST(PhysicsLevel, CastsRaysByLayer)
{
    const auto level = MakeLevel(TestLevel::Colliders());
    const auto distance = [&](float length, std::uint32_t layers)
    {
        // The direction is 2 long, yet the distances below are in plain units, so RayCast must not
        // count in lengths of it. At z = 3 the ray just passes the slanted wall at {9, 1, 5},
        // whose nearest corner is at z = 3.07.
        const auto hit = level->RayCast({0, 1, 3}, {2, 0, 0}, length, layers);
        return hit ? hit->m_distance : -1;
    };
    EXPECT_NEAR(distance(30, ~0U), 3, 0.001F);     // a bumper
    EXPECT_NEAR(distance(30, 1 << 1), 20, 0.001F); // the wall behind it
    EXPECT_EQ(distance(30, 1 << 0), -1);           // only the floor
    EXPECT_EQ(distance(2.9F, ~0U), -1);
}
