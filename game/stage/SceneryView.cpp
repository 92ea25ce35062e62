#include "game/stage/SceneryView.h"

#include "engine/objects/Transform.h"
#include "engine/random/Random.h"

namespace Game
{

using namespace Engine;
using Models::ModelBuilder;

namespace
{

const RegisteredType<SceneryView> s_view;

constexpr float Reach = 90; // Of the land, from the course.
constexpr float RimWidth = 0.9F;

float SmoothStep(float from, float to, float value)
{
    const float t = std::clamp((value - from) / (to - from), 0.0F, 1.0F);
    return t * t * (3 - 2 * t);
}

} // namespace

void SceneryView::Build(const Level& level, const EnvironmentLook& look, const Colour& haze)
{
    m_level = &level;
    m_look = &look;
    AddLand();
    AddShade();
    if (look.m_land.m_seaLevel > look.m_land.m_heights.back().y)
        AddSea();
    AddSky(haze);
    AddProps();
}

float SceneryView::HeightAt(const Vector3& place) const
{
    const EnvironmentLook::Land& land = m_look->m_land;
    const float distance = Models::DistanceTo(m_level->m_outline, place) - RimWidth;
    float height = land.m_heights.front().y;
    for (std::size_t i = 1; i < land.m_heights.size(); ++i)
        height += (land.m_heights[i].y - land.m_heights[i - 1].y) *
                  SmoothStep(land.m_heights[i - 1].x, land.m_heights[i].x, distance);
    const float bumps = std::sin(place.x * 0.31F + 1.7F * std::sin(place.z * 0.17F)) +
                        std::sin(place.z * 0.27F + 1.3F * std::sin(place.x * 0.13F + 2));
    return height + land.m_unevenness * bumps * SmoothStep(0, 12, distance);
}

template<class Function>
void SceneryView::ForEachSquare(float size, Function function) const
{
    const Bounds course = Models::Surround(m_level->m_outline);
    const Vector3 start = course.m_min - Reach * Vector3{1, 0, 1};
    const Vector3 extent = course.m_max + Reach * Vector3{1, 0, 1} - start;
    const int columns = int(extent.x / size);
    const int rows = int(extent.z / size);
    std::vector<Vector3> points;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column)
        {
            Vector3 point = start + size * Vector3{float(column), 0, float(row)};
            point.y = HeightAt(point);
            points.push_back(point);
        }
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            const Vector3* first = &points[std::size_t(row * (columns + 1) + column)];
            function(std::array{first[0], first[columns + 1], first[columns + 2], first[1]}); // Clockwise.
        }
}

void SceneryView::AddLand()
{
    constexpr float Square = 2;
    const EnvironmentLook::Land& land = m_look->m_land;
    ModelBuilder builder;
    const auto corner = [&](const Vector3& point) -> ModelBuilder::Corner
    {
        const float patches = std::sin(point.x * 0.23F + 2 * std::sin(point.z * 0.11F)) *
                              std::sin(point.z * 0.19F + 2 * std::sin(point.x * 0.09F + 1));
        const float way =
            SmoothStep(land.m_colouredHeights.x, land.m_colouredHeights.y, point.y + land.m_patches * patches);
        return {point, {Lerp(Colour(land.m_low), Colour(land.m_high), way), 0.05F}};
    };
    ForEachSquare(
        Square,
        [&](const std::array<Vector3, 4>& corners)
        {
            const float highest = std::ranges::max(corners, {}, &Vector3::y).y;
            const bool isHidden = std::ranges::all_of(
                corners, [&](const Vector3& point) { return Models::DistanceTo(m_level->m_outline, point) < 0; });
            if (isHidden || highest < land.m_seaLevel - 0.2F)
                return;
            builder.AddTriangle(corner(corners[0]), corner(corners[1]), corner(corners[2]));
            builder.AddTriangle(corner(corners[2]), corner(corners[3]), corner(corners[0]));
        });
    Mesh& mesh = MakeMesh();
    builder.AddTo(mesh, 90);
    Material& material = MakeMaterial("Stage/Toy");
    material.SetKeyword("Land", true);
    Show("Land", mesh, material).m_castsShadows = false;
}

// At the foot of the course.
void SceneryView::AddShade()
{
    constexpr float Width = 2.2F;
    constexpr float Above = 0.12F; // The land's squares don't quite follow its heights.
    const auto plan = Models::GroundPlan::Around(m_level->m_outline, 6);
    const auto vertex = [&](std::size_t i, float away) -> Vertex
    {
        Vector3 point = plan.m_points[i].m_place + (RimWidth + away * Width) * plan.m_points[i].m_outward;
        point.y = HeightAt(point) + Above;
        return {.m_position = point, .m_colour = ToColour32({0.25F, 0.1F, 0.05F, 0.5F}), .m_uv = {away, 0}};
    };
    Mesh& mesh = MakeMesh();
    for (std::size_t i = 0; i < plan.m_points.size(); ++i)
    {
        const std::size_t next = (i + 1) % plan.m_points.size();
        mesh.AddQuad({vertex(i, 0), vertex(i, 1), vertex(next, 1), vertex(next, 0)});
    }
    MeshRenderer& shade = Show("Shade", mesh, MakeMaterial("Stage/Shade"));
    shade.m_castsShadows = false;
    shade.m_sortingOrder = -10;
}

void SceneryView::AddSea()
{
    constexpr float Square = 2;
    constexpr float Horizon = 600;
    const EnvironmentLook::Land& land = m_look->m_land;
    Mesh& mesh = MakeMesh();
    const auto vertex = [&](const Vector3& point) -> Vertex
    {
        return {
            .m_position = {point.x, land.m_seaLevel, point.z},
            .m_normal = Vector3::Up,
            .m_uv1 = {land.m_seaLevel - point.y, 0}};
    };
    Vector3 least{1e9F, 0, 1e9F};
    Vector3 most = -least;
    ForEachSquare(
        Square,
        [&](const std::array<Vector3, 4>& corners)
        {
            least = {std::min(least.x, corners[0].x), 0, std::min(least.z, corners[0].z)};
            most = {std::max(most.x, corners[2].x), 0, std::max(most.z, corners[2].z)};
            if (std::ranges::min(corners, {}, &Vector3::y).y < land.m_seaLevel + 0.3F)
                mesh.AddQuad({vertex(corners[0]), vertex(corners[1]), vertex(corners[2]), vertex(corners[3])});
        });

    const float bottom = land.m_heights.back().y;
    const auto addFar = [&](const Vector3& from, const Vector3& to)
    {
        mesh.AddQuad(
            {vertex({from.x, bottom, from.z}), vertex({from.x, bottom, to.z}), vertex({to.x, bottom, to.z}),
             vertex({to.x, bottom, from.z})});
    };
    addFar({-Horizon, 0, most.z}, {Horizon, 0, Horizon});
    addFar({-Horizon, 0, -Horizon}, {Horizon, 0, least.z});
    addFar({-Horizon, 0, least.z}, {least.x, 0, most.z});
    addFar({most.x, 0, least.z}, {Horizon, 0, most.z});

    Material& material = MakeMaterial("Stage/Sea");
    material.Set("_Colour", land.m_sea);
    material.Set("_Deep", land.m_deepSea);
    Show("Sea", mesh, material).m_castsShadows = false;
}

void SceneryView::AddSky(const Colour& haze)
{
    constexpr float Distance = 500;
    std::vector<Models::Step> steps;
    for (const auto& [degrees, blue] :
         std::to_array<std::pair<float, float>>({{-30, 0}, {0, 0}, {6, 0.25F}, {16, 0.6F}, {35, 0.9F}, {90, 1}}))
    {
        const Vector3 point = Distance * (AngleAxis(-degrees, Vector3::Right) * Vector3::Forward);
        steps.push_back({point.z, point.y, {Lerp(haze, Colour(m_look->m_land.m_sky), blue)}});
    }
    // Colours blend from ring to ring, other than on solids.
    Mesh& mesh = MakeMesh();
    const auto plan = Models::GroundPlan::Round(16);
    for (std::size_t i = 0; i + 1 < steps.size(); ++i)
        for (std::size_t j = 0; j < plan.m_points.size(); ++j)
        {
            const std::size_t next = (j + 1) % plan.m_points.size();
            const auto vertex = [&](const Models::Step& step, std::size_t point) -> Vertex
            {
                return {
                    .m_position = step.m_outward * plan.m_points[point].m_outward + step.m_height * Vector3::Up,
                    .m_colour = ToColour32(step.m_paint.m_colour)};
            };
            mesh.AddQuad(
                {vertex(steps[i], j), vertex(steps[i + 1], j), vertex(steps[i + 1], next), vertex(steps[i], next)});
        }
    Show("Sky", mesh, MakeMaterial("Stage/Sky")).m_castsShadows = false;
}

void SceneryView::AddProps()
{
    constexpr int Attempts = 30; // For each thing that shall stand somewhere.
    Random random(m_level->m_outline.size() + std::size_t(m_level->m_node));
    std::vector<TakenPlace> taken;
    Mesh& mesh = MakeMesh();
    for (const EnvironmentLook::Prop& prop : m_look->m_props)
    {
        int missing = prop.m_count;
        for (int attempt = 0; attempt < prop.m_count * Attempts && missing > 0; ++attempt)
        {
            const float size = random.Range(prop.m_size.x, prop.m_size.y);
            const Quaternion turn = AngleAxis(random.Range(0.0F, 360.0F), Vector3::Up);
            const auto place = TakePlace(prop, prop.m_room * size, random, taken);
            if (!place)
                continue;
            Models::AddCopy(mesh, prop.m_model->GetMesh(), Matrix::Place(*place, turn, size * Vector3::One));
            --missing;
        }
    }
    Material& material = MakeMaterial("Stage/Toy");
    material.SetKeyword("GivesWay", true);
    Show("Props", mesh, material);
}

// None where it doesn't fit.
std::optional<Vector3> SceneryView::TakePlace(
    const EnvironmentLook::Prop& prop, float room, Random& random, std::vector<TakenPlace>& taken) const
{
    const float reach = prop.m_distance.y + RimWidth;
    const Bounds course = Models::Surround(m_level->m_outline);
    const float x = random.Range(course.m_min.x - reach, course.m_max.x + reach);
    const float z = random.Range(course.m_min.z - reach, course.m_max.z + reach);
    const float distance = Models::DistanceTo(m_level->m_outline, {x, 0, z}) - RimWidth;
    const bool isFree = std::ranges::none_of(
        taken, [&](const TakenPlace& other)
        { return std::hypot(x - other.m_place.x, z - other.m_place.z) < room + other.m_room; });
    const float height = HeightAt({x, 0, z});
    const float sea = m_look->m_land.m_seaLevel;
    constexpr float Beach = 0.15F; // Above the sea.
    if (distance < prop.m_distance.x || distance > prop.m_distance.y || !isFree ||
        prop.m_floats != (height < sea + Beach))
        return std::nullopt;
    return taken.emplace_back(TakenPlace{{x, prop.m_floats ? sea : height, z}, room}).m_place;
}

} // namespace Game
