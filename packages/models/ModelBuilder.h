#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/maths/Matrix.h"

#include <span>

// Makes the meshes of things that look like toys: solid, with round edges, each part in one colour.
namespace Models
{

struct Paint
{
    Engine::Colour m_colour;
    float m_gloss = 0.3F; // From 0 for chalk to 1 for glass. Shaders find it in the first of the second coordinates.
};

// Points around a solid, and how it is painted from here to the next ring.
struct Ring
{
    const Paint& PaintAt(std::size_t side) const
    {
        return m_stripeWidth > 0 && side / m_stripeWidth % 2 == 1 ? m_stripe : m_paint;
    }

    std::vector<Engine::Vector3> m_points;
    Paint m_paint;
    std::size_t m_stripeWidth = 0; // In sides, for every other stripe.
    Paint m_stripe = {};
};

enum class Ends
{
    Closed, // By flat faces, or by rings that are a single point.
    Joined  // The last ring goes on to the first.
};

// Collects faces and shades them as one surface, but for edges that are sharp.
class ModelBuilder
{
public:
    // The space between rings of as many points each.
    void AddSolid(std::span<const Ring> rings, Ends ends = Ends::Closed);

    struct Corner
    {
        Engine::Vector3 m_position;
        Paint m_paint;
    };
    // Clockwise as seen from the front.
    void AddTriangle(const Corner& a, const Corner& b, const Corner& c);

    // Everything so far, added to a mesh. Faces that meet at more degrees than that have an edge between them.
    void AddTo(Engine::Mesh& mesh, float sharpest = 50) const;

private:
    struct Face
    {
        std::array<Corner, 3> m_corners;
        Engine::Vector3 m_normal; // As long as the face is large.
    };
    void FaceOutwards(std::size_t firstFace);

    std::vector<Face> m_faces;
};

// Adds a copy of all of a mesh's vertices and its first triangles, in another place.
void AddCopy(Engine::Mesh& mesh, const Engine::Mesh& part, const Engine::Matrix& place);

} // namespace Models
