#include "packages/ui/scrollgrid/GridColumns.h"
#include "packages/ui/scrollgrid/GridLayout.h"

#include <random>

#include <gtest/gtest.h>

using namespace UI;

namespace
{

struct Content : IGridContent
{
    std::vector<std::pair<Group, std::vector<Item>>> m_groups;

    explicit Content(std::vector<Item> items) { Add({}, std::move(items)); }
    void Add(Group group, std::vector<Item> items)
    {
        group.m_itemCount = int(items.size());
        m_groups.emplace_back(group, std::move(items));
    }
    int GroupCount() override { return int(m_groups.size()); }
    Group GroupAt(int group) override { return m_groups[std::size_t(group)].first; }
    Item ItemAt(int group, int item) override { return m_groups[std::size_t(group)].second[std::size_t(item)]; }
};

using Places = std::vector<std::pair<float, float>>;
Places RowsOf(const GridLayout& layout)
{
    Places rows;
    for (const GridLayout::Row& row : layout.Rows())
        rows.emplace_back(row.m_start, row.m_end);
    return rows;
}

std::vector<std::pair<int, int>> CellsOf(const GridLayout& layout)
{
    std::vector<std::pair<int, int>> cells;
    for (const GridLayout::Object& object : layout.Objects())
        cells.emplace_back(object.m_column, object.m_row);
    return cells;
}

} // namespace

TEST(GridColumnsTest, WindowsHaveTheColumnsThatTheyAreWideEnoughFor)
{
    const std::vector<ColumnProfile> profiles{{0, {{1}}}, {600, {{1}, {2}, {100, true}}}};
    EXPECT_EQ(ColumnProfile::Choose(profiles, 600).size(), 1U);
    EXPECT_EQ(ColumnProfile::Choose(profiles, 601).size(), 3U);
    EXPECT_EQ(ColumnProfile::Choose({}, 100).size(), 1U);

    GridColumns columns;
    columns.Arrange(profiles[1].m_columnPreferences, {500, 10, 20, 20});
    const std::vector<std::pair<float, float>> expected{{20, 133.33F}, {143.33F, 370}, {380, 480}};
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_NEAR(columns.Start(i), expected[std::size_t(i)].first, 0.01F);
        EXPECT_NEAR(columns.End(i), expected[std::size_t(i)].second, 0.01F);
    }
}

TEST(GridLayoutTest, ItemsFillTheColumnsInTheirOrder)
{
    GridLayout layout;
    Content wide({{1, 1, 10}, {2, 1, 20}, {1, 1, 30}, {1, 1, 5}, {7, 1, 8}, {0, 1, 9}});
    layout.Build({.m_columnCount = 3, .m_rowSpacing = 2, .m_startPadding = 3, .m_endPadding = 4}, wide);
    EXPECT_EQ(CellsOf(layout), (std::vector<std::pair<int, int>>{{0, 0}, {1, 0}, {0, 1}, {1, 1}, {0, 2}, {0, 3}}));
    EXPECT_EQ(RowsOf(layout), (Places{{3, 23}, {25, 55}, {57, 65}, {67, 76}}));
    EXPECT_EQ(layout.Length(), 80);

    // Rows take the size of items that lie on one row, where there are any.
    Content high({{1, 2, 500}, {1, 1, 10}, {1, 1, 20}, {1, 3, 90}});
    layout.Build({.m_columnCount = 2}, high);
    EXPECT_EQ(CellsOf(layout), (std::vector<std::pair<int, int>>{{0, 0}, {1, 0}, {1, 1}, {0, 2}}));
    EXPECT_EQ(RowsOf(layout), (Places{{0, 10}, {10, 30}, {30, 60}, {60, 90}, {90, 120}}));

    Content hanging({{1, 3, 90}, {1, 1, 10}, {1, 1, 10}});
    layout.Build({.m_columnCount = 2}, hanging);
    EXPECT_EQ(layout.Rows().size(), 3U);
}

TEST(GridLayoutTest, SingleRowsCanStandInTheMiddle)
{
    GridLayout layout;
    Content content({{1, 1, 200}});
    layout.Build({.m_windowLength = 1000, .m_startPadding = 7, .m_endPadding = 9, .m_centresEnds = true}, content);
    EXPECT_EQ(RowsOf(layout), (Places{{400, 600}}));
    EXPECT_EQ(layout.Length(), 1000);
}

TEST(GridLayoutTest, GroupsLieBetweenTheirHeadersAndFooters)
{
    GridLayout layout;
    Content content({});
    content.m_groups.clear();
    content.Add({0, 40, 30}, {{1, 1, 100}});
    content.Add({}, {});
    content.Add({0, 5, 0}, {{1, 1, 50}, {1, 1, 50}});
    layout.Build(
        {.m_startPadding = 3, .m_groupSpacing = 20, .m_groupStartPadding = 10, .m_groupEndPadding = 10}, content);
    EXPECT_EQ(
        RowsOf(layout),
        (Places{
            {3, 43}, {53, 153}, {153, 193}, {223, 323}, {323, 333}, {353, 358}, {368, 418}, {418, 468}, {468, 478}}));
    EXPECT_EQ(layout.Groups()[0].m_end, 193);
    EXPECT_EQ(layout.Groups()[2].m_start, 353);

    using Range = GridLayout::Range;
    EXPECT_EQ(layout.ObjectsIn(layout.RowsBetween(0, 40)), Range(0, -1)) << "only a header";
    EXPECT_EQ(layout.ObjectsIn(layout.RowsBetween(230, 380)), Range(1, 1)) << "from an empty group on";
    EXPECT_EQ(layout.RowNear(170, {0, 8}), 1) << "never a footer";
}

TEST(GridLayoutTest, EndlessGridsRepeatWhatTheWindowShows)
{
    GridLayout layout;
    Content content({{1, 1, 10}, {1, 1, 10}, {1, 1, 10}});
    const GridLayout::Settings settings{
        .m_windowLength = 25, .m_rowSpacing = 2, .m_groupSpacing = 2, .m_isEndless = true};
    layout.Build(settings, content);
    EXPECT_EQ(layout.RoundLength(), 36);
    EXPECT_GE(layout.Length(), 36 + 25);
    for (std::size_t i = 3; i < layout.Objects().size(); ++i)
    {
        EXPECT_EQ(layout.Objects()[i].m_item, int(i) % 3);
        EXPECT_EQ(layout.Rows()[i].m_start, layout.Rows()[i - 3].m_start + 36);
    }

    Content flat({{1, 1, 0}});
    layout.Build({.m_windowLength = 25, .m_isEndless = true}, flat);
    EXPECT_LT(layout.Rows().size(), 5U);
}

// Whatever overlaps the window is among the objects that a grid shows there.
TEST(GridLayoutTest, WhatIsInSightIsFound)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::minstd_rand random(seed);
    const auto draw = [&](int from, int to) { return std::uniform_int_distribution(from, to)(random); };
    for (int round = 0; round < 200; ++round)
    {
        Content content({});
        content.m_groups.clear();
        for (int group = draw(1, 5); group > 0; --group)
        {
            std::vector<IGridContent::Item> items;
            for (int i = draw(0, 20); i > 0; --i)
                items.push_back({draw(0, 3), draw(1, 3), float(draw(1, 100))});
            content.Add({0, float(draw(0, 1) * 20), float(draw(0, 1) * 20)}, items);
        }
        GridLayout layout;
        layout.Build(
            {.m_columnCount = draw(1, 4),
             .m_windowLength = 150,
             .m_rowSpacing = float(draw(0, 10)),
             .m_groupSpacing = 5,
             .m_isEndless = draw(0, 1) == 1},
            content);
        for (float start = 0; start + 150 < layout.Length(); start += 13)
        {
            const auto [first, last] = layout.ObjectsIn(layout.RowsBetween(start, start + 150));
            int inSight = 0;
            for (int i = 0; i < int(layout.Objects().size()); ++i)
            {
                const GridLayout::Object& object = layout.Objects()[std::size_t(i)];
                const float from = layout.Rows()[std::size_t(object.m_row)].m_start;
                const float to = layout.Rows()[std::size_t(object.m_row + object.m_rowSpan - 1)].m_end;
                if (to <= start || from >= start + 150)
                    continue;
                ++inSight;
                EXPECT_TRUE(i >= first && i <= last) << i;
            }
            // Rows that only touch the window count too, and what high items reach over.
            EXPECT_LE(last - first + 1, inSight + 2 * 4 + 8);
        }
    }
}
