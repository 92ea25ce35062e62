/*
 * Rebuilds a level and its balls in Bullet, so that tests and benchmarks can set the two engines
 * side by side. The constructor turns each collider into a static body; AddBall then appends
 * dynamic ones, which are later reached by index. Bullet holds plain pointers to bodies, shapes
 * and triangles, so the containers at the end own them at addresses that don't change.
 */
#pragma once

#include "tests/engine/physics/TestLevel.h"

#include <deque>

#include <btBulletDynamicsCommon.h>

// The same level and balls in a general physics engine, set up as it is meant for fast balls.
class BulletLevel
{
public:
    explicit BulletLevel(std::span<const Engine::Collider> colliders)
    {
        m_world.setForceUpdateAllAabbs(false); // The level stands still.
        m_world.setGravity({0, -Engine::PhysicsWorld::Gravity, 0});
        for (const Engine::Collider& collider : colliders)
            AddCollider(collider);
    }
    ~BulletLevel()
    {
        // The bodies are destroyed before m_world, so the world has to let go of them first.
        // Removal moves the last object into the gap, and going backwards keeps the remaining
        // indices valid.
        for (int i = m_world.getNumCollisionObjects() - 1; i >= 0; --i)
            m_world.removeCollisionObject(m_world.getCollisionObjectArray()[i]);
    }

    btRigidBody& AddBall(const Engine::BallBody& ball)
    {
        using Engine::PhysicsWorld;
        btVector3 inertia;
        m_ball.calculateLocalInertia(1, inertia);
        btRigidBody& body = Add(m_ball, 1, inertia);
        body.setFriction(1);
        body.setRestitution(BallRestitution);
        body.setActivationState(DISABLE_DEACTIVATION);
        // Bullet sweeps a smaller sphere along any motion longer than this in one step, which
        // keeps fast balls from passing through thin walls.
        body.setCcdMotionThreshold(PhysicsWorld::BallRadius / 2);
        body.setCcdSweptSphereRadius(PhysicsWorld::BallRadius / 2);
        m_balls.push_back(&body);
        Restore(int(m_balls.size()) - 1, ball);
        return body;
    }

    void Restore(int index, const Engine::BallBody& ball)
    {
        btRigidBody& body = *m_balls[index];
        const btTransform pose(
            btQuaternion(ball.m_rotation.x, ball.m_rotation.y, ball.m_rotation.z, ball.m_rotation.w),
            Convert(ball.m_position));
        body.setWorldTransform(pose);
        // Bullet keeps this second pose for interpolation; left alone, it would still hold the
        // place from before.
        body.setInterpolationWorldTransform(pose);
        body.setLinearVelocity(Convert(ball.m_velocity));
        body.setAngularVelocity(Convert(ball.m_angularVelocity));
        body.setDamping(ball.m_damping, ball.m_damping);
        body.clearForces();
    }

    Engine::BallBody Ball(int index) const
    {
        // Position and both velocities are read back; the other fields stay as a new BallBody has
        // them.
        Engine::BallBody ball;
        ball.m_position = Convert(m_balls[index]->getWorldTransform().getOrigin());
        ball.m_velocity = Convert(m_balls[index]->getLinearVelocity());
        ball.m_angularVelocity = Convert(m_balls[index]->getAngularVelocity());
        return ball;
    }

    // Forgets what touched in the last step, as a restored state has to.
    void ClearContacts()
    {
        // Drops the cached contact points with their impulses but keeps the overlapping pairs, so
        // the next step finds the contacts afresh.
        for (btRigidBody* ball : m_balls)
            m_broadphase.getOverlappingPairCache()->cleanProxyFromPairs(ball->getBroadphaseProxy(), &m_dispatcher);
        m_solver.reset();
    }

    // With no substeps allowed, Bullet makes one step of exactly this length instead of cutting
    // time into fixed pieces.
    void Step(float seconds) { m_world.stepSimulation(seconds, 0); }

private:
    // Of two bodies the product counts.
    inline static const float BallRestitution = std::sqrt(Engine::PhysicsWorld::BallRestitution);

    static Engine::Vector3 Convert(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
    static btVector3 Convert(const Engine::Vector3& v) { return {v.x, v.y, v.z}; }

    btRigidBody& Add(btCollisionShape& shape, float mass, const btVector3& inertia)
    {
        btRigidBody& body =
            m_bodies.emplace_back(btRigidBody::btRigidBodyConstructionInfo(mass, nullptr, &shape, inertia));
        m_world.addRigidBody(&body);
        return body;
    }

    void AddCollider(const Engine::Collider& collider)
    {
        const auto& [x, y, z, w] = collider.m_rotation;
        btRigidBody& body = Add(Shape(collider), 0, {0, 0, 0});
        body.setWorldTransform(btTransform(btQuaternion(x, y, z, w), Convert(collider.m_position)));
        body.setFriction(collider.m_friction);
        // Bullet multiplies the restitutions, so the ball's share is divided out: with a ball
        // factor of 0.9, a collider of 0.45 gets 0.5, and 0.9 * 0.5 is 0.45 again.
        body.setRestitution(collider.m_restitution / BallRestitution);
        if (collider.m_isTrigger)
            body.setCollisionFlags(body.getCollisionFlags() | btCollisionObject::CF_NO_CONTACT_RESPONSE);
        // Add put the body into the world at the origin, and the world doesn't refresh the bounds
        // of static bodies by itself.
        m_world.updateSingleAabb(&body);
    }

    btCollisionShape& Shape(const Engine::Collider& collider)
    {
        // Bullet takes half sizes: a box of {8, 1, 12} becomes {4, 0.5, 6}.
        if (const auto* box = std::get_if<Engine::BoxCollider>(&collider.m_shape))
            return *m_shapes.emplace_back(std::make_unique<btBoxShape>(Convert(box->m_size / 2)));
        if (const auto* cylinder = std::get_if<Engine::CylinderCollider>(&collider.m_shape))
            return *m_shapes.emplace_back(std::make_unique<btCylinderShape>(
                btVector3(cylinder->m_radius, cylinder->m_height / 2, cylinder->m_radius)));
        const auto& mesh = std::get<Engine::MeshCollider>(collider.m_shape);
        btTriangleMesh& triangles = m_meshes.emplace_back();
        for (const auto& [a, b, c] : mesh.m_triangles)
            triangles.addTriangle(
                Convert(mesh.m_vertices[a]), Convert(mesh.m_vertices[b]), Convert(mesh.m_vertices[c]));
        return *m_shapes.emplace_back(std::make_unique<btBvhTriangleMeshShape>(&triangles, true));
    }

    // Members are destroyed from the bottom up: bodies before their shapes, shapes before their
    // triangles, and the world before the parts it was given.
    btDefaultCollisionConfiguration m_configuration;
    btCollisionDispatcher m_dispatcher{&m_configuration};
    btDbvtBroadphase m_broadphase;
    btSequentialImpulseConstraintSolver m_solver;
    btDiscreteDynamicsWorld m_world{&m_dispatcher, &m_broadphase, &m_solver, &m_configuration};
    btSphereShape m_ball{Engine::PhysicsWorld::BallRadius};
    std::deque<btTriangleMesh> m_meshes;
    std::vector<std::unique_ptr<btCollisionShape>> m_shapes;
    std::deque<btRigidBody> m_bodies;
    std::vector<btRigidBody*> m_balls;
};
