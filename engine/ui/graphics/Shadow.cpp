#include "engine/ui/graphics/Shadow.h"

#include "engine/objects/Values.h"
#include "engine/ui/graphics/Graphic.h"

namespace Engine
{

namespace
{
const RegisteredType<Shadow> s_shadow;
const RegisteredType<Outline> s_outline;
} // namespace

void BaseMeshEffect::Describe(TypeBuilder<BaseMeshEffect>& type)
{
    type.Base<UIBehaviour>();
}

Graphic* BaseMeshEffect::GetGraphic() const
{
    return GetComponent<Graphic>();
}

void BaseMeshEffect::SetVerticesDirty()
{
    if (Graphic* graphic = GetGraphic())
        graphic->SetVerticesDirty();
}

void Shadow::Describe(TypeBuilder<Shadow>& type)
{
    type.Base<BaseMeshEffect>();
    type.Fields<&Shadow::m_effectColour, &Shadow::m_effectDistance, &Shadow::m_useGraphicAlpha>();
}

void Shadow::SetEffectColour(const Colour& colour)
{
    if (m_effectColour == colour)
        return;
    m_effectColour = colour;
    SetVerticesDirty();
}

void Shadow::SetEffectDistance(Vector2 distance)
{
    if (m_effectDistance == distance)
        return;
    m_effectDistance = distance;
    SetVerticesDirty();
}

void Shadow::ModifyMesh(Mesh& mesh)
{
    AddBehind(mesh, std::array{m_effectDistance});
}

void Outline::ModifyMesh(Mesh& mesh)
{
    // Corners alone leave notches in large letters.
    const Vector2 d = EffectDistance();
    const Vector2 corner = d * 0.9F;
    AddBehind(
        mesh, std::array{
                  Vector2{d.x, 0}, Vector2{-d.x, 0}, Vector2{0, d.y}, Vector2{0, -d.y}, Vector2{corner.x, corner.y},
                  Vector2{corner.x, -corner.y}, Vector2{-corner.x, corner.y}, Vector2{-corner.x, -corner.y}});
}

void Shadow::AddBehind(Mesh& mesh, std::span<const Vector2> offsets) const
{
    // Copies come after the original in the vertices but before it in the triangles, which decide what covers what.
    const std::size_t count = mesh.m_vertices.size();
    const Colour32 colour = ToColour32(m_effectColour);
    mesh.m_vertices.reserve(count * (offsets.size() + 1));
    for (const Vector2 offset : offsets)
        for (std::size_t i = 0; i < count; ++i)
        {
            Vertex vertex = mesh.m_vertices[i];
            vertex.m_position += {offset.x, offset.y, 0};
            const std::uint8_t alpha = vertex.m_colour.a;
            vertex.m_colour = colour;
            if (m_useGraphicAlpha)
                vertex.m_colour.a = std::uint8_t(colour.a * alpha / 255);
            mesh.m_vertices.push_back(vertex);
        }
    for (Mesh::Indices& indices : mesh.m_subMeshes)
    {
        const std::size_t own = indices.size();
        indices.resize(own * (offsets.size() + 1));
        std::copy_backward(indices.begin(), indices.begin() + std::ptrdiff_t(own), indices.end());
        const auto original = indices.end() - std::ptrdiff_t(own);
        for (std::size_t copy = 0; copy < offsets.size(); ++copy)
            for (std::size_t i = 0; i < own; ++i)
                indices[copy * own + i] = original[std::ptrdiff_t(i)] + std::uint32_t((copy + 1) * count);
    }
}

} // namespace Engine
