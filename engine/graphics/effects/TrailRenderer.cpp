/*
 * Keeps the places an object has gone through and turns them into a flat band of quads that faces
 * the camera. OnLateUpdate ages the places and adds the present one; GetMesh has CollectPoints
 * turn them into points with a width and a colour, then fills its one mesh anew for the camera
 * that asks. The vertices are already in world space.
 */
#include "engine/graphics/effects/TrailRenderer.h"

#include "engine/graphics/Camera.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

#include <ranges>

namespace Engine
{

namespace
{
const RegisteredType<TrailRenderer> s_trail;
} // namespace

const Mesh* TrailRenderer::GetMesh(const Camera& camera)
{
    CollectPoints();
    if (m_points.size() < 2)
        return nullptr;
    if (!m_mesh)
        m_mesh = &Asset::Create<Mesh>();
    m_mesh->Clear();

    const Vector3 eye = camera.GetTransform().Position();
    Vector3 side;
    std::array<Vertex, 2> last;
    for (std::size_t i = 0; i < m_points.size(); ++i)
    {
        const Point& point = m_points[i];
        const Vector3 way =
            m_points[std::min(i + 1, m_points.size() - 1)].m_position - m_points[i > 0 ? i - 1 : 0].m_position;
        // At right angles to both the trail and the line to the eye, so the band turns its breadth
        // to the camera.
        const Vector3 newSide = Normalised(Cross(way, eye - point.m_position));
        side = newSide == Vector3::Zero ? side : newSide; // Points may lie in one place.
        const float along = float(i) / float(m_points.size() - 1);
        const auto edge = [&](float across) -> Vertex
        {
            return {
                .m_position = point.m_position + (across - 0.5F) * point.m_width * side,
                .m_colour = ToColour32(point.m_colour),
                .m_uv = {along, across}};
        };
        const std::array next{edge(0), edge(1)};
        // The first point has no edge before it to join, so n points give n - 1 quads.
        if (i > 0)
            m_mesh->AddQuad({last[0], last[1], next[1], next[0]});
        last = next;
    }
    return m_mesh.Get();
}

void TrailRenderer::OnDestroy()
{
    Renderer::OnDestroy();
    if (m_mesh)
        DestroyImmediate(m_mesh.Get());
}

void TrailRenderer::OnEnable()
{
    Renderer::OnEnable();
    Clear();
}

void TrailRenderer::OnLateUpdate()
{
    const Vector3 position = GetTransform().Position();
    if (!m_places.empty() && Distance(position, m_places.back().m_position) > m_jump)
        Clear();
    for (Place& place : m_places)
        place.m_age += Clock::Current().DeltaTime();
    std::erase_if(m_places, [this](const Place& place) { return place.m_age > m_time; });
    // Added after the ageing, so a new place starts at 0. An object at rest adds none until its
    // last place is forgotten.
    if (m_places.empty() || m_places.back().m_position != position)
        m_places.push_back({position, 0});
}

void TrailRenderer::CollectPoints()
{
    m_points.clear();
    for (const Place& place : m_places | std::views::reverse)
    {
        if (Distance(place.m_position, m_places.back().m_position) < m_gap)
            continue;
        // OnLateUpdate has dropped what is older than m_time, so this goes from 0 to 1: an age of
        // 0.25 in a time of 0.5 gives 0.5, and a width from 0.5 to 0 is then 0.25.
        const float way = place.m_age / m_time;
        m_points.push_back({place.m_position, Lerp(m_width, m_endWidth, way), Lerp(m_colour, m_endColour, way)});
    }
}

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& type)
{
    type.Base<Renderer>();
    type.Fields<
        &TrailRenderer::m_time, &TrailRenderer::m_width, &TrailRenderer::m_endWidth, &TrailRenderer::m_colour,
        &TrailRenderer::m_endColour, &TrailRenderer::m_gap, &TrailRenderer::m_jump>();
}

} // namespace Engine
