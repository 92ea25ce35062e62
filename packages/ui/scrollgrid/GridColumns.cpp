#include "packages/ui/scrollgrid/GridColumns.h"

#include "engine/objects/Values.h"

namespace UI
{

void ColumnPreference::Visit(Engine::Archive& archive)
{
    archive.Field("Width", m_width);
    archive.Field("IsFixed", m_isFixed);
}

void ColumnProfile::Visit(Engine::Archive& archive)
{
    archive.Field("WidthGreaterThan", m_widthGreaterThan);
    archive.Field("ColumnPreferences", m_columnPreferences);
}

std::span<const ColumnPreference> ColumnProfile::Choose(std::span<const ColumnProfile> profiles, float width)
{
    static constexpr ColumnPreference OneColumn[]{{}};
    if (profiles.empty() || profiles.front().m_columnPreferences.empty())
        return OneColumn;
    const ColumnProfile* chosen = &profiles.front();
    for (const ColumnProfile& profile : profiles.subspan(1))
        if (width > profile.m_widthGreaterThan)
            chosen = &profile;
    return chosen->m_columnPreferences;
}

void GridColumns::Arrange(std::span<const ColumnPreference> columns, const Room& room)
{
    float left = room.m_width - room.m_startPadding - room.m_endPadding - room.m_spacing * float(columns.size() - 1);
    int shares = 0;
    for (const ColumnPreference& column : columns)
        if (column.m_isFixed)
            left -= float(column.m_width);
        else
            shares += column.m_width;
    const float share = shares >= 1 ? left / float(shares) : 0;

    m_starts.clear();
    m_ends.clear();
    float position = room.m_startPadding;
    for (const ColumnPreference& column : columns)
    {
        m_starts.push_back(position);
        position += float(column.m_width) * (column.m_isFixed ? 1 : share);
        m_ends.push_back(position);
        position += room.m_spacing;
    }
}

} // namespace UI
