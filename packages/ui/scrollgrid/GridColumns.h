#pragma once

#include <span>
#include <vector>

namespace Engine
{
class Archive;
} // namespace Engine

namespace UI
{

struct ColumnPreference
{
    int m_width = 1; // In units when it is fixed; otherwise its share of what the fixed ones leave.
    bool m_isFixed = false;

    void Visit(Engine::Archive& archive);
};

// The columns for windows wider than that. Profiles stand in rising order; the first one serves for all widths.
struct ColumnProfile
{
    float m_widthGreaterThan = 0;
    std::vector<ColumnPreference> m_columnPreferences;

    void Visit(Engine::Archive& archive);

    // The last one that the window is wide enough for. One column of full width when there are no profiles.
    static std::span<const ColumnPreference> Choose(std::span<const ColumnProfile> profiles, float width);
};

// Where the columns of a grid lie.
class GridColumns
{
public:
    struct Room
    {
        float m_width = 0;
        float m_spacing = 0;
        float m_startPadding = 0;
        float m_endPadding = 0;
    };
    void Arrange(std::span<const ColumnPreference> columns, const Room& room);

    int Count() const { return int(m_starts.size()); }
    float Start(int column) const { return m_starts[std::size_t(column)]; }
    float End(int column) const { return m_ends[std::size_t(column)]; }

private:
    std::vector<float> m_starts;
    std::vector<float> m_ends;
};

} // namespace UI
