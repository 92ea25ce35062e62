/*
 * Supplies the closed level, the starting places and the shots that the physics tests and
 * benchmarks share, and plays one fixed game in it. Play sets new velocities every 100 steps and
 * folds what AppendBits lists after each step into a single number. That number depends on all
 * that Play uses, so a change to the level, the order of its colliders, the starts or Step also
 * changes what PlayedHash has to be.
 */
#pragma once

#include "engine/physics/PhysicsWorld.h"

#include <bit>
#include <random>

// A closed level of 40 by 24 with one of everything, and shots to play in it.
namespace TestLevel
{

using namespace Engine;

inline constexpr float Step = 0.016F;

inline Collider Box(const Vector3& position, const Vector3& size, float degrees = 0)
{
    Collider box;
    box.m_shape = BoxCollider{size};
    box.m_position = position;
    box.m_rotation = AngleAxis(degrees, Vector3::Up);
    return box;
}

inline Collider Wall(const Vector3& position, const Vector3& size, float degrees = 0)
{
    Collider wall = Box(position, size, degrees);
    wall.m_friction = 0;
    wall.m_restitution = 0.8F;
    wall.m_layer = 1;
    return wall;
}

inline Collider Bumper(const Vector3& position)
{
    // The empty size doesn't matter, as the shape is replaced at once; the call is for a wall's
    // lack of friction.
    Collider bumper = Wall(position, {});
    bumper.m_shape = CylinderCollider{1, 3};
    bumper.m_restitution = 1;
    bumper.m_layer = 2;
    return bumper;
}

// A wedge, its slopes towards both ends of the level.
inline Collider Ridge(const Vector3& position)
{
    Collider ridge;
    // Two triangles for each slope and one for each end; the underside stays open.
    ridge.m_shape = MeshCollider{
        {{-2, 0, -2}, {-2, 0, 2}, {0, 0.5F, -2}, {0, 0.5F, 2}, {2, 0, -2}, {2, 0, 2}},
        {{0, 1, 2}, {1, 3, 2}, {2, 3, 4}, {3, 5, 4}, {0, 2, 4}, {1, 5, 3}}};
    ridge.m_position = position;
    return ridge;
}

inline Collider Trigger(Collider collider)
{
    collider.m_isTrigger = true;
    return collider;
}

// The order counts: events name colliders by their index here, and tests rely on 17 for the wall
// at z = 12.5 and on 24 and 25 for the triggers.
inline std::vector<Collider> Colliders()
{
    std::vector<Collider> colliders;
    for (float x : {-16.0F, -8.0F, 0.0F, 8.0F, 16.0F})
        for (float z : {-6.0F, 6.0F})
            colliders.push_back(Box({x, -0.5F, z}, {8, 1, 12}));
    // The second pass repeats the inner parts half a turn around the centre. A slanted wall looks
    // the same after half a turn, so both passes use one angle.
    for (float side : {-1.0F, 1.0F})
    {
        colliders.push_back(Wall({side * 20.5F, 4, 0}, {1, 10, 26}));
        colliders.push_back(Wall({0, 4, side * 12.5F}, {42, 10, 1}));
        colliders.push_back(Wall({side * 9, 1, side * 5}, {6, 2, 1}, 30));
        colliders.push_back(Wall({side * 3, 1, side * -8}, {0.25F, 2, 6}, -70));
        colliders.push_back(Bumper({side * 4, 1.5F, side * 3}));
        colliders.push_back(Bumper({side * 14, 1.5F, side * -7}));
    }
    colliders.push_back(Wall({0, 9.5F, 0}, {42, 1, 26}));
    colliders.push_back(Ridge({0, 0, 0}));
    colliders.push_back(Trigger(Box({-12, 0, 2}, {6, 0.5F, 4}, 45)));
    colliders.push_back(Trigger(Box({17, 0, 9}, {1, 1, 1})));
    return colliders;
}

// Puts all balls on their starts, at rest.
inline void Place(PhysicsWorld& world)
{
    for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
    {
        // Clears everything, spin and rotation included, before the few fields below are set.
        BallBody& body = world.Ball(ball) = {};
        body.m_position = {-18, PhysicsWorld::BallRadius, 2.0F * float(ball) - 7};
        body.m_damping = 1.5F;
        body.m_isVisible = true;
    }
    world.Restored();
}

// A velocity along the floor.
inline Vector3 Shot(std::mt19937& random, float minSpeed, float maxSpeed)
{
    // Each standard library may turn random bits into such numbers in its own way, so one seed can
    // give other shots elsewhere; Play does without these distributions.
    std::uniform_real_distribution<float> part(-1, 1);
    const Vector3 way = Normalised(Vector3{part(random), 0, part(random)});
    return std::uniform_real_distribution<float>(minSpeed, maxSpeed)(random) * way;
}

// Everything that a step may change.
inline void AppendBits(const PhysicsWorld& world, std::vector<std::uint32_t>& bits)
{
    for (int ball = 0; ball < PhysicsWorld::BallCount; ++ball)
    {
        const BallBody& b = world.Ball(ball);
        // Bits are kept and not floats, so that even 0 and -0 count as different.
        for (float value :
             {b.m_position.x, b.m_position.y, b.m_position.z, b.m_rotation.x, b.m_rotation.y, b.m_rotation.z,
              b.m_rotation.w, b.m_velocity.x, b.m_velocity.y, b.m_velocity.z, b.m_angularVelocity.x,
              b.m_angularVelocity.y, b.m_angularVelocity.z, b.m_damping, b.m_isVisible ? 1.0F : 0.0F})
            bits.push_back(std::bit_cast<std::uint32_t>(value));
    }
}

// A fingerprint of a long game. Every build for every machine has to give the same.
inline constexpr std::uint32_t PlayedHash = 3'869'897'644;

inline std::uint32_t Play()
{
    PhysicsWorld world;
    world.SetLevel(std::make_shared<PhysicsLevel>(Colliders()));
    Place(world);
    std::uint32_t hash = 0;
    std::vector<std::uint32_t> bits;
    for (std::uint32_t step = 0; step < 10'000; ++step)
    {
        // Integer arithmetic gives whole speeds from -60 to 60 and from -63 to 63: at step 0, ball
        // 0 gets 7 - 60 = -53 and 33 - 63 = -30.
        if (step % 100 == 0)
            for (std::uint32_t ball = 0; ball < PhysicsWorld::BallCount; ++ball)
                world.Ball(int(ball)).m_velocity = {
                    float((step + 1) * (ball + 7) % 121) - 60, 0, float((step + 3) * (ball + 11) % 127) - 63};
        world.Step(Step);
        bits.clear();
        AppendBits(world, bits);
        // The product wraps around at 32 bits, which is well defined for unsigned numbers.
        for (std::uint32_t value : bits)
            hash = (hash ^ value) * 16'777'619;
    }
    return hash;
}

} // namespace TestLevel
