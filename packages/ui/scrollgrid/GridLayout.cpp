#include "packages/ui/scrollgrid/GridLayout.h"

#include <algorithm>
#include <limits>

namespace UI
{

void GridLayout::Build(const Settings& settings, IGridContent& content)
{
    constexpr float Never = std::numeric_limits<float>::infinity();
    m_settings = settings;
    m_objects.clear();
    m_rows.clear();
    m_groups.clear();
    m_rowLength = 0;
    m_position = settings.m_isEndless ? settings.m_groupSpacing : settings.m_startPadding;
    m_centresNextRow = settings.m_centresEnds && !settings.m_isEndless;

    const int groupCount = content.GroupCount();
    for (int group = 0; group < groupCount; ++group)
        AddGroup(content, group, Never);
    m_roundLength = m_position;
    m_roundRowCount = int(m_rows.size());

    if (settings.m_isEndless)
    {
        const float stopAfter = m_position + settings.m_groupSpacing + settings.m_windowLength;
        for (float before = -1; !m_rows.empty() && m_position < stopAfter && m_position > before;)
        {
            before = m_position; // Rounds without a length would never get there.
            for (int group = 0; group < groupCount && AddGroup(content, group, stopAfter);)
                ++group;
        }
    }
    else if (settings.m_centresEnds)
    {
        const float footer =
            !m_rows.empty() && m_rows.back().m_isHeaderFooter ? m_rows.back().m_end - m_rows.back().m_start : 0;
        m_position += (settings.m_windowLength - m_rowLength) / 2 - footer;
    }
    else
        m_position += settings.m_endPadding;
    m_length = m_position;
    FillCells();
}

// False when it ends before all items have their place, since the stop lies behind.
bool GridLayout::AddGroup(IGridContent& content, int group, float stopAfter)
{
    if (!m_groups.empty())
        m_position += m_settings.m_groupSpacing;
    const IGridContent::Group size = content.GroupAt(group);
    m_groups.push_back({m_position, m_position, group});
    AddHeaderFooter(size.m_header);
    m_position += m_settings.m_groupStartPadding;

    m_firstRow = int(m_rows.size());
    m_taken.assign(std::size_t(m_settings.m_columnCount), 0);
    int row = m_firstRow;
    int end = m_firstRow + 1;
    int stopRow = std::numeric_limits<int>::max();
    int lengthSpan = stopRow; // Of the item that the present row has its length from.
    for (int i = 0; i < size.m_itemCount; ++i)
    {
        const IGridContent::Item item = content.ItemAt(group, i);
        const int columnSpan =
            item.m_columnSpan <= 0 ? m_settings.m_columnCount : std::min(item.m_columnSpan, m_settings.m_columnCount);
        const int rowSpan = std::max(item.m_rowSpan, 1);
        int column = FindColumns(columnSpan);
        for (; column == None; column = FindColumns(columnSpan))
        {
            ++row;
            for (int& taken : m_taken)
                taken = std::max(taken - 1, 0);
        }
        if (row > stopRow)
        {
            // What is begun gets its rows, but the content ends before them.
            const float stoppedAt = m_position;
            AddRows(end);
            m_groups.back().m_end = std::exchange(m_position, stoppedAt);
            return false;
        }

        const float length = item.m_length / float(rowSpan);
        if (row > int(m_rows.size()))
        {
            AddRows(row);
            lengthSpan = std::numeric_limits<int>::max();
            if (m_position > stopAfter)
                stopRow = row;
        }
        // Items that cover fewer rows know better how long one is.
        if (rowSpan < lengthSpan)
            m_rowLength = length;
        else if (rowSpan == lengthSpan)
            m_rowLength = std::max(m_rowLength, length);
        lengthSpan = std::min(lengthSpan, rowSpan);

        std::fill_n(m_taken.begin() + column, columnSpan, rowSpan);
        m_objects.push_back({column, row, columnSpan, rowSpan, group, i});
        end = std::max(end, row + rowSpan);
    }
    AddRows(end);
    AddHeaderFooter(m_settings.m_groupEndPadding + size.m_footer);
    m_groups.back().m_end = m_position;
    return true;
}

int GridLayout::FindColumns(int count) const
{
    const auto found = std::ranges::search_n(m_taken, count, 0);
    return found.empty() ? None : int(found.begin() - m_taken.begin());
}

void GridLayout::AddHeaderFooter(float length)
{
    if (length <= 0)
        return;
    m_rows.push_back({m_position, m_position + length, int(m_groups.size()) - 1, true});
    m_position += length;
}

void GridLayout::AddRows(int end)
{
    while (int(m_rows.size()) < end)
    {
        if (int(m_rows.size()) != m_firstRow)
            m_position += m_settings.m_rowSpacing;
        else if (std::exchange(m_centresNextRow, false))
            CentreFirstRow();
        m_rows.push_back({m_position, m_position + m_rowLength, int(m_groups.size()) - 1});
        m_position += m_rowLength;
    }
}

// With the header that stands above it.
void GridLayout::CentreFirstRow()
{
    const float movement = (m_settings.m_windowLength - m_rowLength) / 2 - m_position;
    const auto move = [movement](auto& what)
    {
        what.m_start += movement;
        what.m_end += movement;
    };
    std::ranges::for_each(m_rows, move);
    std::ranges::for_each(m_groups, move);
    m_position += movement;
}

void GridLayout::FillCells()
{
    const auto columnCount = std::size_t(m_settings.m_columnCount);
    m_cells.assign(columnCount * m_rows.size(), None);
    for (std::size_t i = 0; i < m_objects.size(); ++i)
    {
        const Object& object = m_objects[i];
        for (int row = object.m_row; row < object.m_row + object.m_rowSpan; ++row)
            std::fill_n(
                m_cells.begin() + std::ptrdiff_t(std::size_t(row) * columnCount) + object.m_column, object.m_columnSpan,
                int(i));
    }
}

// ---- Questions -----------------------------------------------------------------------------------------------------

int GridLayout::ObjectAt(int column, int row) const
{
    return m_cells.at(std::size_t(row) * std::size_t(m_settings.m_columnCount) + std::size_t(column));
}

GridLayout::Range GridLayout::RowsBetween(float start, float end) const
{
    if (m_rows.empty())
        return {0, -1};
    const auto first = std::ranges::lower_bound(m_rows, start, {}, &Row::m_end);
    const auto last = std::ranges::upper_bound(m_rows, end, {}, &Row::m_start);
    const int lastRow = int(m_rows.size()) - 1;
    return {std::min(int(first - m_rows.begin()), lastRow), std::max(int(last - m_rows.begin()) - 1, 0)};
}

GridLayout::Range GridLayout::ObjectsIn(Range rows) const
{
    const int none = int(m_objects.size());
    int first = none;
    // Headers, footers and empty groups have rows without any.
    for (int row = rows.first; row <= rows.second && first == none; ++row)
        for (int column = 0; column < m_settings.m_columnCount; ++column)
            if (const int object = ObjectAt(column, row); object != None)
                first = std::min(first, object);
    if (first == none)
        return {0, -1};
    // Objects begin in the order of the rows.
    const auto end = std::ranges::upper_bound(m_objects, rows.second, {}, &Object::m_row);
    return {first, int(end - m_objects.begin()) - 1};
}

int GridLayout::RowNear(float position, Range rows) const
{
    const auto isHeaderFooter = [this](int row) { return m_rows[std::size_t(row)].m_isHeaderFooter; };
    const auto begin = m_rows.begin() + rows.first;
    const auto behind = std::ranges::upper_bound(begin, m_rows.begin() + rows.second + 1, position, {}, &Row::Middle);
    int before = std::max(int(behind - m_rows.begin()) - 1, rows.first);
    int after = std::min(before + 1, rows.second);
    while (before > 0 && isHeaderFooter(before))
        --before;
    while (after < int(m_rows.size()) - 1 && isHeaderFooter(after))
        ++after;
    if (isHeaderFooter(before))
        return after;
    if (isHeaderFooter(after))
        return before;
    const auto distance = [&](int row) { return std::abs(m_rows[std::size_t(row)].Middle() - position); };
    return distance(before) < distance(after) ? before : after;
}

} // namespace UI
