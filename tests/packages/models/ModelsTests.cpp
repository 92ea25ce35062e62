#include "engine/application/Application.h"
#include "packages/models/Shapes.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Models;

namespace
{

// Round a corner, in either order.
const std::vector<Vector3> Bend{{0, 0, 0}, {4, 0, 0}, {4, 0, 1}, {1, 0, 1}, {1, 0, 3}, {0, 0, 3}};
const std::vector<Vector3> BendReversed(Bend.rbegin(), Bend.rend());

// Above 0 only when faces look outwards, and right only when nothing is missing.
float Volume(const Mesh& mesh)
{
    float volume = 0;
    const Mesh::Indices& indices = mesh.m_subMeshes.front();
    for (std::size_t i = 0; i < indices.size(); i += 3)
    {
        const auto at = [&](std::size_t corner) { return mesh.m_vertices[indices[i + corner]].m_position; };
        volume += Dot(at(0), Cross(at(1), at(2))) / 6;
    }
    return volume;
}

} // namespace

TEST(Models, SolidsAreClosedAndFaceOutwards)
{
    const auto volumeOf = [](const std::vector<Ring>& rings, Ends ends = Ends::Closed)
    {
        ModelBuilder builder;
        builder.AddSolid(rings, ends);
        Mesh mesh;
        builder.AddTo(mesh);
        return Volume(mesh);
    };
    const std::vector<Step> block{{0, 1, {}}, {0, 3, {}}};
    const std::vector<Step> falling{{0, 3, {}}, {0, 1, {}}};
    const std::vector<Step> border{{0, 0, {}}, {0, 1, {}}, {1, 1, {}}, {1, 0, {}}};
    EXPECT_FLOAT_EQ(volumeOf(Raise(GroundPlan::Around(Bend), block)), 12);
    EXPECT_FLOAT_EQ(volumeOf(Raise(GroundPlan::Around(BendReversed), falling)), 12);
    // Straight pieces, round outer corners and the inner corner, where two pieces share a square.
    EXPECT_NEAR(volumeOf(Raise(GroundPlan::Around(Bend, 50), border), Ends::Joined), 14 - 1 + 5 * 3.1416F / 4, 0.01F);
    EXPECT_NEAR(volumeOf(Raise(GroundPlan::Round(100), std::vector<Step>{{2, 0, {}}, {2, 1, {}}})), 12.566F, 0.02F);
    const std::vector<Vector3> path{{5, 0, 0}, {5, 3, 0}};
    EXPECT_NEAR(volumeOf(Tube(path, std::vector<Vector2>{{1, 2}, {1, 2}}, 100, {})), 3 * 6.283F, 0.05F);
}

TEST(Models, AreasAreFilledWithinTheirCorners)
{
    for (const auto& corners : {Bend, BendReversed})
    {
        float area = 0;
        for (const auto& [a, b, c] : Fill(corners))
        {
            const float part = Cross(corners[b] - corners[a], corners[c] - corners[a]).y / 2;
            EXPECT_GT(part, 0);
            area += part;
            EXPECT_LT(DistanceTo(corners, (corners[a] + corners[b] + corners[c]) / 3), 0);
        }
        EXPECT_FLOAT_EQ(area, 6);
        EXPECT_FLOAT_EQ(DistanceTo(corners, {2, 0, 3}), 1);
        EXPECT_FLOAT_EQ(DistanceTo(corners, {0.5F, 0, 2}), -0.5F);
    }
}

TEST(Models, OnlySharpEdgesShow)
{
    ModelBuilder builder;
    builder.AddSolid(Raise(GroundPlan::Round(24), std::vector<Step>{{1, 0, {}}, {1, 1, {}}}));
    Mesh mesh;
    builder.AddTo(mesh);
    for (const Vertex& vertex : mesh.m_vertices)
        if (vertex.m_normal.y == 0)
            EXPECT_GT(Dot(vertex.m_normal, vertex.m_position), 0.999F);
        else
            EXPECT_FLOAT_EQ(std::abs(vertex.m_normal.y), 1);
}
