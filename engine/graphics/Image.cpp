#include "engine/graphics/Image.h"

#include <stdexcept>

#include <png.h>

namespace Engine
{

Image Image::Cut(int left, int bottom, int width, int height) const
{
    Image part(width, height);
    const int firstX = std::max(left, 0);
    const int endX = std::min(left + width, m_width);
    for (int y = std::max(bottom, 0); y < std::min(bottom + height, m_height) && firstX < endX; ++y)
        std::copy_n(&Pixel(firstX, y), endX - firstX, &part.Pixel(firstX - left, y - bottom));
    return part;
}

Colour Image::Sample(Vector2 uv) const
{
    const float x = std::clamp(uv.x * float(m_width) - 0.5F, 0.0F, float(m_width - 1));
    const float y = std::clamp(uv.y * float(m_height) - 0.5F, 0.0F, float(m_height - 1));
    const int left = int(x);
    const int bottom = int(y);
    const auto mix = [&](std::uint8_t Colour32::*channel)
    {
        const auto row = [&](int atY)
        {
            return Lerp(
                float(Pixel(left, atY).*channel), float(Pixel(std::min(left + 1, m_width - 1), atY).*channel),
                x - float(left));
        };
        return Lerp(row(bottom), row(std::min(bottom + 1, m_height - 1)), y - float(bottom)) / 255;
    };
    return {mix(&Colour32::r), mix(&Colour32::g), mix(&Colour32::b), mix(&Colour32::a)};
}

std::optional<Image> ReadPng(std::string_view file)
{
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size()))
        return std::nullopt;
    png.format = PNG_FORMAT_RGBA;
    Image image(int(png.width), int(png.height));
    // A negative row size fills from the bottom.
    if (!png_image_finish_read(&png, nullptr, &image.Pixel(0, 0), -int(png.width) * 4, nullptr))
        return std::nullopt;
    return image;
}

std::string WritePng(const Image& image)
{
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = png_uint_32(image.Width());
    png.height = png_uint_32(image.Height());
    png.format = PNG_FORMAT_RGBA;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string file(size, '\0');
    if (!png_image_write_to_memory(&png, file.data(), &size, false, &image.Pixel(0, 0), -image.Width() * 4, nullptr))
        throw std::runtime_error(std::string("the picture can't be written: ") + png.message);
    file.resize(size);
    return file;
}

} // namespace Engine
