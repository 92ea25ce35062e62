#include "packages/ui/text/BidiLineReordering.h"

#include <algorithm>

namespace UI
{

void BidiLineReordering::ResolveDisplayOrder(
    std::span<const std::int8_t> levels, std::vector<DisplayedCharacter>& displayOrder)
{
    displayOrder.clear();
    for (std::size_t i = 0; i < levels.size(); ++i)
        displayOrder.push_back({i, levels[i] % 2 == 1});

    // Whatever runs the other way than its surroundings is turned, from the innermost out.
    const std::int8_t highest = levels.empty() ? std::int8_t(0) : std::ranges::max(levels);
    for (std::int8_t level = highest; level > 0; --level)
    {
        const auto isInside = [&](const DisplayedCharacter& character) { return levels[character.m_index] >= level; };
        for (auto begin = displayOrder.begin(); begin != displayOrder.end();)
        {
            begin = std::find_if(begin, displayOrder.end(), isInside);
            const auto end = std::find_if_not(begin, displayOrder.end(), isInside);
            std::reverse(begin, end);
            begin = end;
        }
    }
}

} // namespace UI
