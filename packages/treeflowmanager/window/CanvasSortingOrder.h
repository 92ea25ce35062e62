#pragma once

#include "engine/ui/canvas/Canvas.h"

#include <compare>
#include <cstdint>

namespace Flow
{

// Where a canvas lies among all others: a greater one covers the smaller. Layers count first.
struct CanvasSortingOrder
{
    std::int64_t m_value = 0;

    static constexpr CanvasSortingOrder Get(int sortingLayer, int sortingOrder)
    {
        constexpr std::uint32_t SignBit = 0x80000000; // Turned, so that orders below 0 come first.
        return {std::int64_t(sortingLayer) << 32 | std::int64_t(std::uint32_t(sortingOrder) ^ SignBit)};
    }
    static CanvasSortingOrder Get(const Engine::Canvas& canvas)
    {
        return Get(canvas.m_sortingLayer, canvas.m_sortingOrder);
    }

    auto operator<=>(const CanvasSortingOrder&) const = default;
};

} // namespace Flow
