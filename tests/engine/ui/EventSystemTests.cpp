/*
 * Checks which object a pointer hits and which handlers then run, in what order. Some tests ask
 * Raycast directly; the others queue pointer events with Act or Tap, let the application step and
 * compare the logs that small handler components keep. The tests step once after building their
 * objects, before they point at them. The last one sets two event systems against one another and
 * checks which of them is current.
 */
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/RectMask2D.h"
#include "tests/engine/ui/UITest.h"

namespace Engine
{

namespace
{

using Phase = PointerEvent::Phase;

// Writes down what happens to it.
class Button : public Component, public IPointerDownHandler, public IPointerUpHandler, public IPointerClickHandler
{
public:
    void OnPointerDown(PointerEventData&) override { m_log += "down "; }
    void OnPointerUp(PointerEventData&) override { m_log += "up "; }
    void OnPointerClick(PointerEventData&) override { m_log += "click "; }

    std::string m_log;
};

class Draggable : public Component, public IBeginDragHandler, public IDragHandler, public IEndDragHandler
{
public:
    void OnBeginDrag(PointerEventData&) override { m_log += "begin "; }
    void OnDrag(PointerEventData& eventData) override { m_log += std::to_string(int(eventData.m_position.x)) + " "; }
    void OnEndDrag(PointerEventData&) override { m_log += "end "; }

    std::string m_log;
};

// The lower order puts it before a plain event system, so it stays the current one even if the
// other is enabled later.
class Earlier : public EventSystem
{
public:
    static constexpr int ExecutionOrder = EventSystem::ExecutionOrder - 1;
};

} // namespace

// Against the geometry done by hand: the point goes into each rectangle's space by turning and scaling it back.
TEST_F(UITest, PressesReachTheTopmostObjectAlsoUnderRotationAndScale)
{
    struct Shape
    {
        UIImage* m_image;
        Vector2 m_centre;
        float m_degrees;
        float m_scale;
    };
    std::vector<Shape> shapes;
    for (int i = 0; i < 12; ++i)
    {
        const Shape shape{
            &AddImage("shape" + std::to_string(i), {0, 0, 200, 100}),
            {300 + 35.0F * float(i % 4), 400 + 40.0F * float(i / 4)},
            float(i) * 33,
            0.5F + 0.2F * float(i % 5)};
        RectTransform& rect = shape.m_image->GetRectTransform();
        rect.SetPivot({0.5F, 0.5F});
        rect.SetAnchoredPosition(shape.m_centre);
        rect.SetLocalRotation(AngleAxis(shape.m_degrees, Vector3::Forward));
        rect.SetLocalScale({shape.m_scale, shape.m_scale, 1});
        shapes.push_back(shape);
    }
    // Two ways to be passed over by the pointer: the image itself is no target, or its group
    // blocks no rays. The expectation below has to leave out the same two shapes and take what
    // lies beneath them.
    shapes[11].m_image->m_raycastTarget = false;
    shapes[7].m_image->GetGameObject().AddComponent<CanvasGroup>().m_blocksRaycasts = false;
    m_application.Step();

    int hits = 0;
    for (float x = 150; x < 600; x += 17)
        for (float y = 250; y < 650; y += 13)
        {
            const GameObject* expected = nullptr;
            // Later shapes lie on top, so the loop runs to the end and the last match wins.
            for (const Shape& shape : shapes)
            {
                // Undoes the placing: first the centre, then the scale, then the turn by the
                // opposite angle. The scale is the same in both directions, so it may come before
                // the turn. The limits are half of 200 by 100.
                const float angle = -shape.m_degrees * 3.14159265F / 180;
                const Vector2 from = (Vector2{x, y} - shape.m_centre) / shape.m_scale;
                const Vector2 local{
                    from.x * std::cos(angle) - from.y * std::sin(angle),
                    from.x * std::sin(angle) + from.y * std::cos(angle)};
                if (std::abs(local.x) < 100 && std::abs(local.y) < 50 && &shape != &shapes[11] && &shape != &shapes[7])
                    expected = &shape.m_image->GetGameObject();
            }
            EXPECT_EQ(EventSystem::Raycast({x, y}).m_object, expected) << x << ", " << y;
            hits += expected != nullptr;
        }
    // Without this the test would also pass on a grid that misses the shapes, with nullptr on both
    // sides.
    EXPECT_GT(hits, 200);
}

TEST_F(UITest, MasksLetPointersThroughOutsideOfThem)
{
    const UIImage& behind = AddImage("behind", {0, 0, 500, 500});
    RectTransform& mask = AddRect("mask", {100, 100, 100, 100});
    mask.GetGameObject().AddComponent<RectMask2D>();
    // Covers 50 to 250 in the world, the mask 100 to 200. So 220, 150 lies in the image but
    // outside the mask, and the pointer falls through to what is behind.
    const UIImage& masked = AddImage("masked", {-50, -50, 200, 200}, &mask);
    m_application.Step();
    EXPECT_EQ(EventSystem::Raycast({150, 150}).m_object, &masked.GetGameObject());
    EXPECT_EQ(EventSystem::Raycast({220, 150}).m_object, &behind.GetGameObject());
    EXPECT_EQ(EventSystem::Raycast({700, 150}).m_object, nullptr);
}

TEST_F(UITest, CanvasesOfHigherOrderTakeThePressFirst)
{
    AddImage("low", {0, 0, 100, 100});
    Canvas& high = RectTransform::Create("high").GetGameObject().AddComponent<Canvas>();
    const UIImage& cover = AddImage("cover", {0, 0, 100, 100}, &high.GetTransform());
    m_canvas.m_sortingOrder = 1;
    m_application.Step();
    EXPECT_EQ(EventSystem::Raycast({50, 50}).m_object->Name(), "low");
    // The layer counts before the order: 1 against 0 wins though the other canvas has the higher
    // order.
    high.m_sortingLayer = 1;
    m_application.Step();
    EXPECT_EQ(EventSystem::Raycast({50, 50}).m_object, &cover.GetGameObject());
}

TEST_F(UITest, ReleasesClickOnlyWhereThePressWas)
{
    auto& button = AddImage("button", {0, 0, 100, 100}).GetGameObject().AddComponent<Button>();
    // Events come to the nearest object above that handles them.
    AddImage("label", {10, 10, 50, 50}, &button.GetTransform());
    m_application.Step();
    Tap({20, 20});
    EXPECT_EQ(std::exchange(button.m_log, ""), "down up click ");

    Act(Phase::Down, {20, 20});
    Act(Phase::Move, {300, 20});
    Act(Phase::Up, {300, 20});
    Act(Phase::Down, {20, 20});
    Act(Phase::Cancelled, {20, 20});
    m_application.Step();
    EXPECT_EQ(std::exchange(button.m_log, ""), "down up down up ");

    // Two fingers on one button press it once.
    Act(Phase::Down, {20, 20}, 0);
    // The finger that is lifted first makes no click, as the other one still presses; the click
    // follows the last up.
    Act(Phase::Down, {30, 20}, 1);
    Act(Phase::Up, {30, 20}, 1);
    Act(Phase::Up, {20, 20}, 0);
    m_application.Step();
    EXPECT_EQ(std::exchange(button.m_log, ""), "down down up up click ");

    m_events.SetEnabled(false);
    Tap({20, 20});
    // Waits in the queue while the event system is off. Enabling the system has to empty the
    // queue, or old input would take effect in the next step.
    Input::Current().m_keys.push_back({.m_key = Key::Escape});
    m_events.SetEnabled(true);
    EXPECT_TRUE(Input::Current().m_keys.empty());
    m_application.Step();
    EXPECT_EQ(button.m_log, "");
}

TEST_F(UITest, DragsBeginBehindTheThresholdAndTakeThePressAway)
{
    auto& list = AddImage("list", {0, 0, 500, 500}).GetGameObject().AddComponent<Draggable>();
    auto& button = AddImage("button", {0, 0, 100, 100}, &list.GetTransform()).GetGameObject().AddComponent<Button>();
    m_application.Step();
    Act(Phase::Down, {20, 20});
    // 9 pixels are below the threshold, 11 above it. The move that begins the drag is also its
    // first position, hence begin and 31 together.
    Act(Phase::Move, {29, 20});
    m_application.Step();
    EXPECT_EQ(list.m_log, "");
    Act(Phase::Move, {31, 20});
    Act(Phase::Move, {300, 20});
    // Back over the button, where the release would click if the drag hadn't ended the press.
    Act(Phase::Move, {40, 20});
    Act(Phase::Up, {40, 20});
    m_application.Step();
    EXPECT_EQ(list.m_log, "begin 31 300 40 end ");
    EXPECT_EQ(button.m_log, "down up ");
}

// As the phone does with what it shows over the application.
TEST_F(UITest, AnEarlierEventSystemTakesTheInputOver)
{
    const Button& button = AddImage("button", {0, 0, 100, 100}).GetGameObject().AddComponent<Button>();
    m_application.Step();
    Act(Phase::Down, {50, 50});
    m_application.Step();
    // The change takes effect at once, without a step: the old system ends its press with an up
    // and no click.
    auto& earlier = GameObject::Create("earlier").AddComponent<Earlier>();
    EXPECT_EQ(button.m_log, "down up ");
    m_events.SetEnabled(false);
    m_events.SetEnabled(true);
    EXPECT_EQ(EventSystem::Current(), &earlier);
    Tap({50, 50});
    EXPECT_EQ(button.m_log, "down up down up click ");
    DestroyImmediate(&earlier);
    EXPECT_EQ(EventSystem::Current(), &m_events);
}

} // namespace Engine
