/*
 * Turns colliders into shapes in world space once and answers ray and sphere queries on them. The
 * constructor runs a Placer over each collider, which appends one shape for a box or cylinder and
 * up to one per triangle for a mesh, then builds the tree. Each shape carries the index of its
 * collider, by which queries find its layer. They ask the tree for shapes near a box and then test
 * those one by one.
 */
#include "engine/physics/PhysicsLevel.h"

#include <stdexcept>

namespace Engine
{

namespace
{
// Appends a collider's shapes as they stand in the world.
class Placer
{
public:
    Placer(const Collider& collider, int index, std::vector<LevelShape>& shapes)
        : m_collider(collider),
          m_index(index),
          m_shapes(shapes)
    {
    }

    void operator()(const BoxCollider& box) const
    {
        const Quaternion& turn = m_collider.m_rotation;
        Add(BoxShape{
            m_collider.m_position,
            {turn * Vector3::Right, turn * Vector3::Up, turn * Vector3::Forward},
            Scale(box.m_size, m_scale) / 2});
    }

    void operator()(const CylinderCollider& cylinder) const
    {
        // With scale (2, 3, 1), radius 0.5 and height 2 become radius 1, by the larger of x and z,
        // and half height 3.
        Add(CylinderShape{
            m_collider.m_position, m_collider.m_rotation * Vector3::Up,
            cylinder.m_radius * std::max(m_scale.x, m_scale.z), cylinder.m_height * m_scale.y / 2});
    }

    void operator()(const MeshCollider& mesh) const
    {
        if (m_collider.m_isTrigger)
            throw std::invalid_argument("A mesh can't be a trigger");
        for (const auto& [a, b, c] : mesh.m_triangles)
        {
            const std::array corners{
                Place(mesh.m_vertices.at(a)), Place(mesh.m_vertices.at(b)), Place(mesh.m_vertices.at(c))};
            // Taken from the placed corners, so uneven scaling doesn't tilt it. A triangle without
            // area has no normal and is left out.
            const Vector3 normal = Normalised(Cross(corners[1] - corners[0], corners[2] - corners[0]));
            if (normal != Vector3::Zero)
                Add(TriangleShape{corners, normal});
        }
    }

private:
    Vector3 Place(const Vector3& vertex) const
    {
        return m_collider.m_position + m_collider.m_rotation * Scale(vertex, m_collider.m_scale);
    }
    void Add(const Shape& shape) const
    {
        m_shapes.push_back({shape, m_index, m_collider.m_isTrigger, BoundsOf(shape)});
    }

    const Collider& m_collider;
    // Sizes need factors that aren't negative, while mesh vertices use the signed scale and are
    // mirrored by it. m_collider must stay declared above this, which reads it during
    // construction.
    const Vector3 m_scale{
        std::abs(m_collider.m_scale.x), std::abs(m_collider.m_scale.y), std::abs(m_collider.m_scale.z)};
    const int m_index;
    std::vector<LevelShape>& m_shapes;
};
} // namespace

PhysicsLevel::PhysicsLevel(std::span<const Collider> colliders)
{
    std::vector<LevelShape> shapes;
    for (const Collider& collider : colliders)
    {
        // The size before the push is this collider's index. It equals the place in the span, even
        // after a mesh that added many shapes or none.
        std::visit(Placer(collider, int(m_materials.size()), shapes), collider.m_shape);
        m_materials.push_back({collider.m_friction, collider.m_restitution, collider.m_layer, collider.m_isTrigger});
    }
    m_shapes = ShapeTree(std::move(shapes));
}

std::optional<PhysicsLevel::Hit>
PhysicsLevel::RayCast(const Vector3& origin, const Vector3& direction, float length, std::uint32_t layers) const
{
    constexpr float Thickness = 5e-4F; // Without any, rounding would let it through faces.

    const Vector3 way = Normalised(direction);
    const Vector3 end = origin + length * way;
    std::optional<Hit> first;
    m_shapes.ForEach(
        Join({origin, origin}, {end, end}),
        [&](int index)
        {
            const LevelShape& shape = m_shapes[index];
            // The shift binds tighter than the &: a mask of 8 lets layer 3 through, since 8 >> 3 &
            // 1 is 1.
            if (shape.m_isTrigger || !(layers >> MaterialOf(shape.m_collider).m_layer & 1))
                return;
            // As way has length 1, the time of touch is a distance. The nearest hit so far limits
            // the search in later shapes.
            const auto touch = FindTouch(
                origin, way, Thickness, first ? first->m_distance : length,
                [&](const Vector3& point) { return FindNearest(shape.m_shape, point); });
            if (touch && (!first || touch->m_time < first->m_distance))
                first = Hit{shape.m_collider, touch->m_time, touch->m_normal};
        });
    return first;
}

bool PhysicsLevel::IsTouched(const Vector3& centre, float radius, std::uint32_t layers) const
{
    const Vector3 reach = (radius + TouchDistance) * Vector3::One;
    bool isTouched = false;
    m_shapes.ForEach(
        {centre - reach, centre + reach},
        [&](int index)
        {
            const LevelShape& shape = m_shapes[index];
            // Triggers count here, unlike in RayCast. The box asked of the tree reaches beyond the
            // sphere at its corners, so the distance still has to be tested.
            if (layers >> MaterialOf(shape.m_collider).m_layer & 1)
                isTouched |= FindNearest(shape.m_shape, centre).m_distance <= reach.x;
        });
    return isTouched;
}

} // namespace Engine
