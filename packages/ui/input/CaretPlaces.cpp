#include "packages/ui/input/CaretPlaces.h"

namespace UI
{

std::size_t CaretPlaces::VisibleAt(std::size_t position) const
{
    return m_text.InputFieldRawToVisibleTextCharIndices()[std::min(position, TextLength())];
}

std::size_t CaretPlaces::LineOfVisible(std::size_t visible) const
{
    const auto line = std::ranges::upper_bound(Lines(), visible, {}, &Line::m_end);
    return std::min(std::size_t(line - Lines().begin()), Lines().size() - 1);
}

// ---- To places -----------------------------------------------------------------------------------------------------

float CaretPlaces::XOfVisible(std::size_t visible) const
{
    const Line& line = Lines()[LineOfVisible(visible)];
    const Character& character = Characters()[visible];
    const bool isRTL = IsRTL(character.m_rawCharIndex);
    const bool isAtStart = visible == line.m_start;
    if (isAtStart || (visible + 1 == line.m_end && line.m_hasMarker))
        return isAtStart == isRTL ? Drawn(line.m_end - 1).m_x2 : Drawn(line.m_start).m_x1;

    // Where the direction changes, behind the last letter rather than before the next one.
    const Character& previous = Characters()[visible - 1];
    if (previous.m_isRTL != character.m_isRTL)
        return character.m_isRTL ? previous.m_x2 : previous.m_x1;
    return character.m_isRTL ? character.m_x2 : character.m_x1;
}

std::vector<Engine::Rect> CaretPlaces::RectanglesOf(std::size_t start, std::size_t end) const
{
    std::vector<Engine::Rect> rectangles;
    const std::size_t visibleEnd = VisibleAt(end);
    for (std::size_t first = VisibleAt(start); first < visibleEnd;)
    {
        const Line& line = Lines()[LineOfVisible(first)];
        const bool isRTL = Characters()[first].m_isRTL;
        std::size_t last = first;
        while (last + 1 < std::min(visibleEnd, line.m_end) && Characters()[last + 1].m_isRTL == isRTL)
            ++last;
        const float left = Characters()[isRTL ? last : first].m_x1;
        const float right = Characters()[isRTL ? first : last].m_x2;
        rectangles.push_back({left, line.m_y1, right - left, line.Height()});
        first = last + 1;
    }
    return rectangles;
}

Engine::Vector2 CaretPlaces::Size() const
{
    float width = 0;
    for (const Line& line : Lines())
        width = std::max(width, Drawn(line.m_end - 1).m_x2 - Drawn(line.m_start).m_x1);
    return {width, Lines().front().m_y2 - Lines().back().m_y1};
}

// ---- To positions --------------------------------------------------------------------------------------------------

std::size_t CaretPlaces::PositionAt(Engine::Vector2 point) const
{
    if (point.y > Lines().front().m_y2)
        return 0;
    for (std::size_t i = 0; i < Lines().size(); ++i)
    {
        const float bottom = Lines()[i].m_y1;
        const float border = i + 1 < Lines().size() ? (bottom + Lines()[i + 1].m_y2) / 2 : bottom;
        if (point.y > border)
            return PositionOnLine(Lines()[i], point.x);
    }
    return TextLength();
}

std::size_t CaretPlaces::PositionOnLine(const Line& line, float x) const
{
    const std::size_t start = Characters()[line.m_start].m_rawCharIndex;
    const std::size_t end = Characters()[line.m_end - 1].m_rawCharIndex;
    const bool isRTL = IsRTL(start);
    if (x < Drawn(line.m_start).m_x1)
        return isRTL ? end : start;
    for (std::size_t i = line.m_start; i < line.m_end; ++i)
    {
        const Character& character = Drawn(i);
        if (x >= character.m_x2)
            continue;
        const bool isBefore = (x < (character.m_x1 + character.m_x2) / 2) != character.m_isRTL;
        const std::size_t visible = m_text.InputFieldRenderToVisibleTextCharIndices()[i];
        if (isBefore)
            return character.m_rawCharIndex;
        return visible + 1 < line.m_end ? Characters()[visible + 1].m_rawCharIndex
                                        : std::min(character.m_rawCharIndex + 1, TextLength());
    }
    return isRTL ? start : end;
}

std::size_t CaretPlaces::Nearest(const Line& line, float x) const
{
    std::size_t nearest = line.m_start;
    for (std::size_t i = line.m_start; i < line.m_end; ++i)
        if (std::abs(XOfVisible(i) - x) < std::abs(XOfVisible(nearest) - x))
            nearest = i;
    return Characters()[nearest].m_rawCharIndex;
}

std::size_t CaretPlaces::Above(std::size_t position) const
{
    const std::size_t line = LineOfVisible(VisibleAt(position));
    return line == 0 ? 0 : Nearest(Lines()[line - 1], XOf(position));
}

std::size_t CaretPlaces::Below(std::size_t position) const
{
    const std::size_t line = LineOfVisible(VisibleAt(position));
    return line + 1 == Lines().size() ? TextLength() : Nearest(Lines()[line + 1], XOf(position));
}

std::size_t CaretPlaces::Beside(std::size_t position, float direction) const
{
    const Line& line = LineOf(position);
    const float x = XOf(position);
    float nearest = std::numeric_limits<float>::infinity();
    for (std::size_t i = line.m_start; i < line.m_end; ++i)
        if (const float distance = (XOfVisible(i) - x) * direction; distance > 0 && distance < nearest)
        {
            nearest = distance;
            position = Characters()[i].m_rawCharIndex;
        }
    return position;
}

} // namespace UI
