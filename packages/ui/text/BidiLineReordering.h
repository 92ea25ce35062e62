#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace UI
{

// A character's place among those of its line.
struct DisplayedCharacter
{
    std::size_t m_index;
    bool m_isRightToLeft;

    bool operator==(const DisplayedCharacter&) const = default;
};

class BidiLineReordering
{
public:
    BidiLineReordering() = delete;

    // A line's characters from left to right, out of their levels.
    static void ResolveDisplayOrder(std::span<const std::int8_t> levels, std::vector<DisplayedCharacter>& displayOrder);
};

} // namespace UI
