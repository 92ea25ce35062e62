#pragma once

#include "engine/physics/PhysicsWorld.h"
#include "engine/text/EnumNames.h"

#include <memory>
#include <string>

namespace Game
{

// What a ball can come upon. The last four stop nothing: they notice who is inside.
enum class LevelObject : int
{
    Ground = 0,
    Wall = 1,
    Bumper = 2,
    Water = 3,
    Dirt = 4,
    Ice = 5,
    Goal = 6
};
constexpr auto EnumNames(LevelObject)
{
    return Engine::NamesBetween<LevelObject::Ground, LevelObject::Goal>();
}

// For rays: what balls bounce off, from the walls up to the water.
constexpr std::uint32_t SolidLayers = (1U << int(LevelObject::Water)) - (1U << int(LevelObject::Wall));

// One node of a level as the match is simulated on it, whole and apart from what is drawn. Its file outlines the
// closed field and places things on it:
//
//     {
//         "outline": [{"x": -20, "z": -6}, {"x": 20, "z": -6}, {"x": 20, "z": 6}, {"x": -20, "z": 6}],
//         "goal": {"x": 17, "z": 0},
//         "starts": [{"x": -18, "z": -3}, ...],
//         "objects": [{"type": "Bumper", "x": 5, "z": 2, "width": 2, "depth": 2, "turn": 0}, ...],
//         "cameraZones": [{"x": 0, "z": 0, "width": 40, "depth": 12, "focus": {"x": 200, "z": 0}}, ...]
//     }
//
// Lengths are in units, turns in degrees about the upright. The floor's top is at y = 0. Bumpers are round.
struct Level
{
    static constexpr int StartCount = Engine::PhysicsWorld::BallCount;
    static constexpr int MaxBumpers = 8;

    // From the application's assets. A file that can't be used is a ContentError, which names the field at fault.
    static Level Load(std::string id, int node);

    // While the player's ball is there, their camera looks to that place, not straight to the hole.
    struct CameraZone
    {
        bool Contains(const Engine::Vector3& place) const;

        Engine::Bounds m_area; // Whatever the height.
        Engine::Vector3 m_focus;
    };
    // None outside of all.
    const CameraZone* FindCameraZone(const Engine::Vector3& place) const;

    std::string m_id;
    int m_node = -1;
    std::string m_source;                   // What the file says, as one line.
    std::vector<Engine::Vector3> m_outline; // The corners, in their order.
    Engine::Vector3 m_goal;
    std::array<Engine::Vector3, StartCount> m_startPositions{};

    // By collider: bumpers come first.
    std::vector<LevelObject> m_objects;
    std::vector<Engine::Collider> m_colliders;
    std::vector<CameraZone> m_cameraZones;
    std::shared_ptr<const Engine::PhysicsLevel> m_collision = std::make_shared<Engine::PhysicsLevel>();
};

} // namespace Game
