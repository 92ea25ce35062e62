#pragma once

#include "engine/physics/Shapes.h"
#include "packages/models/ModelBuilder.h"

// The rings of solids.
namespace Models
{

// A way around on the ground, counter-clockwise from above, with where outwards is at each point. Moving all points
// outwards by a length gives the same way with that much space between.
struct GroundPlan
{
    struct Point
    {
        Engine::Vector3 m_place;
        Engine::Vector3 m_outward;
    };
    std::vector<Point> m_points;

    // Around a single point: a circle, as soon as there is space between.
    static GroundPlan Round(int sides);
    // Around corners that lie in either order. Space between rounds the outer ones off.
    static GroundPlan Around(std::span<const Engine::Vector3> corners, int cornerSteps = 4);
    // The same from inside, to put things along the inner side.
    static GroundPlan Within(std::span<const Engine::Vector3> corners, int cornerSteps = 4);

    std::vector<Engine::Vector3> At(float outward, float height) const;
};

// A step of a solid's outline from below to above.
struct Step
{
    float m_outward;
    float m_height;
    Paint m_paint;
};

std::vector<Ring> Raise(const GroundPlan& plan, std::span<const Step> steps);
// Goes from a side up to the top as a quarter of a circle: inwards, or outwards with a radius below 0.
void AddRoundEdge(std::vector<Step>& steps, float outward, float top, float radius, const Paint& paint, int pieces = 4);

std::vector<Step> Sphere(float radius, int pieces, const Paint& paint);

// Along points; widths are from the middle, to the sides and across.
std::vector<Ring>
Tube(std::span<const Engine::Vector3> path, std::span<const Engine::Vector2> widths, int sides, const Paint& paint);

// More points on a soft curve through those that are there.
template<class T>
std::vector<T> Soften(std::span<const T> points, int pieces)
{
    std::vector<T> soft;
    const auto at = [&](std::size_t i, int offset)
    { return points[std::size_t(std::clamp(int(i) + offset, 0, int(points.size()) - 1))]; };
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        for (int piece = 0; piece < pieces; ++piece)
        {
            const float t = float(piece) / float(pieces);
            const T slopeHere = (at(i, 1) - at(i, -1)) * 0.5F;
            const T slopeThere = (at(i, 2) - at(i, 0)) * 0.5F;
            const T way = at(i, 1) - at(i, 0);
            soft.push_back(
                at(i, 0) + slopeHere * t + (way * 3.0F - slopeHere * 2.0F - slopeThere) * (t * t) +
                (slopeHere + slopeThere - way * 2.0F) * (t * t * t));
        }
    if (!points.empty())
        soft.push_back(points.back());
    return soft;
}

// The box around points. There has to be one.
Engine::Bounds Surround(std::span<const Engine::Vector3> points);

// The area inside corners, as triangles of their numbers, clockwise from above.
std::vector<std::array<std::uint32_t, 3>> Fill(std::span<const Engine::Vector3> corners);

// How far a point on the ground is from the way around corners: negative inside.
float DistanceTo(std::span<const Engine::Vector3> corners, const Engine::Vector3& point);

} // namespace Models
