#include "packages/ui/images/ImageSlicedExtended.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ImageSlicedExtended> s_type;
} // namespace

void ImageSlicedExtended::Describe(Engine::TypeBuilder<ImageSlicedExtended>& type)
{
    type.Base<Engine::UIImage>();
    type.Fields<
        &ImageSlicedExtended::m_keepCenterSize, &ImageSlicedExtended::m_keepCenterPositionX,
        &ImageSlicedExtended::m_keepCenterPositionY>();
}

Engine::Vector4 ImageSlicedExtended::BorderIn(const Engine::Rect& rect) const
{
    const Engine::Sprite& sprite = *ActiveSprite();
    const Engine::Vector2 middle = (sprite.Size() - sprite.MinSize()) / PixelsPerUnit();
    Engine::Vector4 border = UIImage::BorderIn(rect);
    if (Keeps(SlicedKeepCenterSize::KeepHorizontal))
    {
        const float free = rect.width - middle.x;
        border.x = m_keepCenterPositionX * free;
        border.z = free - border.x;
    }
    if (Keeps(SlicedKeepCenterSize::KeepVertical))
    {
        const float free = rect.height - middle.y;
        border.y = m_keepCenterPositionY * free;
        border.w = free - border.y;
    }
    return border;
}

} // namespace UI
