/*
 * Builds the triangles of a sprite: one quad when it is simple or has no borders, otherwise a grid
 * of three by three. Both ways use the geometry of SpriteGraphic, and without a sprite its plain
 * drawing takes over.
 */
#include "engine/ui/graphics/UIImage.h"

#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<UIImage> s_type;
} // namespace

void UIImage::Describe(TypeBuilder<UIImage>& type)
{
    type.Base<SpriteGraphic>();
    type.Field<&UIImage::m_type>("m_Type");
    type.Field<&UIImage::m_preserveAspect>("m_PreserveAspect");
    type.Field<&UIImage::m_fillCentre>("m_FillCenter");
}

void UIImage::SetNativeSize()
{
    const Sprite* sprite = ActiveSprite();
    if (!sprite)
        return;
    RectTransform& rect = GetRectTransform();
    // With the anchors together, the size delta is the whole size and doesn't depend on the
    // parent's.
    rect.SetAnchorMax(rect.AnchorMin());
    rect.SetSizeDelta(sprite->Size() / PixelsPerUnit());
    SetAllDirty();
}

// Needs an active sprite; OnPopulateMesh has checked for one before it asks.
Vector4 UIImage::BorderIn(const Rect& /*rect*/) const
{
    return ActiveSprite()->m_border * (1 / PixelsPerUnit());
}

void UIImage::OnPopulateMesh(Mesh& mesh)
{
    if (!ActiveSprite())
        return SpriteGraphic::OnPopulateMesh(mesh);
    const Colour32 colour = ToColour32(GetColour());
    if (!IsSliced() || !HasBorder())
        return AddQuad(mesh, DrawingDimensions(m_preserveAspect && !IsSliced()), ActiveSprite()->OuterUV(), colour);

    const Rect rect = GetPixelAdjustedRect();
    const Slices slices = Slice(rect, GetAdjustedBorders(BorderIn(rect), rect));
    // Corners keep their size, edges stretch one way and the centre both. Without the centre,
    // eight quads remain.
    for (std::size_t column = 0; column < 3; ++column)
        for (std::size_t row = 0; row < 3; ++row)
            if (m_fillCentre || column != 1 || row != 1)
                AddQuad(mesh, slices.PlaceOf(column, row), slices.UVOf(column, row), colour);
}

} // namespace Engine
