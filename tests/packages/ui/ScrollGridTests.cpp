#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/ui/scrollgrid/GroupedScrollGrid.h"
#include "packages/ui/scrollgrid/ScrollGrid.h"
#include "tests/engine/ui/UITest.h"
#include "tests/support/Allocations.h"

#include <gmock/gmock.h>

using namespace UI;
using Engine::Rect;
using Engine::Vector2;

namespace
{

using Phase = Engine::PointerEvent::Phase;

// Numbers, each in a cell of its template's size, that remember what they show.
class Numbers : public IScrollGridProvider
{
public:
    explicit Numbers(int count) : m_count(count) {}

    int ScrollGridItemCount() override { return m_count; }
    ScrollGridObject& ScrollGridTemplate(int) override { return m_template; }
    void UpdateScrollGridObject(ScrollGridObject& object, int itemIndex) override
    {
        object.GetGameObject().m_layer = itemIndex;
        ++m_updates;
    }
    void ScrollGridObjectHidden(ScrollGridObject& object) override { object.GetGameObject().m_layer = -1; }

    int m_count;
    int m_updates = 0;
    ScrollGridObject& m_template = MakeTemplate({100, 50});

    static ScrollGridObject& MakeTemplate(Vector2 size)
    {
        Engine::GameObject& object =
            Engine::GameObject::CreateDetached("cell", Engine::Type::Of<Engine::RectTransform>());
        Engine::RectTransform::Of(&object.GetTransform())->SetSizeDelta(size);
        return object.AddComponent<ScrollGridObject>();
    }
};

class ScrollGridTest : public Engine::UITest
{
protected:
    // A grid in a window of 300 by 500 at the screen's corner.
    template<class T>
    T& AddGrid(const std::string& settings, const std::string& view = "Engine::ScrollRect")
    {
        Engine::RectTransform& place = AddRect("place", {0, 0, 300, 500});
        const std::string grid = std::string(Engine::Type::Of<T>().Name());
        Load(
            R"({"name": "view", "transform": {"type": "Engine::RectTransform", "sizeDelta": [300, 500]}, "components": [
                {"type": "Engine::UIImage"},
                {"id": 1, "type": ")" +
                view + R"(", "m_content": "#2", "m_horizontal": false},
                {"id": 3, "type": ")" +
                grid + R"(", "m_scrollRect": "#1", )" + settings + R"(},
                {"type": "UI::ScrollGridDragListener", "m_scrollGrid": "#3"},
                {"type": "UI::ScrollGridTransformChangeListener", "m_scrollGrid": "#3"}],
              "children": [{"name": "content", "transform": {"id": 2, "type": "Engine::RectTransform"}}]})",
            &place);
        Step();
        return *place.Children()[0]->template GetComponent<T>();
    }

    static Engine::RectTransform& ContentOf(const AScrollGrid& grid)
    {
        return *Engine::RectTransform::Of(grid.GetTransform().Children()[0]);
    }

    // What is seen, by its place from the top.
    static std::vector<std::pair<int, int>> Seen(const AScrollGrid& grid)
    {
        std::vector<std::pair<int, int>> seen;
        for (int i = grid.FirstVisibleObjIndex(); i <= grid.LastVisibleObjIndex(); ++i)
            if (const ScrollGridObject* cell = grid.GetVisibleObjectAtIndex(i))
                seen.emplace_back(
                    cell->GetGameObject().m_layer, int(std::round(500 - WorldRect(cell->GetRectTransform()).YMax())));
        return seen;
    }

    void Step(int frames = 1)
    {
        for (int i = 0; i < frames; ++i)
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_application.Step();
        }
    }

    Core::ObjectPoolManager& m_pool = Engine::GameObject::Create("pool").AddComponent<Core::ObjectPoolManager>();
    static constexpr const char* OneColumn = R"("m_columnProfiles": [{"ColumnPreferences": [{}]}])";
};

} // namespace

TEST_F(ScrollGridTest, OnlyCellsInTheWindowExist)
{
    Numbers numbers(100'000);
    auto& grid = AddGrid<ScrollGrid>(std::string(OneColumn) + R"(, "m_cellSpacing": [0, 10], "m_paddingTop": 20)");
    int initialised = 0;
    grid.m_scrollGridInitialised.Add([&](AScrollGrid&) { ++initialised; });
    grid.SetProvider(&numbers);
    Step(2);
    EXPECT_EQ(initialised, 1);
    EXPECT_EQ(
        Seen(grid), (std::vector<std::pair<int, int>>{
                        {0, 20}, {1, 80}, {2, 140}, {3, 200}, {4, 260}, {5, 320}, {6, 380}, {7, 440}, {8, 500}}));
    EXPECT_EQ(ContentOf(grid).Size(), (Vector2{300, 20 + 100'000 * 60 - 10}));

    grid.MoveToIndex(50'000, 0.5F);
    Step();
    EXPECT_EQ(Seen(grid)[4], std::pair(50'000, 225));
    EXPECT_LE(ContentOf(grid).Children().size(), 11U);
    grid.MoveToIndex(99'999, 0);
    Step();
    EXPECT_EQ(Seen(grid).back(), std::pair(99'999, 450));
    grid.SetNormalisedScrollPosition(grid.GetScrollPositionForIndex(50'000, 0.5F));
    Step();
    EXPECT_NEAR(Seen(grid)[4].second, 225, 1);

    numbers.m_count = 3;
    grid.ResetAll(true);
    Step();
    EXPECT_EQ(Seen(grid), (std::vector<std::pair<int, int>>{{0, 20}, {1, 80}, {2, 140}}));
    EXPECT_EQ(grid.NormalisedScrollPosition(), 0);
    grid.SetProvider(nullptr);
    Step();
    EXPECT_TRUE(Seen(grid).empty());
}

TEST_F(ScrollGridTest, ContentAsLongAsTheWindowStandsAtItsStart)
{
    Numbers numbers(10);
    auto& grid = AddGrid<ScrollGrid>(OneColumn);
    grid.SetProvider(&numbers);
    Step();
    grid.MoveToIndex(9, 0);
    Step();
    EXPECT_EQ(grid.NormalisedScrollPosition(), 0);
    EXPECT_EQ(Seen(grid).front(), std::pair(0, 0));
}

TEST_F(ScrollGridTest, CellsFollowTheirWindow)
{
    Numbers numbers(20);
    auto& grid = AddGrid<ScrollGrid>(
        R"("m_columnProfiles": [{"ColumnPreferences": [{}]}, {"WidthGreaterThan": 400, "ColumnPreferences": [{}, {}]}])");
    numbers.m_template.m_horizontalAnchor = ScrollGridObject::Anchor::ExpandSize;
    grid.SetProvider(&numbers);
    Step();
    const auto cell = [&](int index) { return WorldRect(grid.GetVisibleObjectAtIndex(index)->GetRectTransform()); };
    ExpectNear(cell(1), {0, 400, 300, 50});
    auto& view = *Engine::RectTransform::Of(&grid.GetTransform());
    view.SetPivot({0, 1});
    view.SetSizeDelta({350, 500});
    Step(2);
    const float left = cell(0).x;
    ExpectNear(cell(1), {left, cell(0).y - 50, 350, 50});
    view.SetSizeDelta({600, 500});
    Step(2);
    ExpectNear(cell(1), {left + 300, cell(0).y, 300, 50});
}

TEST_F(ScrollGridTest, ScrollingNeedsNoMemoryOnceItIsWarm)
{
    Numbers numbers(100'000);
    auto& grid = AddGrid<ScrollGrid>(OneColumn);
    grid.SetProvider(&numbers);
    auto& view = *grid.GetComponent<Engine::ScrollRect>();
    view.m_decelerationRate = 1;
    Step(2);
    view.m_velocity = {0, 20'000};
    Step(200);
    const std::size_t before = CountAllocations();
    const int updates = numbers.m_updates;
    Step(50);
    EXPECT_EQ(CountAllocations(), before);
    EXPECT_GT(numbers.m_updates, updates + 300);
    EXPECT_LE(ContentOf(grid).Children().size(), 13U);
}

TEST_F(ScrollGridTest, TheNextItemIsFoundAcrossEdges)
{
    Numbers numbers(6);
    auto& grid = AddGrid<ScrollGrid>(R"("m_columnProfiles": [{"ColumnPreferences": [{}, {}, {}]}])");
    grid.SetProvider(&numbers);
    Step();
    using D = AScrollGrid::Direction;
    using W = AScrollGrid::WrapAround;
    struct Case
    {
        int m_from;
        D m_direction;
        W m_wrapAround;
        int m_to;
    };
    for (const Case& c :
         {Case{0, D::Right, W::None, 1}, Case{2, D::Right, W::None, -1}, Case{2, D::Right, W::SameRowOrColumn, 0},
          Case{2, D::Right, W::IncrementDecrement, 3}, Case{5, D::Right, W::IncrementDecrement, -1},
          Case{3, D::Left, W::IncrementDecrement, 2}, Case{1, D::Down, W::None, 4}, Case{4, D::Down, W::None, -1},
          Case{4, D::Down, W::SameRowOrColumn, 1}, Case{4, D::Down, W::IncrementDecrement, 2}})
        EXPECT_EQ(grid.FindNextObjIndex(c.m_from, c.m_direction, c.m_wrapAround), c.m_to)
            << c.m_from << int(c.m_direction) << int(c.m_wrapAround);
    EXPECT_THROW(grid.FindNextObjIndex(0, D::None, W::None), std::invalid_argument);
}

TEST_F(ScrollGridTest, TheWayAcrossAWideItemKeepsItsColumn)
{
    struct WithAWideOne : Numbers
    {
        using Numbers::Numbers;
        ScrollGridObject& ScrollGridTemplate(int itemIndex) override { return itemIndex == 2 ? m_wide : m_template; }
        ScrollGridObject& m_wide = MakeTemplate({200, 50});
    } numbers(5);
    numbers.m_wide.m_columnSpan = 2;
    auto& grid = AddGrid<ScrollGrid>(R"("m_columnProfiles": [{"ColumnPreferences": [{}, {}]}])");
    grid.SetProvider(&numbers);
    Step();
    AScrollGrid::Cell cell = grid.GetObjectGridXY(1);
    std::vector<int> met;
    for (int index = 1; index >= 0;)
    {
        met.push_back(index);
        std::tie(index, cell) = grid.FindNextIndex(cell, AScrollGrid::Direction::Down, AScrollGrid::WrapAround::None);
    }
    EXPECT_EQ(met, (std::vector{1, 2, 4}));
    EXPECT_EQ(cell, AScrollGrid::Cell());
    EXPECT_THROW(
        grid.FindNextIndex(cell, AScrollGrid::Direction::Down, AScrollGrid::WrapAround::None), std::out_of_range);
}

TEST_F(ScrollGridTest, WishesToScrollWaitForTheFirstCells)
{
    Numbers numbers(100);
    auto& grid = AddGrid<ScrollGrid>(OneColumn);
    grid.TweenScrollToIndex(50, 0, {.m_duration = 0.2F, .m_from = 20});
    EXPECT_TRUE(grid.IsTweenScrolling());
    grid.SetProvider(&numbers);
    Step(2);
    EXPECT_GT(grid.NormalisedScrollPosition() * 4500, 1000);
    EXPECT_LT(grid.NormalisedScrollPosition() * 4500, 2000);
    Step(15);
    EXPECT_FALSE(grid.IsTweenScrolling());
    EXPECT_EQ(Seen(grid)[1], std::pair(50, 0));

    auto& other = AddGrid<ScrollGrid>(OneColumn);
    other.SetNormalisedScrollPosition(1);
    other.SetProvider(&numbers);
    Step();
    EXPECT_EQ(Seen(other).back(), std::pair(99, 450));
}

TEST_F(ScrollGridTest, AfterADragTheNearestRowComesToTheMiddle)
{
    Numbers numbers(100);
    auto& grid = AddGrid<ScrollGrid>(std::string(OneColumn) + R"(, "m_springSnap": true)");
    grid.SetProvider(&numbers);
    Step(2);
    EXPECT_EQ(Seen(grid)[0], std::pair(0, 225));
    Act(Phase::Down, {100, 100});
    for (int i = 1; i <= 10; ++i)
    {
        Act(Phase::Move, {100, 100 + 17.0F * float(i)});
        Step();
    }
    Act(Phase::Up, {100, 270});
    Step(100);
    const int middle = grid.FirstIndexOnVisibleMiddleRow();
    EXPECT_GT(middle, 2);
    EXPECT_NEAR(WorldRect(grid.GetVisibleObjectAtIndex(middle)->GetRectTransform()).y, 225, 0.1F);
}

TEST_F(ScrollGridTest, EndlessGridsGoRound)
{
    Numbers numbers(20);
    auto& grid = AddGrid<ScrollGrid>(OneColumn, "UI::LoopingScrollRect");
    grid.SetProvider(&numbers);
    Step(2);
    auto& view = *grid.GetComponent<LoopingScrollRect>();
    EXPECT_EQ(view.MaxScrollPosition(), 1000);
    view.SetScrollAbsolutePosition(1030);
    EXPECT_EQ(view.GetScrollAbsolutePosition(), 30);
    view.SetScrollAbsolutePosition(-20);
    Step();
    EXPECT_EQ(Seen(grid)[0], std::pair(19, -30));
    EXPECT_EQ(Seen(grid)[1], std::pair(0, 20));

    view.SetScrollAbsolutePosition(900);
    EXPECT_EQ(view.GetBestUnwrappedPosition(100, 0), 1100);
    EXPECT_EQ(view.GetBestUnwrappedPosition(100, -1), 100);
    EXPECT_EQ(view.GetBestUnwrappedPosition(900, 1), 1900);
    EXPECT_EQ(view.GetBestUnwrappedPosition(900, -1), -100);

    // A drag goes on over the end, and a fling keeps its speed.
    Act(Phase::Down, {100, 100});
    for (int i = 1; i <= 10; ++i)
    {
        Act(Phase::Move, {100, 100 + 30.0F * float(i)});
        Step();
    }
    EXPECT_NEAR(view.GetScrollAbsolutePosition(), 900 + 270 - 1000, 0.1F);
    Act(Phase::Up, {100, 400});
    Step(2);
    EXPECT_GT(view.m_velocity.y, 700);
}

TEST_F(ScrollGridTest, SectionsShowTheirGroupsAndItems)
{
    struct Sections : IGroupedScrollGridProvider
    {
        int ScrollGridGroupCount() override { return 50; }
        int ScrollGridItemCount(int groupIndex) override { return groupIndex % 2 == 0 ? 3 : 2; }
        ScrollGridGroup& ScrollGridGroupTemplate(int) override { return m_group; }
        ScrollGridObject& ScrollGridObjectTemplate(int, int) override { return m_item; }
        void UpdateScrollGridGroup(ScrollGridGroup& object, int groupIndex) override
        {
            object.GetGameObject().m_layer = groupIndex;
        }
        void UpdateScrollGridObject(ScrollGridObject& object, int groupIndex, int itemIndex) override
        {
            object.GetGameObject().m_layer = groupIndex * 10 + itemIndex;
        }

        ScrollGridObject& m_item = Numbers::MakeTemplate({100, 50});
        ScrollGridGroup& m_group =
            Engine::GameObject::CreateDetached("group", Engine::Type::Of<Engine::RectTransform>())
                .AddComponent<ScrollGridGroup>();
    } sections;
    sections.m_group.m_headerHeight = 40;
    auto& grid = AddGrid<GroupedScrollGrid>(std::string(OneColumn) + R"(, "m_groupSpacing": 10)");
    grid.SetProvider(&sections);
    Step(2);
    EXPECT_EQ(
        Seen(grid), (std::vector<std::pair<int, int>>{
                        {0, 40}, {1, 90}, {2, 140}, {10, 240}, {11, 290}, {20, 390}, {21, 440}, {22, 490}}));
    EXPECT_EQ(grid.GroupItemIndexToObjIndex(1, 0), 3);
    EXPECT_EQ(grid.GroupItemIndexToObjIndex(1, 2), -1);
    EXPECT_EQ(grid.ObjIndexToGroupItemIndex(4), std::pair(1, 1));

    const auto groups = [&]
    {
        std::vector<std::pair<int, Rect>> seen;
        for (const Engine::Transform* child : ContentOf(grid).Children())
            if (auto* group = child->GetComponent<ScrollGridGroup>())
                if (const Rect rect = WorldRect(group->GetRectTransform()); rect.x > -1000)
                    seen.emplace_back(group->GetGameObject().m_layer, rect);
        return seen;
    };
    EXPECT_EQ(groups().size(), 3U);
    grid.MoveToGroupItemIndex(30, -1, 0);
    Step();
    for (const auto& [group, rect] : groups())
        if (group == 30)
            ExpectNear(rect, {0, 250 - 95, 300, 190});
    grid.MoveToGroupItemIndex(31, 1, 0);
    Step();
    EXPECT_THAT(Seen(grid), testing::Contains(std::pair(311, 0)));
    grid.TweenScrollToGroupItemIndex(31, 1, 0, {.m_duration = 100, .m_from = grid.GroupItemIndexToObjIndex(2, 1)});
    Step();
    EXPECT_THAT(Seen(grid), testing::Contains(testing::Key(21)));
}
