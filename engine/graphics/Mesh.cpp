#include "engine/graphics/Mesh.h"

namespace Engine
{

namespace
{
const RegisteredType<Mesh> s_mesh;
} // namespace

void Mesh::Clear(std::size_t subMeshes)
{
    m_vertices.clear();
    m_subMeshes.resize(subMeshes);
    for (Indices& indices : m_subMeshes)
        indices.clear();
    MarkChanged();
}

void Mesh::AddQuad(const std::array<Vertex, 4>& corners, std::size_t subMesh)
{
    const auto first = std::uint32_t(m_vertices.size());
    m_vertices.insert(m_vertices.end(), corners.begin(), corners.end());
    Indices& indices = m_subMeshes[subMesh];
    for (const std::uint32_t corner : {0U, 1U, 2U, 2U, 3U, 0U})
        indices.push_back(first + corner);
}

} // namespace Engine
