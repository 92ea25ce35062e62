#include "engine/application/Application.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "engine/text/Format.h"
#include "engine/time/ClockSource.h"
#include "game/data/BalancingData.h"
#include "game/stage/CourseView.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace Game
{

namespace
{

using Triangle = std::array<Vector3, 3>;

std::vector<Triangle> TrianglesBelow(const GameObject& object)
{
    std::vector<Triangle> triangles;
    for (const MeshRenderer* renderer : object.GetComponentsInChildren<MeshRenderer>())
    {
        const Mesh& mesh = *renderer->m_mesh;
        const Matrix toWorld = renderer->ToWorld();
        const Mesh::Indices& indices = mesh.m_subMeshes.front();
        const auto at = [&](std::size_t i) { return TransformPoint(toWorld, mesh.m_vertices[indices[i]].m_position); };
        for (std::size_t i = 0; i < indices.size(); i += 3)
            triangles.push_back({at(i), at(i + 1), at(i + 2)});
    }
    return triangles;
}

// To the nearest front on the way.
float DistanceSeen(const std::vector<Triangle>& triangles, const Vector3& eye, const Vector3& direction)
{
    float nearest = 1e9F;
    for (const auto& [a, b, c] : triangles)
    {
        const Vector3 normal = Cross(b - a, c - a);
        const float towards = Dot(normal, direction);
        const float distance = Dot(a - eye, normal) / towards;
        const Vector3 hit = eye + distance * direction;
        const auto isInside = [&](const Vector3& from, const Vector3& to)
        { return Dot(Cross(to - from, hit - from), normal) >= 0; };
        if (towards < 0 && distance > 0 && distance < nearest && isInside(a, b) && isInside(b, c) && isInside(c, a))
            nearest = distance;
    }
    return nearest;
}

} // namespace

TEST(CourseView, BallsBounceOffWhatIsSeen)
{
    constexpr float BallHeight = 0.6F; // Below all round edges.
    constexpr float RoundCorner = 0.12F;
    constexpr int Directions = 90;

    Application application({.m_assets = OpenContent()});
    const Context::Scope current(application.GetContext());
    BalancingData balancing;
    balancing.LoadBuiltIn();
    for (const LevelData& entry : balancing.Get<LevelBalancingData>().Data())
    {
        const Level level = Level::Load(entry.m_id, entry.m_nodeIndex);
        auto& view = GameObject::Create(entry.m_id).AddComponent<CourseView>();
        view.Build(level, {});
        const std::vector<Triangle> triangles = TrianglesBelow(view.GetGameObject());
        const Vector3 eye = level.m_startPositions[0] + (BallHeight - level.m_startPositions[0].y) * Vector3::Up;
        for (int i = 0; i < Directions; ++i)
        {
            const float degrees = 360.0F * (float(i) + 0.41F) / Directions;
            const Vector3 direction = AngleAxis(degrees, Vector3::Up) * Vector3::Forward;
            const auto felt = level.m_collision->RayCast(eye, direction, 100, SolidLayers);
            ASSERT_TRUE(felt) << entry.m_id << " at " << degrees << " degrees";
            // Seen at a slant, a small step to the side is a long way.
            const float slant = std::abs(Dot(felt->m_normal, direction));
            EXPECT_NEAR(DistanceSeen(triangles, eye, direction) * slant, felt->m_distance * slant, RoundCorner)
                << entry.m_id << " at " << degrees << " degrees";
        }
    }
}

TEST(CourseView, ABumperSwingsWhenItIsHit)
{
    const auto clock = std::make_shared<VirtualClockSource>();
    Application application({.m_clock = clock, .m_assets = OpenContent()});
    const Context::Scope current(application.GetContext());
    auto& view = GameObject::Create("Course").AddComponent<CourseView>();
    view.Build(Level::Load("LEVELS_STRIP_01", 9), {});
    const auto widthAfter = [&](std::chrono::milliseconds time)
    {
        clock->Advance(time);
        application.Step();
        for (const Transform* part : view.GetTransform().Children())
            if (part->Name() == "Bumper")
                return part->LocalScale().x;
        return 0.0F;
    };
    EXPECT_NEAR(widthAfter(std::chrono::milliseconds(20)), 1, 1e-3F);
    view.HitBumper(7); // Of a course to come.
    view.HitBumper(0);
    EXPECT_GT(widthAfter(std::chrono::milliseconds(20)), 1.1F);
    for (int frame = 0; frame < 20; ++frame)
        widthAfter(std::chrono::milliseconds(100));
    EXPECT_NEAR(widthAfter(std::chrono::milliseconds(20)), 1, 1e-3F);
}

} // namespace Game
