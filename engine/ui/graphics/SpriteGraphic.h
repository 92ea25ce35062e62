#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/ui/canvas/IRaycastFilter.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/layout/ILayoutElement.h"

#include <array>

namespace Engine
{

// The base of graphics that show a sprite. Without one they are a plain rectangle.
class SpriteGraphic : public MaskableGraphic, public ILayoutElement, public IRaycastFilter
{
public:
    void SetSprite(Sprite* sprite);
    // Shown in place of the sprite, as long as it is set.
    void SetOverrideSprite(Sprite* sprite);
    // The one that shows.
    Sprite* ActiveSprite() const { return m_overrideSprite ? m_overrideSprite.Get() : m_sprite.Get(); }
    bool HasBorder() const { return ActiveSprite() && ActiveSprite()->m_border != Vector4(); }

    // How opaque the sprite must be at a place to take pointers there. 0 takes them all, more than 1 none.
    float m_alphaHitTestMinimumThreshold = 0;

    // The sprite's pixels in one unit of the interface.
    virtual float PixelsPerUnit() const;
    Texture* MainTexture() override;

    float MinWidth() override { return 0; }
    float PreferredWidth() override { return PreferredSize().x; }
    float MinHeight() override { return 0; }
    float PreferredHeight() override { return PreferredSize().y; }

    bool IsRaycastLocationValid(Vector2 screenPoint, const Camera* camera) override;
    static void Describe(TypeBuilder<SpriteGraphic>& type);

protected:
    virtual Vector2 PreferredSize() const;
    // Whether the sprite's borders keep their size.
    virtual bool IsSliced() const = 0;
    // Whether a place shows at all, as a fraction of the rectangle.
    virtual bool IsShownAt(Vector2 /*place*/) const { return true; }

    // The rectangle without the sprite's clear padding. Keeping the sprite's shape may make it smaller.
    Rect DrawingDimensions(bool preserveAspect) const;

    // Scaled with the rectangle's adjustment to pixels, and down to what fits into it. Sides as a sprite has them.
    Vector4 GetAdjustedBorders(Vector4 border, const Rect& rect) const;

    // The four lines across and the four up that cut the sprite, from the outside to the outside.
    struct Slices
    {
        std::array<Vector2, 4> m_places;
        std::array<Vector2, 4> m_uvs;

        Rect PlaceOf(std::size_t column, std::size_t row) const;
        Vector4 UVOf(std::size_t column, std::size_t row) const;
    };
    Slices Slice(const Rect& rect, const Vector4& border) const;

private:
    Vector2 ToSpritePixels(Vector2 place, const Rect& rect) const;

    Ref<Sprite> m_sprite;
    Ref<Sprite> m_overrideSprite;
};

} // namespace Engine
