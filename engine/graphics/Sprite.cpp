#include "engine/graphics/Sprite.h"

#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<Sprite> s_sprite;
} // namespace

Sprite& Sprite::Create(Texture& texture, const Rect& textureRect)
{
    auto& sprite = Asset::Create<Sprite>();
    sprite.m_texture = &texture;
    sprite.m_textureRect = textureRect;
    return sprite;
}

Sprite& Sprite::Create(Texture& texture)
{
    return Create(texture, {0, 0, float(texture.Width()), float(texture.Height())});
}

Vector2 Sprite::Size() const
{
    return {m_textureRect.width + m_padding.x + m_padding.z, m_textureRect.height + m_padding.y + m_padding.w};
}

Vector2 Sprite::MinSize() const
{
    return {m_border.x + m_border.z, m_border.y + m_border.w};
}

Vector4 Sprite::OuterUV() const
{
    return ToUV({m_textureRect.x, m_textureRect.y, m_textureRect.XMax(), m_textureRect.YMax()});
}

Vector4 Sprite::InnerUV() const
{
    return ToUV(
        {m_textureRect.x - m_padding.x + m_border.x, m_textureRect.y - m_padding.y + m_border.y,
         m_textureRect.XMax() + m_padding.z - m_border.z, m_textureRect.YMax() + m_padding.w - m_border.w});
}

Vector4 Sprite::ToUV(const Vector4& pixels) const
{
    if (!m_texture)
        return {0, 0, 1, 1};
    const Vector2 size{float(m_texture->Width()), float(m_texture->Height())};
    return {pixels.x / size.x, pixels.y / size.y, pixels.z / size.x, pixels.w / size.y};
}

void Sprite::Describe(TypeBuilder<Sprite>& type)
{
    type.Base<Asset>();
    type.Fields<
        &Sprite::m_texture, &Sprite::m_textureRect, &Sprite::m_padding, &Sprite::m_border, &Sprite::m_pixelsPerUnit>();
}

} // namespace Engine
