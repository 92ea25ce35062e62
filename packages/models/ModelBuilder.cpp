#include "packages/models/ModelBuilder.h"

#include <numbers>
#include <unordered_map>

namespace Models
{

using namespace Engine;

namespace
{

// Equal for points that are meant to be the same.
std::uint64_t PlaceOf(const Vector3& point)
{
    constexpr float PerUnit = 1000;
    constexpr int Bits = 21;
    std::uint64_t place = 0;
    for (const float value : {point.x, point.y, point.z})
        place = place << Bits | (std::uint64_t(std::llround(value * PerUnit)) & ((1U << Bits) - 1));
    return place;
}

} // namespace

void ModelBuilder::AddTriangle(const Corner& a, const Corner& b, const Corner& c)
{
    const Vector3 normal = Cross(b.m_position - a.m_position, c.m_position - a.m_position);
    if (Dot(normal, normal) > 1e-12F) // Rings may meet in a point.
        m_faces.push_back({{a, b, c}, normal});
}

void ModelBuilder::AddSolid(std::span<const Ring> rings, Ends ends)
{
    const std::size_t firstFace = m_faces.size();
    const std::size_t around = rings.front().m_points.size();
    const auto join = [&](const Ring& lower, const Ring& upper)
    {
        for (std::size_t i = 0; i < around; ++i)
        {
            const std::size_t next = (i + 1) % around;
            const Paint& paint = lower.PaintAt(i);
            const Corner a{lower.m_points[i], paint};
            const Corner c{upper.m_points[next], paint};
            AddTriangle(a, {upper.m_points[i], paint}, c);
            AddTriangle(a, c, {lower.m_points[next], paint});
        }
    };
    for (std::size_t i = 0; i + 1 < rings.size(); ++i)
        join(rings[i], rings[i + 1]);
    if (ends == Ends::Joined)
        join(rings.back(), rings.front());
    else
        for (const Ring* end : {&rings.front(), &rings.back()})
        {
            Vector3 middle;
            for (const Vector3& point : end->m_points)
                middle += point / float(around);
            Ring tip{std::vector(around, middle), end->m_paint};
            end == &rings.front() ? join(tip, *end) : join(*end, tip);
        }
    FaceOutwards(firstFace);
}

// Rings may go either way around. A solid has a negative volume when its faces look inwards.
void ModelBuilder::FaceOutwards(std::size_t firstFace)
{
    const std::span faces = std::span(m_faces).subspan(firstFace);
    double volume = 0;
    for (const Face& face : faces)
        volume += Dot(face.m_corners[0].m_position, face.m_normal);
    if (volume >= 0)
        return;
    for (Face& face : faces)
    {
        std::swap(face.m_corners[1], face.m_corners[2]);
        face.m_normal = -face.m_normal;
    }
}

void ModelBuilder::AddTo(Mesh& mesh, float sharpest) const
{
    struct Point // Where corners meet.
    {
        std::vector<std::size_t> m_faces;
        std::vector<std::uint32_t> m_vertices; // One for each look.
    };
    std::unordered_map<std::uint64_t, Point> points;
    points.reserve(m_faces.size());
    std::vector<Point*> pointOfCorner;
    std::vector<Vector3> facings;
    for (std::size_t i = 0; i < m_faces.size(); ++i)
    {
        facings.push_back(Normalised(1e3F * m_faces[i].m_normal));
        for (const Corner& corner : m_faces[i].m_corners)
            pointOfCorner.emplace_back(&points[PlaceOf(corner.m_position)])->m_faces.push_back(i);
    }

    const auto add = [&](Point& point, const Vertex& vertex)
    {
        const auto same =
            std::ranges::find_if(point.m_vertices, [&](std::uint32_t i) { return mesh.m_vertices[i] == vertex; });
        if (same != point.m_vertices.end())
            return *same;
        mesh.m_vertices.push_back(vertex);
        return point.m_vertices.emplace_back(std::uint32_t(mesh.m_vertices.size() - 1));
    };
    const float least = std::cos(sharpest * std::numbers::pi_v<float> / 180);
    auto next = pointOfCorner.begin();
    for (std::size_t i = 0; i < m_faces.size(); ++i)
        for (const Corner& corner : m_faces[i].m_corners)
        {
            Point& point = **next++;
            Vector3 normal;
            for (const std::size_t other : point.m_faces)
                if (Dot(facings[i], facings[other]) >= least)
                    normal += m_faces[other].m_normal;
            mesh.m_subMeshes.front().push_back(
                add(point, {.m_position = corner.m_position,
                            .m_normal = Normalised(1e3F * normal),
                            .m_colour = ToColour32(corner.m_paint.m_colour),
                            .m_uv1 = {corner.m_paint.m_gloss, 0}}));
        }
    mesh.MarkChanged();
}

void AddCopy(Mesh& mesh, const Mesh& part, const Matrix& place)
{
    const auto first = std::uint32_t(mesh.m_vertices.size());
    for (Vertex vertex : part.m_vertices)
    {
        vertex.m_position = TransformPoint(place, vertex.m_position);
        vertex.m_normal = Normalised(TransformDirection(place, vertex.m_normal));
        mesh.m_vertices.push_back(vertex);
    }
    for (const std::uint32_t index : part.m_subMeshes.front())
        mesh.m_subMeshes.front().push_back(first + index);
    mesh.MarkChanged();
}

} // namespace Models
