#include "game/stage/SceneryView.h"

#include "engine/async/Workers.h"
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

// On the ground, as the camera looks from the start.
Vector3 DirectionToViewer(const Level& level)
{
    const Vector3& start = level.m_startPositions.front();
    const Level::CameraZone* zone = level.FindCameraZone(start);
    return Scale(start - (zone ? zone->m_focus : level.m_goal), {1, 0, 1});
}

// What a worker makes of copies, while the game goes on.
class Surroundings
{
public:
    Surroundings(const Level& level, const EnvironmentLook& look, SceneryView::Props decoration)
        : m_outline(level.m_outline),
          m_node(level.m_node),
          m_toViewer(DirectionToViewer(level)),
          m_land(look.m_land)
    {
        Collect(look.m_props, m_props);
        Collect(decoration, m_decoration);
    }

    struct Surface
    {
        std::vector<Vertex> m_vertices;
        std::vector<Mesh::Indices> m_subMeshes;
    };
    // In the order of the functions below.
    std::vector<Surface> Make() const
    {
        std::vector<Surface> surfaces;
        for (const auto add :
             {&Surroundings::AddLand, &Surroundings::AddShade, &Surroundings::AddSea, &Surroundings::AddProps})
        {
            Mesh mesh;
            (this->*add)(mesh);
            surfaces.push_back({std::move(mesh.m_vertices), std::move(mesh.m_subMeshes)});
        }
        return surfaces;
    }

private:
    struct TakenPlace
    {
        Vector3 m_place;
        float m_room;
    };
    struct Prop
    {
        EnvironmentLook::Prop m_look;
        Surface m_surface;
    };
    static void Collect(SceneryView::Props props, std::vector<Prop>& collected);
    void AddLand(Mesh& mesh) const;
    void AddShade(Mesh& mesh) const;
    void AddSea(Mesh& mesh) const;
    void AddProps(Mesh& mesh) const;
    std::vector<TakenPlace>
    AddProps(Mesh& mesh, const std::vector<Prop>& props, const std::vector<TakenPlace>& decoration) const;
    static bool IsFree(const TakenPlace& place, const std::vector<TakenPlace>& taken);
    std::optional<TakenPlace> FindPlace(
        const EnvironmentLook::Prop& prop, float room, Random& random, const std::vector<TakenPlace>& taken) const;
    float HeightAt(const Vector3& place) const;
    template<class Function>
    void ForEachSquare(float size, Function function) const;

    std::vector<Vector3> m_outline;
    int m_node;
    Vector3 m_toViewer;
    EnvironmentLook::Land m_land;
    std::vector<Prop> m_props;
    std::vector<Prop> m_decoration;
};

float Surroundings::HeightAt(const Vector3& place) const
{
    const float distance = Models::DistanceTo(m_outline, place) - RimWidth;
    float height = m_land.m_heights.front().y;
    for (std::size_t i = 1; i < m_land.m_heights.size(); ++i)
        height += (m_land.m_heights[i].y - m_land.m_heights[i - 1].y) *
                  SmoothStep(m_land.m_heights[i - 1].x, m_land.m_heights[i].x, distance);
    const float bumps = std::sin(place.x * 0.31F + 1.7F * std::sin(place.z * 0.17F)) +
                        std::sin(place.z * 0.27F + 1.3F * std::sin(place.x * 0.13F + 2));
    return height + m_land.m_unevenness * bumps * SmoothStep(0, 12, distance);
}

template<class Function>
void Surroundings::ForEachSquare(float size, Function function) const
{
    const Bounds course = Models::Surround(m_outline);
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

void Surroundings::AddLand(Mesh& mesh) const
{
    constexpr float Square = 2;
    ModelBuilder builder;
    const auto corner = [&](const Vector3& point) -> ModelBuilder::Corner
    {
        const float patches = std::sin(point.x * 0.23F + 2 * std::sin(point.z * 0.11F)) *
                              std::sin(point.z * 0.19F + 2 * std::sin(point.x * 0.09F + 1));
        const float way =
            SmoothStep(m_land.m_colouredHeights.x, m_land.m_colouredHeights.y, point.y + m_land.m_patches * patches);
        return {point, {Lerp(Colour(m_land.m_low), Colour(m_land.m_high), way), 0.05F}};
    };
    ForEachSquare(
        Square,
        [&](const std::array<Vector3, 4>& corners)
        {
            const float highest = std::ranges::max(corners, {}, &Vector3::y).y;
            const bool isHidden = std::ranges::all_of(
                corners, [&](const Vector3& point) { return Models::DistanceTo(m_outline, point) < 0; });
            if (isHidden || highest < m_land.m_seaLevel - 0.2F)
                return;
            builder.AddTriangle(corner(corners[0]), corner(corners[1]), corner(corners[2]));
            builder.AddTriangle(corner(corners[2]), corner(corners[3]), corner(corners[0]));
        });
    builder.AddTo(mesh, 90);
}

// At the foot of the course.
void Surroundings::AddShade(Mesh& mesh) const
{
    constexpr float Width = 2.2F;
    constexpr float Above = 0.12F; // The land's squares don't quite follow its heights.
    const auto plan = Models::GroundPlan::Around(m_outline, 6);
    const auto vertex = [&](std::size_t i, float away) -> Vertex
    {
        Vector3 point = plan.m_points[i].m_place + (RimWidth + away * Width) * plan.m_points[i].m_outward;
        point.y = HeightAt(point) + Above;
        return {.m_position = point, .m_colour = ToColour32({0.25F, 0.1F, 0.05F, 0.5F}), .m_uv = {away, 0}};
    };
    for (std::size_t i = 0; i < plan.m_points.size(); ++i)
    {
        const std::size_t next = (i + 1) % plan.m_points.size();
        mesh.AddQuad({vertex(i, 0), vertex(i, 1), vertex(next, 1), vertex(next, 0)});
    }
}

void Surroundings::AddSea(Mesh& mesh) const
{
    constexpr float Square = 2;
    constexpr float Horizon = 600;
    if (m_land.m_seaLevel <= m_land.m_heights.back().y)
        return;
    const auto vertex = [&](const Vector3& point) -> Vertex
    {
        return {
            .m_position = {point.x, m_land.m_seaLevel, point.z},
            .m_normal = Vector3::Up,
            .m_uv1 = {m_land.m_seaLevel - point.y, 0}};
    };
    Vector3 least{1e9F, 0, 1e9F};
    Vector3 most = -least;
    ForEachSquare(
        Square,
        [&](const std::array<Vector3, 4>& corners)
        {
            least = {std::min(least.x, corners[0].x), 0, std::min(least.z, corners[0].z)};
            most = {std::max(most.x, corners[2].x), 0, std::max(most.z, corners[2].z)};
            if (std::ranges::min(corners, {}, &Vector3::y).y < m_land.m_seaLevel + 0.3F)
                mesh.AddQuad({vertex(corners[0]), vertex(corners[1]), vertex(corners[2]), vertex(corners[3])});
        });

    const float bottom = m_land.m_heights.back().y;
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
}

void Surroundings::Collect(SceneryView::Props props, std::vector<Prop>& collected)
{
    for (const EnvironmentLook::Prop& prop : props)
    {
        const Mesh& model = prop.m_model->GetMesh();
        collected.push_back({prop, {model.m_vertices, model.m_subMeshes}});
    }
}

void Surroundings::AddProps(Mesh& mesh) const
{
    AddProps(mesh, m_props, AddProps(mesh, m_decoration, {}));
}

// They stand where they always do, but for those that are in the decoration's way.
std::vector<Surroundings::TakenPlace>
Surroundings::AddProps(Mesh& mesh, const std::vector<Prop>& props, const std::vector<TakenPlace>& decoration) const
{
    constexpr int Attempts = 30; // For each thing that shall stand somewhere.
    Random random(m_outline.size() + std::size_t(m_node));
    std::vector<TakenPlace> taken;
    for (const auto& [prop, surface] : props)
    {
        Mesh model;
        model.m_vertices = surface.m_vertices;
        model.m_subMeshes = surface.m_subMeshes;
        int missing = prop.m_count;
        for (int attempt = 0; attempt < prop.m_count * Attempts && missing > 0; ++attempt)
        {
            const float size = random.Range(prop.m_size.x, prop.m_size.y);
            const float degrees = random.Range(0.0F, 360.0F);
            const Quaternion turn = prop.m_looksBack
                                        ? LookRotation(m_toViewer) * AngleAxis(degrees / 8 - 22.5F, Vector3::Up)
                                        : AngleAxis(degrees, Vector3::Up);
            const auto place = FindPlace(prop, prop.m_room * size, random, taken);
            if (!place)
                continue;
            taken.push_back(*place);
            --missing;
            if (IsFree(*place, decoration))
                Models::AddCopy(mesh, model, Matrix::Place(place->m_place, turn, size * Vector3::One));
        }
    }
    return taken;
}

bool Surroundings::IsFree(const TakenPlace& place, const std::vector<TakenPlace>& taken)
{
    return std::ranges::none_of(
        taken,
        [&place](const TakenPlace& other)
        {
            const Vector3 way = place.m_place - other.m_place;
            return std::hypot(way.x, way.z) < place.m_room + other.m_room;
        });
}

// None where it doesn't fit.
std::optional<Surroundings::TakenPlace> Surroundings::FindPlace(
    const EnvironmentLook::Prop& prop, float room, Random& random, const std::vector<TakenPlace>& taken) const
{
    const float reach = prop.m_distance.y + RimWidth;
    const Bounds course = Models::Surround(m_outline);
    const float x = random.Range(course.m_min.x - reach, course.m_max.x + reach);
    const float z = random.Range(course.m_min.z - reach, course.m_max.z + reach);
    const float distance = Models::DistanceTo(m_outline, {x, 0, z}) - RimWidth;
    const float height = HeightAt({x, 0, z});
    const float sea = m_land.m_seaLevel;
    constexpr float Beach = 0.15F; // Above the sea.
    const TakenPlace place{{x, prop.m_floats ? sea : height, z}, room};
    if (distance < prop.m_distance.x || distance > prop.m_distance.y || prop.m_floats != (height < sea + Beach) ||
        !IsFree(place, taken))
        return std::nullopt;
    return place;
}

Task<> Fill(std::vector<Ref<Mesh>> meshes, std::shared_ptr<const Surroundings> surroundings)
{
    std::vector<Surroundings::Surface> surfaces = co_await RunOnWorker([surroundings] { return surroundings->Make(); });
    for (std::size_t i = 0; i < meshes.size(); ++i)
    {
        if (!meshes[i])
            co_return; // The player has left.
        meshes[i]->m_vertices = std::move(surfaces[i].m_vertices);
        meshes[i]->m_subMeshes = std::move(surfaces[i].m_subMeshes);
        meshes[i]->MarkChanged();
    }
}

} // namespace

void SceneryView::Build(const Level& level, const EnvironmentLook& look, const Colour& haze, Props decoration)
{
    AddSky(look.m_land, haze);
    std::vector<Ref<Mesh>> meshes;
    const auto show = [&](std::string name, Material& material) -> MeshRenderer&
    {
        Mesh& mesh = MakeMesh();
        meshes.emplace_back(&mesh);
        MeshRenderer& renderer = Show(std::move(name), mesh, material);
        renderer.m_castsShadows = false;
        return renderer;
    };
    Material& land = MakeMaterial("Stage/Toy");
    land.SetKeyword("Land", true);
    show("Land", land);
    show("Shade", MakeMaterial("Stage/Shade")).m_sortingOrder = -10;
    Material& sea = MakeMaterial("Stage/Sea");
    sea.Set("_Colour", look.m_land.m_sea);
    sea.Set("_Deep", look.m_land.m_deepSea);
    show("Sea", sea);
    Material& props = MakeMaterial("Stage/Toy");
    props.SetKeyword("GivesWay", true);
    show("Props", props).m_castsShadows = true;
    Fill(std::move(meshes), std::make_shared<const Surroundings>(level, look, decoration)).Forget();
}

void SceneryView::AddSky(const EnvironmentLook::Land& land, const Colour& haze)
{
    constexpr float Distance = 500;
    std::vector<Models::Step> steps;
    for (const auto& [degrees, blue] :
         std::to_array<std::pair<float, float>>({{-30, 0}, {0, 0}, {6, 0.25F}, {16, 0.6F}, {35, 0.9F}, {90, 1}}))
    {
        const Vector3 point = Distance * (AngleAxis(-degrees, Vector3::Right) * Vector3::Forward);
        steps.push_back({point.z, point.y, {Lerp(haze, Colour(land.m_sky), blue)}});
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

} // namespace Game
