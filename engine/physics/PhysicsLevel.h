#pragma once

#include "engine/maths/Quaternion.h"
#include "engine/physics/ShapeTree.h"

namespace Engine
{

struct BoxCollider
{
    Vector3 m_size = Vector3::One;
};

// Stands along y. It stays round: of the scales across, the larger holds.
struct CylinderCollider
{
    float m_radius = 0.5F;
    float m_height = 1;
};

struct MeshCollider
{
    std::vector<Vector3> m_vertices;
    std::vector<std::array<std::uint32_t, 3>> m_triangles;
};

// Something that stands still in a level. A trigger stops nothing, it notices balls; it needs an inside, so a mesh
// can't be one.
struct Collider
{
    std::variant<BoxCollider, CylinderCollider, MeshCollider> m_shape;
    Vector3 m_position;
    Quaternion m_rotation;
    Vector3 m_scale = Vector3::One;

    // Towards balls: 1 restitution gives all speed back. Rolling balls climb walls that have friction.
    float m_friction = 0.5F;
    float m_restitution = 0.5F;
    int m_layer = 0; // 0 to 31
    bool m_isTrigger = false;
};

// The standing geometry of a level, made once and then only read, so that worlds can share it and change levels at
// once. Colliders are known by their index.
class PhysicsLevel
{
public:
    PhysicsLevel() = default;
    explicit PhysicsLevel(std::span<const Collider> colliders);

    struct Material
    {
        float m_friction;
        float m_restitution;
        int m_layer;
        bool m_isTrigger;
    };
    const Material& MaterialOf(int collider) const { return m_materials[collider]; }

    const ShapeTree& Shapes() const { return m_shapes; }

    struct Hit
    {
        int m_collider;
        float m_distance;
        Vector3 m_normal;
    };

    // The first solid on the way, among the layers whose bits are set.
    std::optional<Hit>
    RayCast(const Vector3& origin, const Vector3& direction, float length, std::uint32_t layers = ~0U) const;

    // Whether a ball there would touch anything in those layers, triggers too.
    bool IsTouched(const Vector3& centre, float radius, std::uint32_t layers) const;

private:
    std::vector<Material> m_materials;
    ShapeTree m_shapes;
};

} // namespace Engine
