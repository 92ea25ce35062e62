#pragma once

#include "engine/maths/Vector.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

// Pixels, from the bottom row up.
class Image
{
public:
    Image() = default;
    Image(int width, int height, Colour32 colour = {0, 0, 0, 255})
        : m_width(width),
          m_height(height),
          m_pixels(std::size_t(width) * std::size_t(height), colour)
    {
    }

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    Colour32& Pixel(int x, int y) { return m_pixels[std::size_t(y) * std::size_t(m_width) + std::size_t(x)]; }
    const Colour32& Pixel(int x, int y) const { return const_cast<Image*>(this)->Pixel(x, y); }

    // The part of that size whose lower left corner is there; black where it lies outside.
    Image Cut(int left, int bottom, int width, int height) const;
    // Between pixels, with (0, 0) and (1, 1) for the outer corners.
    Colour Sample(Vector2 uv) const;

private:
    int m_width = 0;
    int m_height = 0;
    std::vector<Colour32> m_pixels;
};

// None for what is no such picture.
std::optional<Image> ReadPng(std::string_view file);
std::string WritePng(const Image& image);

} // namespace Engine
