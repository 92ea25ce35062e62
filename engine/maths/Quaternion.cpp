#include "engine/maths/Quaternion.h"

#include <algorithm>
#include <numbers>

namespace Engine
{

namespace
{
struct SineAndCosine
{
    double m_sine;
    double m_cosine;
};

// The C library's differ in the last bit from one machine to another, and levels are built with these.
SineAndCosine Turn(double degrees)
{
    const double quarters = std::nearbyint(degrees / 90);
    const double angle = (degrees - 90 * quarters) * (std::numbers::pi / 180);
    const double square = angle * angle;

    // The series' next terms are below what a float holds.
    SineAndCosine turn{angle, 1};
    double term = angle;
    for (int i = 2; i <= 12; i += 2)
        turn.m_sine += term *= -square / (i * (i + 1));
    term = 1;
    for (int i = 1; i <= 13; i += 2)
        turn.m_cosine += term *= -square / (i * (i + 1));

    for (int quarter = int(std::fmod(quarters, 4) + 4) % 4; quarter > 0; --quarter)
        turn = {turn.m_cosine, -turn.m_sine};
    return turn;
}
} // namespace

Quaternion AngleAxis(float degrees, const Vector3& axis)
{
    const SineAndCosine half = Turn(double(degrees) / 2);
    const Vector3 v = Normalised(axis) * float(half.m_sine);
    return {v.x, v.y, v.z, float(half.m_cosine)};
}

Quaternion FromEuler(const Vector3& degrees)
{
    return AngleAxis(degrees.y, Vector3::Up) * AngleAxis(degrees.x, Vector3::Right) *
           AngleAxis(degrees.z, Vector3::Forward);
}

Quaternion LookRotation(const Vector3& forward, const Vector3& up)
{
    const Vector3 z = Normalised(forward);
    if (z == Vector3::Zero)
        return Quaternion::Identity;
    Vector3 x = Normalised(Cross(up, z));
    if (x == Vector3::Zero) // Looking along up: any right angle serves.
        x = Normalised(Cross(std::abs(z.y) > 0.9F ? Vector3::Forward : Vector3::Up, z));
    const Vector3 y = Cross(z, x);

    // From the rotation matrix with columns x, y, z; the largest component is found first, for precision.
    const float trace = x.x + y.y + z.z;
    if (trace > 0)
    {
        const float s = std::sqrt(trace + 1) * 2;
        return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    }
    if (x.x > y.y && x.x > z.z)
    {
        const float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        return {s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    }
    if (y.y > z.z)
    {
        const float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        return {(y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s};
    }
    const float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
    return {(z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s};
}

Quaternion Slerp(const Quaternion& from, const Quaternion& to, float t)
{
    t = std::clamp(t, 0.0F, 1.0F);
    const float dot = Dot(from, to);
    const float sign = dot < 0 ? -1.0F : 1.0F; // The shorter way round.
    float a = 1 - t;
    float b = t;
    if (std::abs(dot) < 0.9995F)
    {
        const float angle = std::acos(std::abs(dot));
        a = std::sin(a * angle) / std::sin(angle);
        b = std::sin(b * angle) / std::sin(angle);
    }
    b *= sign;
    return Normalised(
        Quaternion{a * from.x + b * to.x, a * from.y + b * to.y, a * from.z + b * to.z, a * from.w + b * to.w});
}

} // namespace Engine
