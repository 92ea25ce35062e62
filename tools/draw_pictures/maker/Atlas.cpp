/*
 * Packs pictures into one image, row above row, and keeps the place of each. The constructor sorts
 * indices, not the pictures, so the places stay in the order of the input. It works out all places
 * first and checks the size before it makes the image, so too large a set fails before a pixel is
 * copied.
 */
#include "tools/draw_pictures/maker/Atlas.h"

#include <cmath>
#include <numeric>
#include <stdexcept>

namespace Tools
{

using Engine::Image;

namespace
{

constexpr int Margin = 2; // Each picture's edge goes on so far: the device mixes neighbouring pixels.
constexpr int MaxSize = 4096;

int WidthFor(const std::vector<Image>& pictures)
{
    int widest = 0;
    double area = 0;
    for (const Image& picture : pictures)
    {
        widest = std::max(widest, picture.Width() + 2 * Margin);
        area += double(picture.Width() + 2 * Margin) * (picture.Height() + 2 * Margin);
    }
    // Four pictures of 96 by 96 take 100 by 100 each with their margins: the root of 40000 is 200,
    // so the width is 220 and two fit in a row. The widest picture must fit in any case.
    return std::max(widest, int(std::sqrt(area) * 1.1));
}

void Copy(const Image& picture, Atlas::Place place, Image& to)
{
    for (int y = -Margin; y < picture.Height() + Margin; ++y)
        for (int x = -Margin; x < picture.Width() + Margin; ++x)
            to.Pixel(place.m_left + x, place.m_bottom + y) =
                picture.Pixel(std::clamp(x, 0, picture.Width() - 1), std::clamp(y, 0, picture.Height() - 1));
}

} // namespace

// In rows, the highest pictures first.
Atlas::Atlas(const std::vector<Image>& pictures) : m_places(pictures.size())
{
    std::vector<std::size_t> order(pictures.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](std::size_t i) { return pictures[i].Height(); });

    const int width = WidthFor(pictures);
    int left = 0;
    int row = 0;
    int right = 0;
    int top = 0;
    for (const std::size_t i : order)
    {
        const int across = pictures[i].Width() + 2 * Margin;
        if (left + across > width)
        {
            left = 0;
            // The highest picture of a row comes first, so top lies above all of that row.
            row = top;
        }
        m_places[i] = {left + Margin, row + Margin};
        left += across;
        right = std::max(right, left);
        top = std::max(top, row + pictures[i].Height() + 2 * Margin);
    }
    if (right > MaxSize || top > MaxSize)
        throw std::runtime_error("the pictures need a texture larger than phones have");

    m_image = Image(right, top, {0, 0, 0, 0});
    for (std::size_t i = 0; i < pictures.size(); ++i)
        Copy(pictures[i], m_places[i], m_image);
}

} // namespace Tools
