#pragma once

#include <utility>
#include <vector>

namespace UI
{

// What a grid shows: groups of items. A plain list is one group.
class IGridContent
{
public:
    struct Group
    {
        int m_itemCount = 0;
        float m_header = 0; // Lengths.
        float m_footer = 0;
    };
    // Spans count columns and rows; a column span of 0 means all columns.
    struct Item
    {
        int m_columnSpan = 1;
        int m_rowSpan = 1;
        float m_length = 0;
    };

    virtual ~IGridContent() = default;
    virtual int GroupCount() = 0;
    virtual Group GroupAt(int group) = 0;
    virtual Item ItemAt(int group, int item) = 0;
};

// The rows of a grid, and which items lie in them. Positions count along the way that the grid scrolls, from the start
// of its content. Items fill the columns row by row, in their order; each object is an item in its place. An endless
// grid has a whole round of all items and then as many again as the window shows, so there are several objects for some
// items.
class GridLayout
{
public:
    struct Settings
    {
        int m_columnCount = 1;
        float m_windowLength = 0;
        float m_rowSpacing = 0;
        float m_startPadding = 0;
        float m_endPadding = 0;
        float m_groupSpacing = 0;
        float m_groupStartPadding = 0;
        float m_groupEndPadding = 0;
        bool m_isEndless = false;
        bool m_centresEnds = false; // The first and the last row can come to the middle of the window.
    };
    void Build(const Settings& settings, IGridContent& content);

    struct Object
    {
        int m_column = 0;
        int m_row = 0;
        int m_columnSpan = 1;
        int m_rowSpan = 1;
        int m_group = 0;
        int m_item = 0; // Within its group.
    };
    struct Row
    {
        float m_start = 0;
        float m_end = 0;
        int m_group = 0;               // An index of Groups().
        bool m_isHeaderFooter = false; // Holds no items.

        float Middle() const { return (m_start + m_end) / 2; }
    };
    struct Group
    {
        float m_start = 0;
        float m_end = 0;
        int m_group = 0;
    };
    const std::vector<Object>& Objects() const { return m_objects; }
    const std::vector<Row>& Rows() const { return m_rows; }
    const std::vector<Group>& Groups() const { return m_groups; }

    float Length() const { return m_length; }
    // Of one round: where an endless grid begins again, and how many rows that are.
    float RoundLength() const { return m_roundLength; }
    int RoundRowCount() const { return m_roundRowCount; }

    // The first and the last; none when the first comes after the last.
    using Range = std::pair<int, int>;
    Range RowsBetween(float start, float end) const;
    Range ObjectsIn(Range rows) const;
    // The nearest one to a position, among some rows. Headers and footers don't count.
    int RowNear(float position, Range rows) const;

    static constexpr int None = -1;
    // The object that covers a cell.
    int ObjectAt(int column, int row) const;

private:
    bool AddGroup(IGridContent& content, int group, float stopAfter);
    void AddRows(int end);
    void AddHeaderFooter(float length);
    void CentreFirstRow();
    int FindColumns(int count) const;
    void FillCells();

    Settings m_settings;
    std::vector<Object> m_objects;
    std::vector<Row> m_rows;
    std::vector<Group> m_groups;
    std::vector<int> m_cells; // Objects, row by row.
    float m_length = 0;
    float m_roundLength = 0;
    int m_roundRowCount = 0;

    // While it is built.
    float m_position = 0;
    float m_rowLength = 0;
    int m_firstRow = 0; // The group's first one with items.
    bool m_centresNextRow = false;
    std::vector<int> m_taken; // For how many rows from the present one on each column is.
};

} // namespace UI
