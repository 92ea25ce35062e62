#include "engine/context/Context.h"
#include "packages/core/collections/BufferList.h"
#include "packages/core/collections/CompositeSorter.h"
#include "packages/core/collections/ListPool.h"
#include "packages/core/collections/ListUtils.h"

#include <numeric>
#include <set>

#include <gmock/gmock.h>

using namespace Core;
using testing::ElementsAre;
using testing::UnorderedElementsAreArray;

namespace
{

class ListUtilsTest : public testing::Test
{
protected:
    std::vector<int> RandomList(int longest, int end)
    {
        std::vector<int> list(std::size_t(m_random.Range(0, longest + 1)));
        std::ranges::generate(list, [&] { return m_random.Range(0, end); });
        return list;
    }

    Engine::Context m_application;
    Engine::Context::Scope m_current{m_application};
    Engine::Random& m_random = Engine::Random::Current();
};

} // namespace

TEST_F(ListUtilsTest, PicksFromEitherEnd)
{
    std::vector<std::string> list = {"a", "b", "c"};
    EXPECT_EQ(ListUtils::First(list), "a");
    EXPECT_EQ(ListUtils::Last(list), "c");
    EXPECT_EQ(ListUtils::Last(list, 2), "a");
    EXPECT_EQ(ListUtils::Last(list, 3), "");
    EXPECT_EQ(ListUtils::PopLast(list), "c");
    ListUtils::AddIfNotExist(list, "a");
    ListUtils::AddIfNotExist(list, "d");
    EXPECT_THAT(list, ElementsAre("a", "b", "d"));
    EXPECT_EQ(ListUtils::RandomItem(list, 2), "d");
    EXPECT_EQ(ListUtils::RandomItem(list, 3), "");

    std::vector<std::string> none;
    EXPECT_EQ(ListUtils::First(none), "");
    EXPECT_EQ(ListUtils::RandomItem(none), "");
    EXPECT_EQ(ListUtils::RandomAndRemove(none), "");
    EXPECT_THROW(ListUtils::PopLast(none), std::out_of_range);
}

TEST_F(ListUtilsTest, FastRemovalsFillTheGapWithTheLastElement)
{
    std::vector<std::string> list = {"a", "b", "c", "b", "d"};
    EXPECT_TRUE(ListUtils::FastErase(list, "b"));
    EXPECT_THAT(list, ElementsAre("a", "d", "c", "b"));
    EXPECT_FALSE(ListUtils::FastErase(list, "x"));
    ListUtils::FastEraseAt(list, 3);
    EXPECT_THAT(list, ElementsAre("a", "d", "c"));
    EXPECT_THROW(ListUtils::FastEraseAt(list, 3), std::out_of_range);

    std::vector<int> numbers = {1, 2, 3, 4, 5};
    ListUtils::FastRemoveAll(numbers, [](int number) { return number % 2 == 0; });
    EXPECT_THAT(numbers, ElementsAre(1, 5, 3));
}

TEST_F(ListUtilsTest, FastRemoveAllKeepsWhatEraseIfKeeps)
{
    for (int round = 0; round < 200; ++round)
    {
        std::vector<int> expected = RandomList(12, 10);
        std::vector<int> list = expected;
        const auto match = [limit = m_random.Range(0, 11)](int number) { return number < limit; };
        std::erase_if(expected, match);
        ListUtils::FastRemoveAll(list, match);
        ASSERT_THAT(list, UnorderedElementsAreArray(expected));
    }
}

TEST_F(ListUtilsTest, ExcludesWhatAListOrASetHas)
{
    std::vector<int> list = {5, 1, 2, 3, 1};
    ListUtils::Exclude(list, std::vector{1, 9});
    EXPECT_THAT(list, ElementsAre(5, 2, 3));
    ListUtils::FastExclude(list, std::set{5, 9});
    EXPECT_THAT(list, ElementsAre(3, 2));
}

TEST_F(ListUtilsTest, AWalkThatIsCutShortKeepsTheRest)
{
    std::vector<std::unique_ptr<int>> list;
    for (int i = 0; i < 4; ++i)
        list.push_back(std::make_unique<int>(i));
    const auto lastOnly = [](const std::unique_ptr<int>& item)
    {
        if (*item != 3)
            throw std::runtime_error("Stop");
        return true;
    };
    EXPECT_THROW(ListUtils::FastRemoveAll(list, lastOnly), std::runtime_error);
    ASSERT_EQ(list.size(), 3U);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(*list[std::size_t(i)], i);
}

TEST_F(ListUtilsTest, SortsLikeTheStandardStableSort)
{
    const auto byTens = [](int a, int b) { return a / 10 < b / 10; };
    for (int round = 0; round < 200; ++round)
    {
        std::vector<int> expected = RandomList(12, 50);
        std::vector<int> list = expected;
        std::ranges::stable_sort(expected, byTens);
        ListUtils::InsertionSort(list, byTens);
        ASSERT_EQ(list, expected);
    }
}

TEST_F(ListUtilsTest, TiesGoToTheNextComparer)
{
    const CompositeSorter sorter(
        [](int a, int b) { return a / 10 < b / 10; }, [](int a, int b) { return a % 10 > b % 10; });
    std::vector<int> list = {21, 13, 29, 17, 5};
    ListUtils::InsertionSort(list, sorter);
    EXPECT_THAT(list, ElementsAre(5, 17, 13, 29, 21));
    EXPECT_FALSE(sorter(5, 5));
}

TEST_F(ListUtilsTest, EveryOrderAndEverySampleIsAsLikely)
{
    std::map<std::vector<int>, int> orders;
    std::map<std::vector<int>, int> samples;
    for (int round = 0; round < 24'000; ++round)
    {
        std::vector<int> list = {1, 2, 3, 4};
        ListUtils::Shuffle(list);
        ++orders[list];
        list = {1, 2, 3, 4};
        ListUtils::ShuffleForN(list, 2);
        ++samples[{list[0], list[1]}];
        ASSERT_THAT(list, UnorderedElementsAreArray({1, 2, 3, 4}));
    }
    ASSERT_EQ(orders.size(), 24U);
    ASSERT_EQ(samples.size(), 12U);
    for (const auto& [order, count] : orders)
        EXPECT_NEAR(count, 1000, 200) << testing::PrintToString(order);
    for (const auto& [sample, count] : samples)
        EXPECT_NEAR(count, 2000, 280) << testing::PrintToString(sample);
}

TEST_F(ListUtilsTest, RandomAndRemoveEmptiesAListPieceByPiece)
{
    std::vector<int> list(20);
    std::iota(list.begin(), list.end(), 0);
    const std::vector<int> all = list;
    std::vector<int> taken;
    while (!list.empty())
        taken.push_back(ListUtils::RandomAndRemove(list));
    EXPECT_THAT(taken, UnorderedElementsAreArray(all));
}

TEST_F(ListUtilsTest, CapacityGrowsInLeaps)
{
    std::vector<int> list;
    for (const auto& [wanted, capacity] : {std::pair(1U, 4U), {4U, 4U}, {5U, 8U}, {50U, 50U}})
    {
        ListUtils::EnsureCapacity(list, wanted);
        EXPECT_EQ(list.capacity(), capacity);
    }
}

TEST(BufferList, ResizesWithoutTouchingTheElements)
{
    struct Vertex
    {
        float x = 1;
    };
    BufferList<Vertex> list;
    list.resize(8);
    EXPECT_EQ(list[7].x, 0);
    list[2].x = 5;
    list.resize(2);
    list.resize(3);
    EXPECT_EQ(list[2].x, 5);
    list.push_back({7});
    EXPECT_EQ(list[3].x, 7);
}

TEST_F(ListUtilsTest, PooledListsComeBackEmptyWithTheirStorage)
{
    const int* storage = nullptr;
    {
        ListPoolScope<int> scope;
        scope.List().assign(100, 1);
        storage = scope.List().data();
    }
    ListPoolScope<int> again;
    ListPoolScope<int> another;
    EXPECT_TRUE(again.List().empty());
    EXPECT_EQ(again.List().data(), storage);
    EXPECT_NE(another.List().data(), storage);
}
