#pragma once

#include "engine/animation/Tween.h"
#include "engine/events/Event.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/ui/canvas/CanvasRenderer.h"
#include "engine/ui/canvas/CanvasUpdateRegistry.h"
#include "engine/ui/canvas/UIBehaviour.h"

namespace Engine
{

class Camera;
class Canvas;

// The base of all that is seen in the interface. Setters mark what is out of date; the next canvas update makes it
// anew, once:
//
//     vertices   UpdateGeometry: OnPopulateMesh, then the mesh modifiers on the object
//     material   UpdateMaterial: MaterialForRendering with the main texture
//     layout     the rectangles that depend on this one are arranged
class Graphic : public UIBehaviour, public ICanvasElement
{
public:
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour);

    // Pointers hit it, also where it is clear.
    bool m_raycastTarget = true;
    // Whether one there would, as far as groups, masks and filters let it through.
    bool TakesPointerAt(Vector2 screenPoint, const Camera* camera) const;

    // The default one unless another was set.
    virtual Material* GetMaterial();
    virtual void SetMaterial(Material* material);
    virtual Texture* MainTexture() { return &Texture::White(); }
    // After the material modifiers on the object.
    Material* MaterialForRendering();
    static Material& DefaultMaterial();

    Canvas* GetCanvas() const;
    CanvasRenderer& GetRenderer();

    virtual void SetAllDirty();
    virtual void SetLayoutDirty();
    virtual void SetVerticesDirty();
    virtual void SetMaterialDirty();
    // Raised by these, while the graphic runs.
    Event<> m_layoutDirtied;
    Event<> m_verticesDirtied;
    Event<> m_materialDirtied;

    // Gives the rectangle the size that the picture has by itself.
    virtual void SetNativeSize() {}

    // On a pixel-perfect canvas to the nearest whole pixel, otherwise as it is. In the rectangle's space.
    Vector2 PixelAdjustPoint(Vector2 point) const;
    Rect GetPixelAdjustedRect() const;

    // Tints what is drawn, besides the graphic's own colour. A new fade ends the last one.
    void CrossFadeColour(const Colour& target, float seconds, bool ignoreTimeScale);

    void Rebuild(CanvasUpdate stage) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override;
    void OnCanvasHierarchyChanged() override;
    void OnAnimationApplied() override;
    static void Describe(TypeBuilder<Graphic>& type);

protected:
    virtual void UpdateGeometry();
    virtual void UpdateMaterial();
    // The mesh comes empty. By default it becomes the rectangle.
    virtual void OnPopulateMesh(Mesh& mesh);

    Ref<Material> m_material;

private:
    Colour m_colour;
    Ref<CanvasRenderer> m_renderer;
    Tween m_fade;
    bool m_verticesDirty = false;
    bool m_materialDirty = false;
};

// Two triangles over a rectangle, with the texture's part from (x, y) to (z, w).
void AddQuad(Mesh& mesh, const Rect& rect, const Vector4& uv, Colour32 colour);

} // namespace Engine
