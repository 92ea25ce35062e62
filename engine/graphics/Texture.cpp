#include "engine/graphics/Texture.h"

#include "engine/context/Context.h"

#include <algorithm>

namespace Engine
{

namespace
{
const ApplicationState<Texture> s_screen;
} // namespace

Texture& DrawnScreen()
{
    return *s_screen;
}

Texture Texture::Cut(int left, int bottom, int width, int height) const
{
    Texture part(width, height);
    const int firstX = std::max(left, 0);
    const int endX = std::min(left + width, m_width);
    for (int y = std::max(bottom, 0); y < std::min(bottom + height, m_height) && firstX < endX; ++y)
        std::copy_n(Pixel(firstX, y), (endX - firstX) * 3, part.Pixel(firstX - left, y - bottom));
    return part;
}

} // namespace Engine
