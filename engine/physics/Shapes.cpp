/*
 * Measures how far a point is from a box, cylinder or triangle and which way leads out, and finds
 * the upright bounds of each. Boxes and cylinders become slabs and share one rule, with negative
 * distances inside; a triangle has two sides and no inside. The public functions pick the overload
 * for the kind of shape held.
 */
#include "engine/physics/Shapes.h"

namespace Engine
{

namespace
{
// Added to distances from edges and corners, so that a face just as near wins. A ball on a flat
// mesh thus meets the face under it before the edges of the triangles beside it.
constexpr float EdgeSlack = 2 * TouchDistance;

// One pair of opposite faces: how far the point is beyond the nearer one.
struct Slab
{
    float m_distance;
    Vector3 m_outward;
};

// The axis must have length 1. With half 1, a point at -3 is 2 beyond the face on the negative
// side, and one at 0.25 has -0.75, being inside.
Slab MakeSlab(const Vector3& offset, const Vector3& axis, float half)
{
    const float along = Dot(offset, axis);
    return along < 0 ? Slab{-along - half, -axis} : Slab{along - half, axis};
}

// Boxes and cylinders are what slabs at right angles have in common.
template<std::size_t Count>
Nearest NearestOfSlabs(const std::array<Slab, Count>& slabs)
{
    const Slab* widest = &slabs[0];
    int beyond = 0;
    for (const Slab& slab : slabs)
    {
        beyond += slab.m_distance > 0;
        if (slab.m_distance > widest->m_distance)
            widest = &slab;
    }
    // Beyond one slab at most, a face is nearest. Inside, the largest distance is the shortest way
    // out: of -0.2, -0.5 and -1 it is -0.2.
    if (beyond <= 1)
        return {widest->m_distance, widest->m_outward};

    // Next to an edge or corner the ways add up at right angles: 3 and 4 beyond give 5. Two are
    // above 0 here, so the length can't be 0.
    Vector3 offset;
    for (const Slab& slab : slabs)
        offset += std::max(slab.m_distance, 0.0F) * slab.m_outward;
    const float distance = Length(offset);
    return {distance + EdgeSlack, offset / distance};
}

Nearest NearestOf(const BoxShape& box, const Vector3& point)
{
    const Vector3 offset = point - box.m_centre;
    return NearestOfSlabs<3>(
        {MakeSlab(offset, box.m_axes[0], box.m_half.x), MakeSlab(offset, box.m_axes[1], box.m_half.y),
         MakeSlab(offset, box.m_axes[2], box.m_half.z)});
}

Nearest NearestOf(const CylinderShape& cylinder, const Vector3& point)
{
    const Vector3 offset = point - cylinder.m_centre;
    const Vector3 across = offset - Dot(offset, cylinder.m_axis) * cylinder.m_axis;
    const float distance = Length(across);
    const Slab end = MakeSlab(offset, cylinder.m_axis, cylinder.m_halfHeight);
    if (distance == 0) // On the axis all ways to the side are as good, so the way out is the end.
        return {end.m_distance, end.m_outward};
    return NearestOfSlabs<2>({end, {distance - cylinder.m_radius, across / distance}});
}

Nearest NearestOf(const TriangleShape& triangle, const Vector3& point)
{
    Vector3 toEdge;
    // Stays -1 while the point is on the inner side of all three edges, for which the corners must
    // run counter-clockwise around the normal.
    float nearest = -1;
    for (int i = 0; i < 3; ++i)
    {
        const Vector3& start = triangle.m_corners[i];
        const Vector3 edge = triangle.m_corners[(i + 1) % 3] - start;
        const Vector3 offset = point - start;
        if (Dot(Cross(edge, offset), triangle.m_normal) >= 0)
            continue;
        // The clamp keeps to the edge between its corners. An edge must have some length, or this
        // divides by zero.
        const Vector3 fromEdge = offset - std::clamp(Dot(offset, edge) / Dot(edge, edge), 0.0F, 1.0F) * edge;
        const float distance = Length(fromEdge);
        if (nearest < 0 || distance < nearest)
        {
            nearest = distance;
            toEdge = fromEdge;
        }
    }
    // A point right on an edge has 0 and is left to the face, which also avoids dividing by zero.
    if (nearest > 0)
        return {nearest + EdgeSlack, toEdge / nearest};
    const float height = Dot(point - triangle.m_corners[0], triangle.m_normal);
    return height < 0 ? Nearest{-height, -triangle.m_normal} : Nearest{height, triangle.m_normal};
}

Vector3 Absolute(const Vector3& v)
{
    return {std::abs(v.x), std::abs(v.y), std::abs(v.z)};
}

Bounds BoundsOf(const BoxShape& box)
{
    // Each axis adds its share to each direction: halves of 1, turned by 45 degrees, reach 0.707 +
    // 0.707 = 1.414.
    const Vector3 reach = box.m_half.x * Absolute(box.m_axes[0]) + box.m_half.y * Absolute(box.m_axes[1]) +
                          box.m_half.z * Absolute(box.m_axes[2]);
    return {box.m_centre - reach, box.m_centre + reach};
}

Bounds BoundsOf(const CylinderShape& cylinder)
{
    const Vector3& axis = cylinder.m_axis;
    // How far a disc of radius 1 reaches along a direction, given that part of its axis: 1 across
    // the axis, 0 along it. Rounding may take the square above 1, hence the max.
    const auto across = [](float along) { return std::sqrt(std::max(1 - along * along, 0.0F)); };
    const Vector3 reach = cylinder.m_halfHeight * Absolute(axis) +
                          cylinder.m_radius * Vector3{across(axis.x), across(axis.y), across(axis.z)};
    return {cylinder.m_centre - reach, cylinder.m_centre + reach};
}

Bounds BoundsOf(const TriangleShape& triangle)
{
    const auto& [a, b, c] = triangle.m_corners;
    return {
        {std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y}), std::min({a.z, b.z, c.z})},
        {std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y}), std::max({a.z, b.z, c.z})}};
}
} // namespace

Bounds BoundsOf(const Shape& shape)
{
    return std::visit([](const auto& s) { return BoundsOf(s); }, shape);
}

Nearest FindNearest(const Shape& shape, const Vector3& point)
{
    return std::visit([&](const auto& s) { return NearestOf(s, point); }, shape);
}

} // namespace Engine
