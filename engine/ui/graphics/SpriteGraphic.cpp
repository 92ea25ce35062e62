/*
 * Turns a sprite into what a graphic needs: a texture, a preferred size, places to draw and an
 * answer to whether a pointer hits it. Sizes, borders and pixels come from ActiveSprite, so an
 * override counts in all of them alike. For drawing, DrawingDimensions gives the one rectangle of
 * a whole sprite, while GetAdjustedBorders followed by Slice gives the grid of a sliced one. The
 * pointer test goes the other way, from the screen through the rectangle to a pixel of the
 * texture, and uses the same adjusted borders so that it agrees with what is drawn.
 */
#include "engine/ui/graphics/SpriteGraphic.h"

#include "engine/diagnostics/Console.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/ScreenPoints.h"

#include <algorithm>

namespace Engine
{

void SpriteGraphic::Describe(TypeBuilder<SpriteGraphic>& type)
{
    type.Base<MaskableGraphic>();
    type.Field<&SpriteGraphic::m_sprite>("m_Sprite");
    type.Field<&SpriteGraphic::m_overrideSprite>("m_OverrideSprite");
    type.Field<&SpriteGraphic::m_alphaHitTestMinimumThreshold>("m_AlphaHitTestMinimumThreshold");
    type.Method<&SpriteGraphic::SetSprite>("SetSprite");
}

void SpriteGraphic::SetSprite(Sprite* sprite)
{
    // Compared with the sprite itself and not with the active one, so a change is kept and marked
    // even while an override hides it.
    if (m_sprite.Get() == sprite)
        return;
    m_sprite = sprite;
    SetAllDirty();
}

void SpriteGraphic::SetOverrideSprite(Sprite* sprite)
{
    if (m_overrideSprite.Get() == sprite)
        return;
    m_overrideSprite = sprite;
    SetAllDirty();
}

// Tries the active sprite's texture, then the material's own, and ends with plain white, so the
// result is not null and a graphic without a sprite shows its bare colour.
Texture* SpriteGraphic::MainTexture()
{
    if (const Sprite* sprite = ActiveSprite(); sprite && sprite->m_texture)
        return sprite->m_texture.Get();
    Texture* own = m_material ? m_material->GetTexture(Material::MainTexture) : nullptr;
    return own ? own : &Texture::White();
}

float SpriteGraphic::PixelsPerUnit() const
{
    constexpr float Usual = 100;
    const Canvas* canvas = GetCanvas();
    // A ratio of two densities: a sprite with 200 pixels per unit on a canvas with a reference of
    // 100 gives 2, so 64 of its pixels take 32 units. Without a sprite or a canvas, the usual
    // value stands in for the one that is lacking.
    return (ActiveSprite() ? ActiveSprite()->m_pixelsPerUnit : Usual) /
           (canvas ? canvas->ReferencePixelsPerUnit() : Usual);
}

Vector2 SpriteGraphic::PreferredSize() const
{
    const Sprite* sprite = ActiveSprite();
    // A sliced sprite can shrink until only its borders are left, so it asks for its least size
    // and not the full one.
    return sprite ? (IsSliced() ? sprite->MinSize() : sprite->Size()) / PixelsPerUnit() : Vector2();
}

// ---- Places --------------------------------------------------------------------------------------------------------

Rect SpriteGraphic::DrawingDimensions(bool preserveAspect) const
{
    Rect rect = GetPixelAdjustedRect();
    const Sprite* sprite = ActiveSprite();
    if (!sprite)
        return rect;
    const Vector2 size = sprite->Size();
    if (preserveAspect && size != Vector2())
    {
        const Vector2 pivot = GetRectTransform().Pivot();
        const float aspect = size.x / size.y;
        const Rect whole = rect;
        // The side that is too long is shortened, and the pivot decides where the spare room goes.
        // With a square sprite in 200 by 100, the aspect 1 is below 2, so the width becomes 100
        // and a pivot of 0.5 moves the left side by 50.
        if (aspect > whole.width / whole.height)
        {
            rect.height = whole.width / aspect;
            rect.y += (whole.height - rect.height) * pivot.y;
        }
        else
        {
            rect.width = whole.height * aspect;
            rect.x += (whole.width - rect.width) * pivot.x;
        }
    }
    const float width = std::nearbyint(size.x);
    const float height = std::nearbyint(size.y);
    const Vector4& padding = sprite->m_padding;
    // Padding is in the sprite's pixels and is applied as a share of its size. If a sprite 64 wide
    // has 8 clear pixels on either side, a rectangle 128 wide starts 16 further in and is 96 wide.
    return {
        rect.x + rect.width * padding.x / width, rect.y + rect.height * padding.y / height,
        rect.width * (width - padding.x - padding.z) / width, rect.height * (height - padding.y - padding.w) / height};
}

Vector4 SpriteGraphic::GetAdjustedBorders(Vector4 border, const Rect& rect) const
{
    const Vector2 own = GetRectTransform().Size();
    const auto adjust = [](float& first, float& last, float size, float ownSize)
    {
        // The rectangle may have been adjusted to whole pixels, and the borders follow it by the
        // same factor. A size of 0 can't be divided by, so the borders then stay as they are.
        const float scale = ownSize != 0 ? size / ownSize : 1;
        const float sum = (first + last) * scale;
        // When both borders together are longer than the side, they shrink in proportion until
        // they meet. Two of 20 on a side of 30 get the factor 0.75 and become 15 each.
        const float fitting = size < sum && sum != 0 ? scale * size / sum : scale;
        first *= fitting;
        last *= fitting;
    };
    adjust(border.x, border.z, rect.width, own.x);
    adjust(border.y, border.w, rect.height, own.y);
    return border;
}

// Needs an active sprite, which the caller has to check. The borders must be in units already and
// should come from GetAdjustedBorders, or the inner lines could cross.
SpriteGraphic::Slices SpriteGraphic::Slice(const Rect& rect, const Vector4& border) const
{
    const Sprite& sprite = *ActiveSprite();
    const Vector4 padding = sprite.m_padding * (1 / PixelsPerUnit());
    const Vector4 outer = sprite.OuterUV();
    const Vector4 inner = sprite.InnerUV();
    // Each entry holds two independent lines: its x cuts columns and its y cuts rows. Places and
    // UVs have the same order, so one index fits both.
    return {
        {Vector2{rect.x + padding.x, rect.y + padding.y}, Vector2{rect.x + border.x, rect.y + border.y},
         Vector2{rect.XMax() - border.z, rect.YMax() - border.w},
         Vector2{rect.XMax() - padding.z, rect.YMax() - padding.w}},
        {Vector2{outer.x, outer.y}, Vector2{inner.x, inner.y}, Vector2{inner.z, inner.w}, Vector2{outer.z, outer.w}}};
}

// Column and row go from 0 to 2, because the line after each is read too and there are four.
Rect SpriteGraphic::Slices::PlaceOf(std::size_t column, std::size_t row) const
{
    const Vector2 min{m_places[column].x, m_places[row].y};
    return {min.x, min.y, m_places[column + 1].x - min.x, m_places[row + 1].y - min.y};
}

Vector4 SpriteGraphic::Slices::UVOf(std::size_t column, std::size_t row) const
{
    return {m_uvs[column].x, m_uvs[row].y, m_uvs[column + 1].x, m_uvs[row + 1].y};
}

// ---- Pointers ------------------------------------------------------------------------------------------------------

bool SpriteGraphic::IsRaycastLocationValid(Vector2 screenPoint, const Camera* camera)
{
    if (m_alphaHitTestMinimumThreshold <= 0)
        return true;
    // No pixel is more opaque than 1, so nothing has to be sampled. Exactly 1 still goes on and
    // accepts fully opaque pixels.
    if (m_alphaHitTestMinimumThreshold > 1)
        return false;
    const Sprite* sprite = ActiveSprite();
    if (!sprite)
        return true;
    const auto local = ScreenPointToLocalPoint(GetRectTransform(), screenPoint, camera);
    if (!local)
        return false;

    const Rect rect = GetPixelAdjustedRect();
    const Vector2 pivot = GetRectTransform().Pivot();
    // The local point is measured from the pivot; this makes it count from the lower left corner,
    // as ToSpritePixels expects.
    const Vector2 place = *local + Vector2{rect.width * pivot.x, rect.height * pivot.y};
    const Vector2 pixel = ToSpritePixels(place, rect);
    const Rect& area = sprite->m_textureRect;
    // Clamped so that a point on or just beyond the edge doesn't read a neighbouring sprite's
    // pixels in a shared texture.
    const Vector2 inArea{std::clamp(pixel.x / area.width, 0.0F, 1.0F), std::clamp(pixel.y / area.height, 0.0F, 1.0F)};
    const Texture* texture = sprite->m_texture.Get();
    const Image* pixels = texture ? texture->Pixels() : nullptr;
    if (!pixels)
    {
        // Without pixels the opacity is unknown, so the whole rectangle takes pointers and the
        // error tells why.
        Console::Current().Write(
            MessageType::Error,
            "Using alphaHitTestMinimumThreshold greater than 0 on Image whose sprite texture cannot be read. The "
            "texture has no pixels. Also make sure to disable sprite packing for this sprite.",
            this);
        return true;
    }
    // From the sprite's area to the whole texture: the middle of an area that starts at 32 and is
    // 64 wide lies at 64, which is 0.5 in a texture of 128.
    const Vector2 uv{
        (area.x + area.width * inArea.x) / float(texture->Width()),
        (area.y + area.height * inArea.y) / float(texture->Height())};
    return IsShownAt({place.x / rect.width, place.y / rect.height}) &&
           pixels->Sample(uv).a >= m_alphaHitTestMinimumThreshold;
}

Vector2 SpriteGraphic::ToSpritePixels(Vector2 place, const Rect& rect) const
{
    const Sprite& sprite = *ActiveSprite();
    const Vector2 size = sprite.Size();
    if (!IsSliced())
        return {place.x * size.x / rect.width, place.y * size.y / rect.height};

    // Borders keep their size; what lies between them is stretched.
    const Vector4& border = sprite.m_border;
    const Vector4 drawn = GetAdjustedBorders(border * (1 / PixelsPerUnit()), rect);
    // Maps one axis. With one pixel per unit, a side of 100, a sprite of 30 and borders of 10,
    // place 95 lies in the last border and gives 95 - 70 = 25, while place 50 is halfway between
    // the borders and gives 15.
    const auto map =
        [](float at, float whole, float first, float last, float spriteSize, float spriteFirst, float spriteLast)
    {
        if (at <= first)
            return at;
        if (whole - at <= last)
            return at - (whole - spriteSize);
        const float between = whole - first - last;
        return Lerp(spriteFirst, spriteSize - spriteLast, between != 0 ? (at - first) / between : 0);
    };
    return {
        map(place.x, rect.width, drawn.x, drawn.z, size.x, border.x, border.z),
        map(place.y, rect.height, drawn.y, drawn.w, size.y, border.y, border.w)};
}

} // namespace Engine
