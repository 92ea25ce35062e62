/*
 * Checks how layout groups divide their width among children and how a change deep inside reaches
 * the outermost group. The tests set wishes on elements, step once and compare rectangles, as the
 * layout runs within the step. In the nested test a component sizes the column by its contents, so
 * wishes travel upwards before the room is handed down.
 */
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "tests/engine/ui/UITest.h"

namespace Engine
{

namespace
{

LayoutElement& AddElement(RectTransform& rect, float min, float preferred, float flexible)
{
    auto& element = rect.GetGameObject().AddComponent<LayoutElement>();
    element.SetMinWidth(min);
    element.SetPreferredWidth(preferred);
    element.SetFlexibleWidth(flexible);
    element.SetPreferredHeight(20);
    return element;
}

// As wide as what is in it.
class Fitter : public UIBehaviour, public ILayoutSelfController
{
public:
    void SetLayoutHorizontal() override
    {
        RectTransform& rect = GetRectTransform();
        rect.SetSizeWithCurrentAnchors(0, LayoutUtility::GetPreferredSize(rect, 0));
    }
    void SetLayoutVertical() override {}
    // A new width changes the room for the children too, so the layout is asked for again.
    void OnRectTransformDimensionsChange() override { LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform()); }
};

} // namespace

TEST_F(UITest, GroupsShareTheirRoomByTheChildrensWishes)
{
    RectTransform& row = AddRect("row", {0, 0, 100, 50});
    auto& group = row.GetGameObject().AddComponent<HorizontalLayoutGroup>();
    // Left, right, top, bottom: the first child begins at x 10, and below the upper padding its
    // lower edge is at 50 - 3 - 20 = 27.
    group.m_padding = {10, 20, 3, 7};
    group.m_spacing = 5;
    RectTransform& a = AddRect("a", &row);
    RectTransform& b = AddRect("b", &row);
    AddElement(a, 10, 50, 1);
    LayoutElement& second = AddElement(b, 30, 40, 3);
    AddElement(AddRect("ignored", &row), 500, 500, 1).SetIgnoreLayout(true);

    struct Case
    {
        float m_width;
        float m_firstWidth;
        float m_secondWidth;
    };
    // At width 100, padding and spacing leave 65. The least widths take 40 and the wishes 90, so
    // half of the difference is granted: 10 + 20 and 30 + 5. At 60 the 25 left are less than 40,
    // and the children run over.
    for (const Case& c :
         {Case{60, 10, 30},   // Too narrow: everybody gets the least.
          Case{100, 30, 35},  // Half way from the least to the wishes.
          Case{125, 50, 40},  // All wishes.
          Case{165, 60, 70}}) // 40 are left, shared one to three.
    {
        row.SetSizeDelta({c.m_width, 50});
        m_application.Step();
        ExpectNear(WorldRect(a), {10, 27, c.m_firstWidth, 20});
        ExpectNear(WorldRect(b), {10 + c.m_firstWidth + 5, 27, c.m_secondWidth, 20});
    }

    // Without anybody who wants more, the rest lies beside them.
    a.GetComponent<LayoutElement>()->SetFlexibleWidth(0);
    second.SetFlexibleWidth(0);
    group.m_childAlignment = TextAnchor::LowerRight;
    // The alignment is a plain field, so the group has to be told. The row is still 165 wide, and
    // the 40 left over move the first child from 10 to 50.
    group.SetDirty();
    m_application.Step();
    ExpectNear(WorldRect(a), {50, 7, 50, 20});
    ExpectNear(WorldRect(b), {105, 7, 40, 20});
}

TEST_F(UITest, ChangesWithinNestedGroupsArriveInTheSameFrame)
{
    RectTransform& column = AddRect("column", {0, 0, 10, 100});
    column.GetGameObject().AddComponent<VerticalLayoutGroup>();
    column.GetGameObject().AddComponent<Fitter>();
    RectTransform& row = AddRect("row", &column);
    row.GetGameObject().AddComponent<HorizontalLayoutGroup>().m_spacing = 4;
    LayoutElement& first = AddElement(AddRect("first", &row), -1, 30, -1);
    AddElement(AddRect("second", &row), -1, 30, -1);
    m_application.Step();
    EXPECT_EQ(column.Size().x, 64);

    first.SetPreferredWidth(100);
    m_application.Step();
    EXPECT_EQ(column.Size().x, 134);
    EXPECT_EQ(first.GetRectTransform().Size().x, 100);

    first.GetGameObject().SetActive(false);
    m_application.Step();
    // An inactive child takes its spacing with it: 30, not 34.
    EXPECT_EQ(column.Size().x, 30);
}

} // namespace Engine
