#pragma once

#include "engine/graphics/Texture.h"

namespace Engine
{

// A picture as a part of a texture. Sides come in the order left, bottom, right, top; lengths are pixels.
class Sprite : public Asset
{
public:
    static Sprite& Create(Texture& texture, const Rect& textureRect);
    static Sprite& Create(Texture& texture);

    Ref<Texture> m_texture;
    Rect m_textureRect;
    Vector4 m_padding; // Clear borders that the texture leaves out.
    Vector4 m_border;  // What keeps its size when the picture is stretched.
    float m_pixelsPerUnit = 100;

    Vector2 Size() const;    // With the padding.
    Vector2 MinSize() const; // Of the borders.
    // The texture's coordinates around the picture, and inside its borders: from, then to.
    Vector4 OuterUV() const;
    Vector4 InnerUV() const;

    static void Describe(TypeBuilder<Sprite>& type);

private:
    Vector4 ToUV(const Vector4& pixels) const;
};

} // namespace Engine
