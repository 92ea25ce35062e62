#include "engine/graphics/CanvasDrawing.h"

#include "engine/graphics/Drawn.h"

namespace Engine
{

CanvasDrawing::CanvasDrawing()
{
    Drawn::Current().m_canvases.push_back(this);
}

CanvasDrawing::~CanvasDrawing()
{
    std::erase(Drawn::Current().m_canvases, this);
}

bool CanvasDrawing::HidesScene() const
{
    return m_isVisible && m_coversScene && !m_draws.empty() && m_draws.front().m_colour.a >= 1;
}

void CanvasDrawing::AddCalls(std::vector<DrawCall>& calls)
{
    if (std::exchange(m_hasChanged, false))
        Merge();
    for (const Batch& batch : m_batches)
        if (const Material* material = batch.m_material.Get())
            calls.push_back(
                {&m_merged, batch.m_firstIndex, batch.m_indexCount, material, batch.m_texture.Get(), m_toWorld,
                 batch.m_clip});
}

void CanvasDrawing::Merge()
{
    m_merged.Clear();
    m_batches.clear();
    for (const CanvasDraw& draw : m_draws)
        Merge(draw);
}

void CanvasDrawing::Merge(const CanvasDraw& draw)
{
    const Mesh* mesh = draw.m_mesh.Get();
    if (!mesh || draw.m_subMesh >= mesh->m_subMeshes.size() || mesh->m_subMeshes[draw.m_subMesh].empty())
        return;

    Mesh::Indices& indices = m_merged.m_subMeshes.front();
    const Mesh::Indices& added = mesh->m_subMeshes[draw.m_subMesh];
    const Vector4 clip = draw.m_clip ? Vector4{draw.m_clip->x, draw.m_clip->y, draw.m_clip->XMax(), draw.m_clip->YMax()}
                                     : DrawCall::Everywhere;
    const bool isAlike = !m_batches.empty() && m_batches.back().m_material == draw.m_material &&
                         m_batches.back().m_texture == draw.m_texture && m_batches.back().m_clip == clip;
    if (!isAlike)
        m_batches.push_back({draw.m_material, draw.m_texture, clip, std::uint32_t(indices.size()), 0});
    m_batches.back().m_indexCount += std::uint32_t(added.size());

    const auto first = std::uint32_t(m_merged.m_vertices.size());
    for (const std::uint32_t index : added)
        indices.push_back(first + index);
    for (Vertex vertex : mesh->m_vertices)
    {
        vertex.m_position = TransformPoint(draw.m_toCanvas, vertex.m_position);
        vertex.m_normal = TransformDirection(draw.m_toCanvas, vertex.m_normal);
        if (draw.m_colour != Colour())
            vertex.m_colour = ToColour32(ToColour(vertex.m_colour) * draw.m_colour);
        m_merged.m_vertices.push_back(vertex);
    }
}

} // namespace Engine
