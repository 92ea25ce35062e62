#include "game/world/Level.h"

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "engine/physics/PhysicsWorld.h"
#include "game/data/ContentFile.h"
#include "game/data/LevelTables.h"

namespace Game
{

namespace
{

using Engine::Collider;
using Engine::Vector3;

constexpr float Ceiling = 6;
constexpr float Margin = 1; // Floor beyond the outline.
constexpr float BallRadius = Engine::PhysicsWorld::BallRadius;

struct Place
{
    float m_x = 0;
    float m_z = 0;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("x", m_x);
        archive.Field("z", m_z);
    }
    Vector3 At(float y) const { return {m_x, y, m_z}; }
};

struct PlacedObject
{
    LevelObject m_type = LevelObject::Ground;
    Place m_place;
    float m_width = 0;
    float m_depth = 0;
    float m_turn = 0;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("type", m_type);
        m_place.Visit(archive);
        archive.Field("width", m_width);
        archive.Field("depth", m_depth);
        archive.Field("turn", m_turn);
    }
};

struct CameraArea
{
    Place m_place;
    float m_width = 0;
    float m_depth = 0;
    Place m_focus;

    void Visit(Engine::Archive& archive)
    {
        m_place.Visit(archive);
        archive.Require("width", m_width);
        archive.Require("depth", m_depth);
        archive.Require("focus", m_focus);
    }
};

struct LevelFile
{
    std::vector<Place> m_outline;
    Place m_goal;
    std::vector<Place> m_starts;
    std::vector<PlacedObject> m_objects;
    std::vector<CameraArea> m_cameraZones;

    void Visit(Engine::Archive& archive)
    {
        archive.Require("outline", m_outline);
        archive.Require("goal", m_goal);
        archive.Require("starts", m_starts);
        archive.Require("objects", m_objects);
        archive.Require("cameraZones", m_cameraZones);
    }
};

[[noreturn]] void Fail(std::string_view field, std::size_t index, std::string_view reason)
{
    throw std::invalid_argument(Engine::Format("{0}[{1}]: {2}", field, index, reason));
}

void Check(const LevelFile& file)
{
    if (file.m_outline.size() < 3)
        throw std::invalid_argument("outline: it encloses nothing");
    if (file.m_starts.size() != Level::StartCount)
        throw std::invalid_argument("starts: there must be one for each player");
    for (std::size_t i = 0; i < file.m_starts.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            if (Engine::Distance(file.m_starts[i].At(0), file.m_starts[j].At(0)) <= 2 * BallRadius)
                Fail("starts", i, "the ball would touch another");

    int bumpers = 0;
    for (std::size_t i = 0; i < file.m_objects.size(); ++i)
    {
        const PlacedObject& object = file.m_objects[i];
        if (object.m_width <= 0 || object.m_depth <= 0)
            Fail("objects", i, "it has no size");
        if (object.m_type == LevelObject::Ground || object.m_type == LevelObject::Goal)
            Fail("objects", i, "the level has that already");
        if (object.m_type == LevelObject::Bumper && ++bumpers > Level::MaxBumpers)
            Fail("objects", i, "there are too many bumpers");
    }
}

// Rolling balls would climb walls that have friction.
Collider ColliderOf(LevelObject type)
{
    Collider collider;
    collider.m_layer = int(type);
    collider.m_isTrigger = type >= LevelObject::Water;
    collider.m_friction = type == LevelObject::Ground ? 2.0F : 0;
    collider.m_restitution = type == LevelObject::Ground ? 0.3F : type == LevelObject::Wall ? 0.8F : 1;
    return collider;
}

Collider Slab(const Vector3& min, const Vector3& max)
{
    Collider slab = ColliderOf(LevelObject::Ground);
    slab.m_shape = Engine::BoxCollider{max - min};
    slab.m_position = (min + max) / 2;
    return slab;
}

Collider WallBetween(const Place& from, const Place& to)
{
    Collider wall = ColliderOf(LevelObject::Wall);
    wall.m_shape = Engine::MeshCollider{
        {from.At(-Margin), to.At(-Margin), to.At(Ceiling + Margin), from.At(Ceiling + Margin)}, {{0, 1, 2}, {0, 2, 3}}};
    return wall;
}

Collider ColliderOf(const PlacedObject& object)
{
    constexpr float ZoneHeight = 0.1F;

    Collider collider = ColliderOf(object.m_type);
    const float height = collider.m_isTrigger ? ZoneHeight : Ceiling;
    collider.m_position = object.m_place.At(height / 2);
    collider.m_rotation = Engine::AngleAxis(object.m_turn, Vector3::Up);
    if (object.m_type == LevelObject::Bumper)
        collider.m_shape = Engine::CylinderCollider{object.m_width / 2, height};
    else
        collider.m_shape = Engine::BoxCollider{{object.m_width, height, object.m_depth}};
    return collider;
}

Collider GoalAt(const Place& place)
{
    Collider goal = ColliderOf(LevelObject::Goal);
    goal.m_shape = Engine::CylinderCollider{0.75F, 0.2F};
    goal.m_position = place.At(0.1F);
    return goal;
}

void Build(Level& level, const LevelFile& file)
{
    const auto add = [&](LevelObject type, Collider collider)
    {
        level.m_objects.push_back(type);
        level.m_colliders.push_back(std::move(collider));
    };
    for (const bool bumpers : {true, false})
        for (const PlacedObject& object : file.m_objects)
            if ((object.m_type == LevelObject::Bumper) == bumpers)
                add(object.m_type, ColliderOf(object));
    for (std::size_t i = 0; i < file.m_outline.size(); ++i)
        add(LevelObject::Wall, WallBetween(file.m_outline[i], file.m_outline[(i + 1) % file.m_outline.size()]));

    // One slab each for floor and ceiling: a ball that rolls from one slab to the next would seem to bounce.
    const auto [left, right] = std::ranges::minmax(file.m_outline | std::views::transform(&Place::m_x));
    const auto [near, far] = std::ranges::minmax(file.m_outline | std::views::transform(&Place::m_z));
    const Vector3 min{left - Margin, 0, near - Margin};
    const Vector3 max{right + Margin, 0, far + Margin};
    add(LevelObject::Ground, Slab(min - Vector3::Up, max));
    add(LevelObject::Ground, Slab(min + Ceiling * Vector3::Up, max + (Ceiling + Margin) * Vector3::Up));
    add(LevelObject::Goal, GoalAt(file.m_goal));

    level.m_collision = std::make_shared<Engine::PhysicsLevel>(level.m_colliders);
    for (const Place& corner : file.m_outline)
        level.m_outline.push_back(corner.At(0));
    for (const CameraArea& area : file.m_cameraZones)
    {
        const Vector3 half{area.m_width / 2, 0, area.m_depth / 2};
        const Vector3 middle = area.m_place.At(0);
        level.m_cameraZones.push_back({{middle - half, middle + half}, area.m_focus.At(0)});
    }
    level.m_goal = file.m_goal.At(0);
    for (int slot = 0; slot < Level::StartCount; ++slot)
        level.m_startPositions[std::size_t(slot)] = file.m_starts[std::size_t(slot)].At(BallRadius);
}

} // namespace

bool Level::CameraZone::Contains(const Vector3& place) const
{
    return place.x >= m_area.m_min.x && place.x <= m_area.m_max.x && place.z >= m_area.m_min.z &&
           place.z <= m_area.m_max.z;
}

const Level::CameraZone* Level::FindCameraZone(const Vector3& place) const
{
    const auto zone =
        std::ranges::find_if(m_cameraZones, [&](const CameraZone& candidate) { return candidate.Contains(place); });
    return zone != m_cameraZones.end() ? &*zone : nullptr;
}

Level Level::Load(std::string id, int node)
{
    Level level;
    LoadContentFile(
        LevelData::FileOf(id, node),
        [&level](const Engine::JsonValue& data)
        {
            const auto file = Engine::FromJson<LevelFile>(data);
            Check(file);
            Build(level, file);
            Engine::JsonValue understood = Engine::ToJson(file);
            level.m_source = Engine::JSON::Serialise(understood);
            return understood;
        });
    level.m_id = std::move(id);
    level.m_node = node;
    return level;
}

} // namespace Game
