#pragma once

#include "engine/maths/Vector.h"

namespace Engine
{

// A rotation. The product a * b turns by b first, then by a.
struct Quaternion
{
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    constexpr bool operator==(const Quaternion&) const = default;
    static const Quaternion Identity;
};

inline constexpr Quaternion Quaternion::Identity{0, 0, 0, 1};

constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b)
{
    return {
        a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
        a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

constexpr Vector3 operator*(const Quaternion& q, const Vector3& v)
{
    const Vector3 axis{q.x, q.y, q.z};
    const Vector3 t = 2.0F * Cross(axis, v);
    return v + q.w * t + Cross(axis, t);
}

constexpr float Dot(const Quaternion& a, const Quaternion& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

// The inverse of a unit rotation.
constexpr Quaternion Inverse(const Quaternion& q)
{
    return {-q.x, -q.y, -q.z, q.w};
}

inline Quaternion Normalised(const Quaternion& q)
{
    const float length = std::sqrt(Dot(q, q));
    if (length < 1e-6F)
        return Quaternion::Identity;
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

Quaternion AngleAxis(float degrees, const Vector3& axis);

// Turns about z, then x, then y, in degrees.
Quaternion FromEuler(const Vector3& degrees);

// The rotation whose forward points along a direction, its up as near to `up` as that allows.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up);
Quaternion Slerp(const Quaternion& from, const Quaternion& to, float t);

} // namespace Engine
