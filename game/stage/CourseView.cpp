#include "game/stage/CourseView.h"

#include "engine/objects/Transform.h"
#include "game/stage/GoalFlag.h"

namespace Game
{

using namespace Engine;
using Models::GroundPlan;
using Models::ModelBuilder;
using Models::Paint;
using Models::Step;

namespace
{

const RegisteredType<CourseView> s_view;

constexpr float RimHeight = 0.95F;
constexpr float RimWidth = 0.9F;
constexpr float WallHeight = 1.25F;
constexpr float BumperHeight = 1.5F;
constexpr float PoleHeight = 5.4F;
constexpr float Foot = -2.5F; // Deep in the ground.

// Flat things lie this far above each other.
constexpr float Layer = 0.01F;
enum Order
{
    ZoneOrder = -4,
    GoalOrder,
    ShadeOrder
};

// In steps that go down on the outer side of an edge.
void AddFallingEdge(std::vector<Step>& steps, float outward, float top, float radius, const Paint& paint)
{
    std::vector<Step> rising;
    AddRoundEdge(rising, outward, top, radius, paint);
    steps.insert(steps.end(), rising.rbegin(), rising.rend());
}

// On the ground, around the box's middle.
std::vector<Vector3> BoxCorners(const Vector3& size, float inset)
{
    const float x = size.x / 2 - inset;
    const float z = size.z / 2 - inset;
    return {{-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z}};
}

} // namespace

void CourseView::Build(const Level& level, const EnvironmentLook::Course& look)
{
    m_level = &level;
    m_look = &look;
    m_toy = &MakeMaterial("Stage/Toy");
    AddTurf();
    AddRim();
    AddWalls();
    for (std::size_t i = 0; i < level.m_objects.size(); ++i)
        if (level.m_objects[i] == LevelObject::Bumper)
            AddBumper(level.m_colliders[i]);
        else if (level.m_colliders[i].m_isTrigger && level.m_objects[i] != LevelObject::Goal)
            AddZone(level.m_objects[i], level.m_colliders[i]);
    AddStart();
    AddGoal();
    GoalFlag& flag = ShowFlag(m_look->m_bumper);
    flag.GetTransform().SetLocalPosition(m_level->m_goal + (PoleHeight - 1.6F) * Vector3::Up);
    AddShade();
}

void CourseView::AddTurf()
{
    Mesh& mesh = MakeMesh();
    for (const Vector3& corner : m_level->m_outline)
        mesh.m_vertices.push_back({.m_position = corner, .m_normal = Vector3::Up});
    for (const auto& triangle : Models::Fill(m_level->m_outline))
        mesh.m_subMeshes.front().insert(mesh.m_subMeshes.front().end(), triangle.begin(), triangle.end());
    Material& material = MakeMaterial("Stage/Turf");
    material.Set("_Colour", m_look->m_turf);
    material.Set("_Checks", m_look->m_checks);
    Show("Turf", mesh, material);
}

void CourseView::AddRim()
{
    constexpr float Edge = 0.22F;
    const Paint light{m_look->m_rim, 0.5F};
    const Paint side{m_look->m_rimSide, 0.4F};

    std::vector<Step> steps{{0, -0.1F, light}};
    AddRoundEdge(steps, 0, RimHeight, -Edge, light);
    steps.push_back({RimWidth * 0.42F, RimHeight, side}); // An inlay.
    steps.push_back({RimWidth * 0.58F, RimHeight, light});
    AddFallingEdge(steps, RimWidth, RimHeight, Edge, light);
    steps.push_back({RimWidth, RimHeight * 0.55F, side});
    steps.push_back({RimWidth, Foot, side});
    ModelBuilder builder;
    builder.AddSolid(Raise(GroundPlan::Around(m_level->m_outline), steps), Models::Ends::Joined);
    Mesh& mesh = MakeMesh();
    builder.AddTo(mesh);
    Show("Rim", mesh, *m_toy);
}

void CourseView::AddWalls()
{
    constexpr float Edge = 0.2F;
    Mesh& mesh = MakeMesh();
    for (std::size_t i = 0; i < m_level->m_objects.size(); ++i)
    {
        const Collider& collider = m_level->m_colliders[i];
        const auto* box = std::get_if<BoxCollider>(&collider.m_shape);
        if (m_level->m_objects[i] != LevelObject::Wall || !box)
            continue;
        std::vector<Step> steps{
            {Edge, 0, {m_look->m_wall, 0.4F}}, {Edge, WallHeight - 0.45F, {m_look->m_wallTop, 0.5F}}};
        AddRoundEdge(steps, Edge, WallHeight, Edge, {m_look->m_wallTop, 0.5F});
        ModelBuilder builder;
        builder.AddSolid(Raise(GroundPlan::Around(BoxCorners(box->m_size, Edge)), steps));
        Mesh part;
        builder.AddTo(part);
        const Vector3 foot{collider.m_position.x, 0, collider.m_position.z};
        Models::AddCopy(mesh, part, Matrix::Place(foot, collider.m_rotation, Vector3::One));
    }
    if (!mesh.m_vertices.empty())
        Show("Walls", mesh, *m_toy);
}

void CourseView::AddBumper(const Collider& collider)
{
    const float radius = std::get<CylinderCollider>(collider.m_shape).m_radius;
    const Paint body{m_look->m_bumper, 0.7F};
    const Paint top{m_look->m_bumperTop, 0.7F};
    const float edge = 0.25F * radius;

    std::vector<Step> steps{
        {radius * 0.9F, 0, top}, {radius * 0.9F, 0.32F, body}, {radius * 0.97F, 0.36F, body}, {radius, 0.45F, body}};
    AddRoundEdge(steps, radius, BumperHeight, edge, body);
    steps.back().m_paint = top;
    steps.push_back({radius * 0.62F, BumperHeight, body});
    steps.push_back({radius * 0.55F, BumperHeight + 0.07F, body});
    steps.push_back({radius * 0.3F, BumperHeight + 0.14F, body});
    steps.push_back({0, BumperHeight + 0.17F, body});
    ModelBuilder builder;
    builder.AddSolid(Raise(GroundPlan::Round(28), steps));
    Mesh& mesh = MakeMesh();
    builder.AddTo(mesh);
    m_bumpers.push_back({&Show("Bumper", mesh, *m_toy).GetTransform()});
    m_bumpers.back().m_model->SetLocalPosition({collider.m_position.x, 0, collider.m_position.z});
}

void CourseView::HitBumper(int bumper)
{
    if (std::size_t(bumper) < m_bumpers.size())
        m_bumpers[std::size_t(bumper)].m_wobble.Hit();
}

void CourseView::OnUpdate()
{
    for (Bumper& bumper : m_bumpers)
    {
        const float size = bumper.m_wobble.Advance();
        bumper.m_model->SetLocalScale({size, 2 - size, size});
    }
}

void CourseView::AddZone(LevelObject type, const Collider& collider)
{
    Material& material = MakeMaterial("Stage/Zone");
    const auto paint = [&](const Colour& colour, const Colour& deep)
    {
        material.Set("_Colour", colour);
        material.Set("_Deep", deep);
    };
    if (type == LevelObject::Water)
        paint(m_look->m_water, m_look->m_deepWater);
    else if (type == LevelObject::Ice)
        paint(m_look->m_ice, m_look->m_deepIce);
    else
        paint(m_look->m_dirt, m_look->m_deepDirt);
    const Vector3& size = std::get<BoxCollider>(collider.m_shape).m_size;
    Transform& place = ShowZone(EnumToText(type), {size.x, size.z}, material);
    place.SetLocalPosition({collider.m_position.x, Layer, collider.m_position.z});
    place.SetLocalRotation(collider.m_rotation);
}

void CourseView::AddStart()
{
    constexpr float Space = 1.4F; // Around the middles of the balls.
    const Bounds balls = Models::Surround(m_level->m_startPositions);
    const Vector3 size = balls.m_max - balls.m_min + 2 * Space * Vector3::One;
    const Vector3 middle = (balls.m_min + balls.m_max) / 2;
    ShowZone("Start", {size.x, size.z}, MakeMaterial("Stage/Zone")).SetLocalPosition({middle.x, Layer, middle.z});
}

// The shader draws each kind by the keyword of its name.
Transform& CourseView::ShowZone(std::string_view kind, Vector2 size, Material& material)
{
    const Vector2 half = size / 2;
    std::array<Vertex, 4> corners;
    for (std::size_t i = 0; i < corners.size(); ++i)
    {
        const Vector2 place{i < 2 ? -half.x : half.x, i == 0 || i == 3 ? -half.y : half.y};
        corners[i] = {.m_position = {place.x, 0, place.y}, .m_uv = place, .m_uv1 = half};
    }
    Mesh& mesh = MakeMesh();
    mesh.AddQuad(corners);
    material.SetKeyword(kind, true);
    return ShowFlat(std::string(kind), mesh, material, ZoneOrder).GetTransform();
}

void CourseView::AddGoal()
{
    const auto goal = std::ranges::find(m_level->m_objects, LevelObject::Goal) - m_level->m_objects.begin();
    const float radius = std::get<CylinderCollider>(m_level->m_colliders[std::size_t(goal)].m_shape).m_radius;
    const float reach = radius * 2.4F;
    Mesh& hole = MakeMesh();
    hole.AddQuad(
        {{{.m_position = {-reach, 0, -reach}},
          {.m_position = {-reach, 0, reach}},
          {.m_position = {reach, 0, reach}},
          {.m_position = {reach, 0, -reach}}}});
    Material& material = MakeMaterial("Stage/Hole");
    material.Set("_Radius", radius);
    ShowFlat("Hole", hole, material, GoalOrder)
        .GetTransform()
        .SetLocalPosition(m_level->m_goal + 2 * Layer * Vector3::Up);

    const Paint white{{1, 1, 1, 1}, 0.6F};
    std::vector<Step> steps{{0.07F, -1, white}, {0.07F, PoleHeight - 0.1F, {m_look->m_bumper, 0.6F}}};
    AddRoundEdge(steps, 0.16F, PoleHeight + 0.16F, 0.16F, {m_look->m_bumper, 0.6F});
    ModelBuilder builder;
    builder.AddSolid(Raise(GroundPlan::Round(10), steps));
    Mesh& pole = MakeMesh();
    builder.AddTo(pole);
    Show("Pole", pole, *m_toy).GetTransform().SetLocalPosition(m_level->m_goal);
}

// Where things stand on the ground, less light comes from the sky.
void CourseView::AddShade()
{
    Mesh& mesh = MakeMesh();
    const auto add = [&](const GroundPlan& plan, float start, float width, float strength, const Matrix& place)
    {
        const std::vector<Vector3> inner = plan.At(start, 0);
        const std::vector<Vector3> outer = plan.At(start + width, 0);
        const Colour32 colour = ToColour32({0.02F, 0.05F, 0.1F, strength});
        const auto vertex = [&](const Vector3& point, float away) -> Vertex {
            return {.m_position = TransformPoint(place, point), .m_colour = colour, .m_uv = {away, 0}};
        };
        for (std::size_t i = 0; i < inner.size(); ++i)
        {
            const std::size_t next = (i + 1) % inner.size();
            mesh.AddQuad({vertex(inner[i], 0), vertex(outer[i], 1), vertex(outer[next], 1), vertex(inner[next], 0)});
        }
    };
    add(GroundPlan::Within(m_level->m_outline), 0, 1.5F, 0.4F, {});
    for (std::size_t i = 0; i < m_level->m_objects.size(); ++i)
    {
        const Collider& collider = m_level->m_colliders[i];
        const Matrix place =
            Matrix::Place({collider.m_position.x, 0, collider.m_position.z}, collider.m_rotation, Vector3::One);
        if (m_level->m_objects[i] == LevelObject::Bumper)
            add(GroundPlan::Round(24), std::get<CylinderCollider>(collider.m_shape).m_radius * 0.9F, 0.9F, 0.5F, place);
        else if (m_level->m_objects[i] == LevelObject::Wall && std::holds_alternative<BoxCollider>(collider.m_shape))
            add(GroundPlan::Around(BoxCorners(std::get<BoxCollider>(collider.m_shape).m_size, 0)), 0, 0.9F, 0.5F,
                place);
    }
    ShowFlat("Shade", mesh, MakeMaterial("Stage/Shade"), ShadeOrder).GetTransform().SetLocalPosition({0, 3 * Layer, 0});
}

MeshRenderer& CourseView::ShowFlat(std::string name, const Mesh& mesh, Material& material, int order)
{
    MeshRenderer& renderer = Show(std::move(name), mesh, material);
    renderer.m_castsShadows = false;
    renderer.m_sortingOrder = order;
    return renderer;
}

} // namespace Game
