#pragma once

#include "engine/graphics/Renderer.h"

namespace Engine
{

// Draws a band where its object has been, which always shows its broad side.
class TrailRenderer : public Renderer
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

    const Mesh* GetMesh(const Camera& camera) override;
    Matrix ToWorld() const override { return {}; }

    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
    static void Describe(TypeBuilder<TrailRenderer>& type);

private:
    struct Place
    {
        Vector3 m_position;
        float m_age;
    };
    struct Point
    {
        Vector3 m_position;
        float m_width;
        Colour m_colour;
    };
    void CollectPoints();

    std::vector<Place> m_places; // The newest last.
    std::vector<Point> m_points; // Of the band, from the object on.
    Ref<Mesh> m_mesh;
};

} // namespace Engine
