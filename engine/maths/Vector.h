#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Engine
{

struct Vector2
{
    float x = 0;
    float y = 0;

    constexpr bool operator==(const Vector2&) const = default;
    // 0 across, 1 up.
    constexpr float& operator[](int axis) { return axis == 0 ? x : y; }
    constexpr float operator[](int axis) const { return axis == 0 ? x : y; }
    constexpr Vector2& operator+=(Vector2 v) { return *this = {x + v.x, y + v.y}; }
    constexpr Vector2& operator-=(Vector2 v) { return *this = {x - v.x, y - v.y}; }
    constexpr Vector2& operator*=(float s) { return *this = {x * s, y * s}; }
};

constexpr Vector2 operator-(Vector2 v)
{
    return {-v.x, -v.y};
}
constexpr Vector2 operator+(Vector2 a, Vector2 b)
{
    return a += b;
}
constexpr Vector2 operator-(Vector2 a, Vector2 b)
{
    return a -= b;
}
constexpr Vector2 operator*(Vector2 v, float s)
{
    return v *= s;
}
constexpr Vector2 operator*(float s, Vector2 v)
{
    return v *= s;
}
constexpr Vector2 operator/(Vector2 v, float s)
{
    return {v.x / s, v.y / s};
}
constexpr float Dot(Vector2 a, Vector2 b)
{
    return a.x * b.x + a.y * b.y;
}
inline float Length(Vector2 v)
{
    return std::sqrt(Dot(v, v));
}

// y is up; right, up and forward are +x, +y and +z.
struct Vector3
{
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr bool operator==(const Vector3&) const = default;
    constexpr Vector3& operator+=(const Vector3& v) { return *this = {x + v.x, y + v.y, z + v.z}; }
    constexpr Vector3& operator-=(const Vector3& v) { return *this = {x - v.x, y - v.y, z - v.z}; }
    constexpr Vector3& operator*=(float s) { return *this = {x * s, y * s, z * s}; }

    static const Vector3 Zero;
    static const Vector3 One;
    static const Vector3 Up;
    static const Vector3 Forward;
    static const Vector3 Right;
};

inline constexpr Vector3 Vector3::Zero{0, 0, 0};
inline constexpr Vector3 Vector3::One{1, 1, 1};
inline constexpr Vector3 Vector3::Up{0, 1, 0};
inline constexpr Vector3 Vector3::Forward{0, 0, 1};
inline constexpr Vector3 Vector3::Right{1, 0, 0};

constexpr Vector3 operator-(const Vector3& v)
{
    return {-v.x, -v.y, -v.z};
}
constexpr Vector3 operator+(Vector3 a, const Vector3& b)
{
    return a += b;
}
constexpr Vector3 operator-(Vector3 a, const Vector3& b)
{
    return a -= b;
}
constexpr Vector3 operator*(Vector3 v, float s)
{
    return v *= s;
}
constexpr Vector3 operator*(float s, Vector3 v)
{
    return v *= s;
}
constexpr Vector3 operator/(const Vector3& v, float s)
{
    return {v.x / s, v.y / s, v.z / s};
}
constexpr float Dot(const Vector3& a, const Vector3& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr Vector3 Cross(const Vector3& a, const Vector3& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// Component by component.
constexpr Vector3 Scale(const Vector3& a, const Vector3& b)
{
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
inline float Length(const Vector3& v)
{
    return std::sqrt(Dot(v, v));
}
inline float Distance(const Vector3& a, const Vector3& b)
{
    return Length(a - b);
}

// Zero for a vector too short to have a direction.
inline Vector3 Normalised(const Vector3& v)
{
    const float length = Length(v);
    return length > 1e-5F ? v / length : Vector3::Zero;
}

// Where it stands for a rectangle, from its lower left (x, y) to its upper right corner (z, w).
struct Vector4
{
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 0;

    constexpr bool operator==(const Vector4&) const = default;
};

constexpr Vector4 operator+(const Vector4& a, const Vector4& b)
{
    return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}
constexpr Vector4 operator*(const Vector4& v, float s)
{
    return {v.x * s, v.y * s, v.z * s, v.w * s};
}

constexpr float Lerp(float a, float b, float t)
{
    return a + (b - a) * t;
}
constexpr Vector2 Lerp(Vector2 a, Vector2 b, float t)
{
    return a + (b - a) * t;
}
constexpr Vector3 Lerp(const Vector3& a, const Vector3& b, float t)
{
    return a + (b - a) * t;
}

struct Rect
{
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    constexpr bool operator==(const Rect&) const = default;
    constexpr float XMax() const { return x + width; }
    constexpr float YMax() const { return y + height; }
    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Size() const { return {width, height}; }
    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.x < XMax() && p.y >= y && p.y < YMax(); }
};

struct Colour
{
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    constexpr bool operator==(const Colour&) const = default;
};

constexpr Colour operator*(const Colour& a, const Colour& b)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}
constexpr Colour Lerp(const Colour& a, const Colour& b, float t)
{
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// A colour in the four bytes that a vertex has for it.
struct Colour32
{
    std::uint8_t r = 255;
    std::uint8_t g = 255;
    std::uint8_t b = 255;
    std::uint8_t a = 255;

    constexpr bool operator==(const Colour32&) const = default;
};

// Each channel to the nearest byte, halves to the even one.
inline Colour32 ToColour32(const Colour& colour)
{
    const auto byte = [](float channel) { return std::uint8_t(std::lrint(std::clamp(channel, 0.0F, 1.0F) * 255)); };
    return {byte(colour.r), byte(colour.g), byte(colour.b), byte(colour.a)};
}
constexpr Colour ToColour(Colour32 colour)
{
    return {float(colour.r) / 255, float(colour.g) / 255, float(colour.b) / 255, float(colour.a) / 255};
}

} // namespace Engine
