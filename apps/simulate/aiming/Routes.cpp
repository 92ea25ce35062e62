#include "apps/simulate/aiming/Routes.h"

#include "engine/physics/PhysicsWorld.h"

#include <cmath>
#include <queue>

namespace
{

using Engine::Vector3;

constexpr float CellSize = 0.5F;
constexpr float Room = 1.25F * Engine::PhysicsWorld::BallRadius; // On either side of where a ball rolls.

bool IsObstacle(Game::LevelObject object)
{
    using enum Game::LevelObject;
    return object == Wall || object == Bumper || object == Water;
}

float DistanceToLine(const Vector3& place, const Vector3& from, const Vector3& to)
{
    const Vector3 line = to - from;
    const float along = std::clamp(Engine::Dot(place - from, line) / Engine::Dot(line, line), 0.0F, 1.0F);
    return Engine::Distance(place, from + along * line);
}

bool IsNear(const Vector3& place, const Engine::Collider& collider)
{
    const Vector3 from = Engine::Inverse(collider.m_rotation) * (place - collider.m_position);
    if (const auto* cylinder = std::get_if<Engine::CylinderCollider>(&collider.m_shape))
        return std::hypot(from.x, from.z) < cylinder->m_radius + Room;
    const auto* box = std::get_if<Engine::BoxCollider>(&collider.m_shape); // The outline is none.
    return box && std::abs(from.x) < box->m_size.x / 2 + Room && std::abs(from.z) < box->m_size.z / 2 + Room;
}

bool IsFree(const Game::Level& level, const Vector3& place)
{
    for (std::size_t i = 0; i < level.m_outline.size(); ++i)
        if (DistanceToLine(place, level.m_outline[i], level.m_outline[(i + 1) % level.m_outline.size()]) < Room)
            return false;
    for (std::size_t i = 0; i < level.m_objects.size(); ++i)
        if (IsObstacle(level.m_objects[i]) && IsNear(place, level.m_colliders[i]))
            return false;
    return true;
}

} // namespace

Routes::Routes(const Game::Level& level) : m_hole(level.m_goal), m_corner(level.m_outline.front())
{
    Vector3 end = m_corner;
    for (const Vector3& place : level.m_outline)
    {
        m_corner = {std::min(m_corner.x, place.x), 0, std::min(m_corner.z, place.z)};
        end = {std::max(end.x, place.x), 0, std::max(end.z, place.z)};
    }
    m_width = int((end.x - m_corner.x) / CellSize) + 1;
    m_cells.resize(std::size_t(m_width) * std::size_t((end.z - m_corner.z) / CellSize + 1));
    for (int cell = 0; cell < int(m_cells.size()); ++cell)
        m_cells[std::size_t(cell)].m_isFree = IsFree(level, PlaceOf(cell));
    MeasureDistances();
}

Vector3 Routes::FindTarget(const Vector3& from) const
{
    if (CanRoll(from, m_hole))
        return m_hole;
    int target = FindNearestWithWay(from);
    for (int cell = target; cell >= 0; cell = m_cells[std::size_t(cell)].m_next)
        if (CanRoll(from, PlaceOf(cell)))
            target = cell;
    return PlaceOf(target);
}

float Routes::WayToHole(const Vector3& from) const
{
    return CellSize * m_cells[std::size_t(FindNearestWithWay(from))].m_distance;
}

int Routes::CellAt(const Vector3& place) const
{
    return int((place.z - m_corner.z) / CellSize) * m_width + int((place.x - m_corner.x) / CellSize);
}

Vector3 Routes::PlaceOf(int cell) const
{
    return m_corner + CellSize * Vector3{float(cell % m_width) + 0.5F, 0, float(cell / m_width) + 0.5F};
}

// The outline's cells, which are not free, keep the search inside.
void Routes::MeasureDistances()
{
    using Candidate = std::pair<float, int>;
    std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> next;
    const int hole = CellAt(m_hole);
    m_cells[std::size_t(hole)].m_distance = 0;
    next.emplace(0.0F, hole);
    while (!next.empty())
    {
        const auto [distance, cell] = next.top();
        next.pop();
        if (distance > m_cells[std::size_t(cell)].m_distance)
            continue;
        for (const int side : {-1, 0, 1})
            for (const int ahead : {-1, 0, 1})
            {
                const int neighbour = cell + ahead * m_width + side;
                Cell& other = m_cells[std::size_t(neighbour)];
                const float length = distance + std::hypot(float(side), float(ahead));
                if (!other.m_isFree || length >= other.m_distance)
                    continue;
                other.m_distance = length;
                other.m_next = cell;
                next.emplace(length, neighbour);
            }
    }
}

int Routes::FindNearestWithWay(const Vector3& place) const
{
    int nearest = CellAt(m_hole);
    for (int cell = 0; cell < int(m_cells.size()); ++cell)
        if (std::isfinite(m_cells[std::size_t(cell)].m_distance) &&
            Engine::Distance(PlaceOf(cell), place) < Engine::Distance(PlaceOf(nearest), place))
            nearest = cell;
    return nearest;
}

bool Routes::CanRoll(const Vector3& from, const Vector3& to) const
{
    constexpr float Start = 1.5F; // The ball may lie at a wall.

    const Vector3 way{to.x - from.x, 0, to.z - from.z};
    const float length = Engine::Length(way);
    for (float rolled = Start; rolled < length; rolled += CellSize / 2)
        if (!m_cells[std::size_t(CellAt(from + rolled / length * way))].m_isFree)
            return false;
    return true;
}
