#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/ui/canvas/UIBehaviour.h"

#include <optional>
#include <vector>

namespace Engine
{

struct CanvasDraw;

// What a canvas draws at its rectangle: triangles in the rectangle's space, with a material for each sub-mesh. Graphics
// keep theirs up to date by themselves; a component may also fill one that has no graphic.
class CanvasRenderer : public UIBehaviour
{
public:
    // The triangles, to be replaced.
    Mesh& ChangeMesh();

    void SetMaterialCount(std::size_t count);
    Material* GetMaterial(std::size_t index = 0) const;
    void SetMaterial(Material* material, std::size_t index = 0);
    // In place of a material's main texture.
    void SetTexture(Texture* texture, std::size_t index = 0);

    // Tints the vertices.
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour);

    // Whether a RectMask2D above cuts it.
    void SetClips(bool clips);

    // Draws the same triangles once more after the children, with other materials.
    void SetPopMaterials(std::span<Material* const> materials);

    // Shows nothing until the triangles are made anew.
    void Clear();

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    static void Describe(TypeBuilder<CanvasRenderer>& type) { type.Base<UIBehaviour>(); }

private:
    friend class CanvasPass;

    template<class T, class U>
    void Change(T& value, const U& to);
    void Draw(
        const std::vector<Ref<Material>>& materials, const Matrix& toCanvas, float alpha,
        const std::optional<Rect>& clip, std::vector<CanvasDraw>& draws) const;
    const Rect& MeshBounds();

    Ref<Mesh> m_mesh; // Its own.
    std::vector<Ref<Material>> m_materials;
    std::vector<Ref<Material>> m_popMaterials;
    std::vector<Ref<Texture>> m_textures;
    Colour m_colour;
    bool m_clips = false;
    Rect m_meshBounds;
    unsigned m_boundsVersion = 0;
};

} // namespace Engine
