#pragma once

#include "engine/graphics/Renderer.h"

namespace Engine
{

// Draws a band along points of the world that always shows its broad side.
class RibbonRenderer : public Renderer
{
public:
    struct Point
    {
        Vector3 m_position;
        float m_width;
        Colour m_colour;
    };

    const Mesh* GetMesh(const Camera& camera) override;
    Matrix ToWorld() const override { return {}; }

    void OnDestroy() override;
    static void Describe(TypeBuilder<RibbonRenderer>& type) { type.Base<Renderer>(); }

protected:
    // From one end to the other.
    virtual void CollectPoints(std::vector<Point>& points) const = 0;

private:
    std::vector<Point> m_points;
    Ref<Mesh> m_mesh;
};

class LineRenderer : public RibbonRenderer
{
public:
    std::vector<Vector3> m_places;
    float m_width = 0.1F;
    Colour m_colour;

    static void Describe(TypeBuilder<LineRenderer>& type);

protected:
    void CollectPoints(std::vector<Point>& points) const override;
};

// Draws where its object has been.
class TrailRenderer : public RibbonRenderer
{
public:
    static constexpr int ExecutionOrder = 100; // After what moves it.

    float m_time = 0.5F; // Seconds until a place is forgotten.
    float m_width = 0.5F;
    float m_endWidth = 0;
    Colour m_colour;
    Colour m_endColour{1, 1, 1, 0};
    float m_gap = 0;  // Nothing shows so close to the object.
    float m_jump = 4; // Who moves further in a frame leaves no trail.

    void Clear() { m_places.clear(); }

    void OnEnable() override;
    void OnLateUpdate() override;
    static void Describe(TypeBuilder<TrailRenderer>& type);

protected:
    void CollectPoints(std::vector<Point>& points) const override;

private:
    struct Place
    {
        Vector3 m_position;
        float m_age;
    };
    std::vector<Place> m_places; // The newest last.
};

} // namespace Engine
