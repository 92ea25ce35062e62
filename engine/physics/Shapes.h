#pragma once

#include "engine/maths/Vector.h"

#include <algorithm>
#include <array>
#include <optional>
#include <variant>

namespace Engine
{

// How far a point is from a shape, negative inside it, and the way out.
struct Nearest
{
    float m_distance;
    Vector3 m_outward;
};

struct Bounds
{
    Vector3 m_min;
    Vector3 m_max;
};

// Without branches: none of the comparisons alone is easy to predict.
inline bool Overlap(const Bounds& a, const Bounds& b)
{
    return (a.m_min.x <= b.m_max.x) & (a.m_max.x >= b.m_min.x) & (a.m_min.y <= b.m_max.y) & (a.m_max.y >= b.m_min.y) &
           (a.m_min.z <= b.m_max.z) & (a.m_max.z >= b.m_min.z);
}

inline bool Contains(const Bounds& outer, const Bounds& inner)
{
    return (outer.m_min.x <= inner.m_min.x) & (outer.m_max.x >= inner.m_max.x) & (outer.m_min.y <= inner.m_min.y) &
           (outer.m_max.y >= inner.m_max.y) & (outer.m_min.z <= inner.m_min.z) & (outer.m_max.z >= inner.m_max.z);
}

inline Bounds Join(const Bounds& a, const Bounds& b)
{
    return {
        {std::min(a.m_min.x, b.m_min.x), std::min(a.m_min.y, b.m_min.y), std::min(a.m_min.z, b.m_min.z)},
        {std::max(a.m_max.x, b.m_max.x), std::max(a.m_max.y, b.m_max.y), std::max(a.m_max.z, b.m_max.z)}};
}

// Convex solids in world space. Their axes are unit vectors at right angles.
struct BoxShape
{
    Vector3 m_centre;
    std::array<Vector3, 3> m_axes;
    Vector3 m_half;
};

struct CylinderShape
{
    Vector3 m_centre;
    Vector3 m_axis;
    float m_radius;
    float m_halfHeight;
};

// Solid from both sides, without thickness.
struct TriangleShape
{
    std::array<Vector3, 3> m_corners;
    Vector3 m_normal;
};

using Shape = std::variant<BoxShape, CylinderShape, TriangleShape>;

Bounds BoundsOf(const Shape& shape);

// Edges count as a hair further away than they are. So a ball on a floor of adjoining faces feels only the face
// below it, and no seam trips it up.
Nearest FindNearest(const Shape& shape, const Vector3& point);

struct Touch
{
    float m_time;
    float m_gap;
    Vector3 m_normal;
};

// Surfaces this close touch.
inline constexpr float TouchDistance = 1e-4F;

// When a ball that moves on steadily touches a convex shape, or is stuck in it. `nearest` gives the shape's Nearest
// for a centre of the ball. The distance to a convex shape is a convex function of time, so Newton's steps close in on
// the touch from before and never jump past it.
template<class Function>
std::optional<Touch>
FindTouch(const Vector3& centre, const Vector3& velocity, float radius, float duration, const Function& nearest)
{
    constexpr float Parting = 1e-4F; // Rounding leaves about so much speed towards a surface that is slid along.
    constexpr int MaxSteps = 20;

    Touch touch{};
    for (int i = 0; i < MaxSteps; ++i)
    {
        const Nearest found = nearest(centre + touch.m_time * velocity);
        touch.m_gap = found.m_distance - radius;
        touch.m_normal = found.m_outward;
        if (touch.m_gap < -TouchDistance)
            return touch;
        const float approach = -Dot(velocity, found.m_outward);
        if (approach < Parting || touch.m_gap - approach * (duration - touch.m_time) > TouchDistance)
            return std::nullopt;
        if (touch.m_gap <= TouchDistance)
            return touch;
        touch.m_time = std::min(touch.m_time + touch.m_gap / approach, duration);
    }
    return touch;
}

} // namespace Engine
