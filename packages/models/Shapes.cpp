#include "packages/models/Shapes.h"

#include "engine/maths/Quaternion.h"

#include <numbers>
#include <numeric>

namespace Models
{

using namespace Engine;

namespace
{

constexpr float Pi = std::numbers::pi_v<float>;

float TurnAt(const Vector3& a, const Vector3& b, const Vector3& c)
{
    return (b.x - a.x) * (c.z - b.z) - (b.z - a.z) * (c.x - b.x); // Above 0 to the left, as seen from above.
}

float Area(std::span<const Vector3> corners)
{
    float area = 0;
    for (std::size_t i = 0; i < corners.size(); ++i)
    {
        const Vector3& next = corners[(i + 1) % corners.size()];
        area += (corners[i].x * next.z - next.x * corners[i].z) / 2;
    }
    return area;
}

std::vector<Vector3> InOrder(std::span<const Vector3> corners, bool isCounterClockwise)
{
    std::vector<Vector3> ordered(corners.begin(), corners.end());
    if ((Area(corners) > 0) != isCounterClockwise)
        std::ranges::reverse(ordered);
    return ordered;
}

// To the right of the way from a to b.
Vector3 OutwardOf(const Vector3& a, const Vector3& b)
{
    const Vector3 way = Normalised(b - a);
    return {way.z, 0, -way.x};
}

GroundPlan Follow(const std::vector<Vector3>& corners, int cornerSteps)
{
    constexpr float SmallTurn = 0.05F;

    GroundPlan plan;
    for (std::size_t i = 0; i < corners.size(); ++i)
    {
        const Vector3& corner = corners[i];
        const Vector3 before = OutwardOf(corners[(i + corners.size() - 1) % corners.size()], corner);
        const Vector3 after = OutwardOf(corner, corners[(i + 1) % corners.size()]);
        const float turn = std::atan2(before.x * after.z - before.z * after.x, Dot(before, after));
        if (turn < SmallTurn)
        {
            plan.m_points.push_back({corner, (before + after) / (1 + Dot(before, after))});
            continue;
        }
        for (int step = 0; step <= cornerSteps; ++step)
            plan.m_points.push_back(
                {corner, AngleAxis(-turn * 180 / Pi * float(step) / float(cornerSteps), Vector3::Up) * before});
    }
    return plan;
}

} // namespace

GroundPlan GroundPlan::Round(int sides)
{
    GroundPlan plan;
    for (int i = 0; i < sides; ++i)
    {
        const float angle = 2 * Pi * float(i) / float(sides);
        plan.m_points.push_back({{}, {std::cos(angle), 0, std::sin(angle)}});
    }
    return plan;
}

GroundPlan GroundPlan::Around(std::span<const Vector3> corners, int cornerSteps)
{
    return Follow(InOrder(corners, true), cornerSteps);
}

GroundPlan GroundPlan::Within(std::span<const Vector3> corners, int cornerSteps)
{
    return Follow(InOrder(corners, false), cornerSteps);
}

std::vector<Vector3> GroundPlan::At(float outward, float height) const
{
    std::vector<Vector3> ring;
    for (const Point& point : m_points)
        ring.push_back(point.m_place + outward * point.m_outward + height * Vector3::Up);
    return ring;
}

std::vector<Ring> Raise(const GroundPlan& plan, std::span<const Step> steps)
{
    std::vector<Ring> rings;
    for (const Step& step : steps)
        rings.push_back({plan.At(step.m_outward, step.m_height), step.m_paint});
    return rings;
}

void AddRoundEdge(std::vector<Step>& steps, float outward, float top, float radius, const Paint& paint, int pieces)
{
    for (int i = 0; i <= pieces; ++i)
    {
        const float angle = Pi / 2 * float(i) / float(pieces);
        steps.push_back(
            {outward - radius + radius * std::cos(angle), top - std::abs(radius) * (1 - std::sin(angle)), paint});
    }
}

std::vector<Step> Sphere(float radius, int pieces, const Paint& paint)
{
    std::vector<Step> steps;
    for (int i = 0; i <= pieces; ++i)
    {
        const float angle = Pi * float(i) / float(pieces);
        steps.push_back({radius * std::sin(angle), -radius * std::cos(angle), paint});
    }
    return steps;
}

std::vector<Ring> Tube(std::span<const Vector3> path, std::span<const Vector2> widths, int sides, const Paint& paint)
{
    std::vector<Ring> rings;
    Vector3 side = Vector3::Right;
    for (std::size_t i = 0; i < path.size(); ++i)
    {
        const Vector3 way = Normalised(path[std::min(i + 1, path.size() - 1)] - path[i > 0 ? i - 1 : 0]);
        Vector3 flat = side - Dot(side, way) * way; // Keeps the tube from twisting.
        side = Length(flat) > 0.1F ? Normalised(flat) : Normalised(Cross(way, Vector3::Forward));
        const Vector3 across = Cross(way, side);
        Ring ring{{}, paint};
        for (int j = 0; j < sides; ++j)
        {
            const float angle = 2 * Pi * float(j) / float(sides);
            ring.m_points.push_back(
                path[i] + widths[i].x * std::cos(angle) * side + widths[i].y * std::sin(angle) * across);
        }
        rings.push_back(std::move(ring));
    }
    return rings;
}

Bounds Surround(std::span<const Vector3> points)
{
    Bounds bounds{points.front(), points.front()};
    for (const Vector3& point : points)
        bounds = Join(bounds, {point, point});
    return bounds;
}

// Cuts off one corner after the other that has nothing in its triangle.
std::vector<std::array<std::uint32_t, 3>> Fill(std::span<const Vector3> corners)
{
    std::vector<std::uint32_t> left(corners.size());
    std::iota(left.begin(), left.end(), 0U);
    if (Area(corners) < 0)
        std::ranges::reverse(left);

    std::vector<std::array<std::uint32_t, 3>> triangles;
    const auto isEar = [&](std::size_t i)
    {
        const std::uint32_t a = left[(i + left.size() - 1) % left.size()];
        const std::uint32_t b = left[i];
        const std::uint32_t c = left[(i + 1) % left.size()];
        if (TurnAt(corners[a], corners[b], corners[c]) <= 0)
            return false;
        return std::ranges::none_of(
            left,
            [&](std::uint32_t other)
            {
                const Vector3& point = corners[other];
                return other != a && other != b && other != c && TurnAt(corners[a], corners[b], point) >= 0 &&
                       TurnAt(corners[b], corners[c], point) >= 0 && TurnAt(corners[c], corners[a], point) >= 0;
            });
    };
    while (left.size() > 2)
    {
        std::size_t ear = 0;
        while (ear + 1 < left.size() && !isEar(ear))
            ++ear;
        triangles.push_back({left[(ear + 1) % left.size()], left[ear], left[(ear + left.size() - 1) % left.size()]});
        left.erase(left.begin() + std::ptrdiff_t(ear));
    }
    return triangles;
}

float DistanceTo(std::span<const Vector3> corners, const Vector3& point)
{
    float nearest = 1e9F;
    bool isInside = false;
    for (std::size_t i = 0; i < corners.size(); ++i)
    {
        const Vector3& a = corners[i];
        const Vector3& b = corners[(i + 1) % corners.size()];
        const Vector3 way{b.x - a.x, 0, b.z - a.z};
        const Vector3 toPoint{point.x - a.x, 0, point.z - a.z};
        const float along = std::clamp(Dot(toPoint, way) / Dot(way, way), 0.0F, 1.0F);
        nearest = std::min(nearest, Length(toPoint - along * way));
        if ((a.z > point.z) != (b.z > point.z) && point.x < a.x + way.x * (point.z - a.z) / way.z)
            isInside = !isInside;
    }
    return isInside ? -nearest : nearest;
}

} // namespace Models
