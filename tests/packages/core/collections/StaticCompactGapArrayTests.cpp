/*
 * Fills tables of sparse integer keys through a populator scope or from JSON, then checks lookups
 * within, between and beyond the runs of keys. What the scope collects becomes visible when it
 * ends.
 */
#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "packages/core/collections/StaticCompactGapArray.h"

#include <limits>

#include <gmock/gmock.h>

using namespace Core;

TEST(StaticCompactGapArray, FindsItemsInRuns)
{
    StaticCompactGapArray<char> table;
    EXPECT_EQ(table.TryGetValue(0), nullptr);
    {
        StaticCompactGapArray<char>::PopulatorScope scope(table);
        for (const auto& [index, item] : {std::pair(5, 'a'), {6, 'b'}, {7, 'c'}, {10, 'd'}})
            scope.AddItem(index, item);
        EXPECT_EQ(table.TryGetValue(5), nullptr);
    }
    using Span = StaticCompactArraySpan;
    // Keys 5, 6 and 7 follow one another, so they share a span whose items start at buffer index
    // 0. Key 10 opens a second span at index 3, behind those three.
    EXPECT_THAT(table.m_arraySpans, testing::ElementsAre(Span{5, 3, 0}, Span{10, 1, 3}));

    std::string found;
    for (int index = -1; index < 13; ++index)
        found += table.TryGetValue(index) ? table[index] : '.';
    EXPECT_EQ(found, "......abc..d..");
    EXPECT_EQ(table.TryGetValue(std::numeric_limits<int>::max()), nullptr);
    EXPECT_EQ(table.TryGetValue(std::numeric_limits<int>::min()), nullptr);
    EXPECT_THROW(table[8], std::out_of_range);

    // The temporary scope ends with this statement, and its items replace the earlier ones instead
    // of joining them.
    StaticCompactGapArray<char>::PopulatorScope(table).AddItem(3, 'x');
    EXPECT_EQ(table[3], 'x');
    EXPECT_EQ(table.TryGetValue(5), nullptr);
}

TEST(StaticCompactGapArray, IsReadFromData)
{
    using Table = StaticCompactGapArray<int>;
    const auto read = [](std::string_view json) { return Engine::FromJson<Table>(Engine::JSON::Parse(json)); };
    const Table table = read(R"({"m_arraySpans": [{"Start": 5, "Count": 2, "BufferIndex": 0}], "m_array": [7, 8]})");
    EXPECT_EQ(table[6], 8);
    // The span claims two items but the array holds one.
    EXPECT_THROW(read(R"({"m_arraySpans": [{"Start": 5, "Count": 2}], "m_array": [7]})"), Engine::JsonError);
}
