/*
 * Keeps the triangles, materials, textures and tint of one rectangle and turns them into draws.
 * Changes mark the canvas, and the next pass reaches this renderer through its rectangle, where it
 * is attached while enabled. Draw then adds an entry for each sub-mesh that has both triangles and
 * a material.
 */
#include "engine/ui/canvas/CanvasRenderer.h"

#include "engine/graphics/CanvasDrawing.h"

namespace Engine
{

namespace
{
const RegisteredType<CanvasRenderer> s_type;
} // namespace

template<class T, class U>
void CanvasRenderer::Change(T& value, const U& to)
{
    // A mark makes the pass rebuild the root's whole tree, so setting an equal value must not
    // cause one.
    if (value == to)
        return;
    value = to;
    GetRectTransform().MarkCanvasChanged();
}

Mesh& CanvasRenderer::ChangeMesh()
{
    // Made on first use; until then DrawTree finds no mesh and draws nothing here.
    if (!m_mesh)
        m_mesh = &Asset::Create<Mesh>();
    m_mesh->Clear();
    GetRectTransform().MarkCanvasChanged();
    return *m_mesh;
}

void CanvasRenderer::SetMaterialCount(std::size_t count)
{
    if (m_materials.size() == count)
        return;
    m_materials.resize(count);
    GetRectTransform().MarkCanvasChanged();
}

Material* CanvasRenderer::GetMaterial(std::size_t index) const
{
    return index < m_materials.size() ? m_materials[index].Get() : nullptr;
}

void CanvasRenderer::SetMaterial(Material* material, std::size_t index)
{
    // Only grows the list. Setting index 2 in a list of one makes three entries, and Draw skips
    // the empty one between.
    SetMaterialCount(std::max(m_materials.size(), index + 1));
    Change(m_materials[index], Ref<Material>(material));
}

void CanvasRenderer::SetTexture(Texture* texture, std::size_t index)
{
    // Needs no mark of its own: Draw treats an added empty entry just like a missing one.
    m_textures.resize(std::max(m_textures.size(), index + 1));
    Change(m_textures[index], Ref<Texture>(texture));
}

void CanvasRenderer::SetColour(const Colour& colour)
{
    Change(m_colour, colour);
}

void CanvasRenderer::SetClips(bool clips)
{
    Change(m_clips, clips);
}

void CanvasRenderer::SetPopMaterials(std::span<Material* const> materials)
{
    m_popMaterials.assign(materials.begin(), materials.end());
    GetRectTransform().MarkCanvasChanged();
}

void CanvasRenderer::Clear()
{
    // Emptying is enough, and a renderer that never had a mesh shouldn't get one for it.
    if (m_mesh)
        ChangeMesh();
}

void CanvasRenderer::OnEnable()
{
    GetRectTransform().m_renderer = this;
    GetRectTransform().MarkCanvasChanged();
}

void CanvasRenderer::OnDisable()
{
    GetRectTransform().m_renderer = nullptr;
    GetRectTransform().MarkCanvasChanged();
}

void CanvasRenderer::OnDestroy()
{
    // The mesh was created by this renderer for itself, so it ends with it.
    DestroyImmediate(m_mesh.Get());
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

const Rect& CanvasRenderer::MeshBounds()
{
    // Stores the current version and compares the previous one, so the vertices are only gone
    // through again after the mesh has changed. There must be a mesh; DrawTree checks that first.
    if (std::exchange(m_boundsVersion, m_mesh->Version()) == m_mesh->Version())
        return m_meshBounds;
    constexpr float Far = std::numeric_limits<float>::max();
    Vector2 min{Far, Far};
    Vector2 max{-Far, -Far};
    for (const Vertex& vertex : m_mesh->m_vertices)
    {
        min = {std::min(min.x, vertex.m_position.x), std::min(min.y, vertex.m_position.y)};
        max = {std::max(max.x, vertex.m_position.x), std::max(max.y, vertex.m_position.y)};
    }
    return m_meshBounds = {min.x, min.y, max.x - min.x, max.y - min.y};
}

void CanvasRenderer::Draw(
    const std::vector<Ref<Material>>& materials, const Matrix& toCanvas, float alpha, const std::optional<Rect>& clip,
    std::vector<CanvasDraw>& draws) const
{
    // The shorter list decides: three sub-meshes with two materials give at most two draws, and an
    // empty list of pop materials gives none.
    for (std::size_t i = 0; i < std::min(m_mesh->m_subMeshes.size(), materials.size()); ++i)
    {
        if (m_mesh->m_subMeshes[i].empty() || !materials[i])
            continue;
        // The alpha from the groups only scales the tint's own: 0.8 under 0.5 is drawn with 0.4.
        const Colour colour{m_colour.r, m_colour.g, m_colour.b, m_colour.a * alpha};
        const Ref<Texture> texture = i < m_textures.size() ? m_textures[i] : nullptr;
        draws.push_back({m_mesh, i, materials[i], texture, colour, toCanvas, clip});
    }
}

} // namespace Engine
