#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Engine
{

// Pixels of 24 bits, red, green and blue, from the bottom row up.
class Texture
{
public:
    Texture() = default;
    Texture(int width, int height)
        : m_width(width),
          m_height(height),
          m_pixels(std::size_t(width) * std::size_t(height) * 3)
    {
    }

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    std::uint8_t* Pixel(int x, int y)
    {
        return &m_pixels[(std::size_t(y) * std::size_t(m_width) + std::size_t(x)) * 3];
    }
    const std::uint8_t* Pixel(int x, int y) const { return const_cast<Texture*>(this)->Pixel(x, y); }

    // The part of that size whose lower left corner is there; black where it lies outside.
    Texture Cut(int left, int bottom, int width, int height) const;

private:
    int m_width = 0;
    int m_height = 0;
    std::vector<std::uint8_t> m_pixels;
};

// What the current application has drawn last; drawing writes it.
Texture& DrawnScreen();

} // namespace Engine
