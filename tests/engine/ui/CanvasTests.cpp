/*
 * Checks the layout, drawing and change notices of canvases: a test builds rectangles and images
 * below m_canvas, then reads sizes directly or steps the application and looks at
 * Drawn::Current(). Rectangles answer at once, while what is drawn is brought up to date by a
 * Step. The screen starts 1000 wide and 2000 high, with y pointing up, and the expected numbers
 * follow from that.
 */
#include "engine/graphics/Drawn.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/objects/Instantiate.h"
#include "engine/random/Random.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/RectMask2D.h"
#include "tests/engine/ui/UITest.h"
#include "tests/support/Allocations.h"

namespace Engine
{

namespace
{

// Keeps an entry for each notice, so a repeated notice with the same size shows up too.
class SizeWitness : public UIBehaviour
{
public:
    void OnRectTransformDimensionsChange() override { m_sizes.push_back(GetRectTransform().Size()); }

    std::vector<Vector2> m_sizes;
};

// What a canvas draws, as the corner and the opacity of each part.
using DrawnPart = std::pair<Vector2, float>;
std::vector<DrawnPart> DrawnParts(const CanvasDrawing& drawing)
{
    std::vector<DrawnPart> parts;
    for (const CanvasDraw& draw : drawing.Draws())
    {
        // The first vertex stands for the corner, and rounding removes the small errors of the
        // matrices, so tests can compare exactly.
        const Vector3 corner =
            TransformPoint(drawing.m_toWorld * draw.m_toCanvas, draw.m_mesh->m_vertices[0].m_position);
        parts.push_back({{std::round(corner.x), std::round(corner.y)}, draw.m_colour.a});
    }
    return parts;
}

} // namespace

// A rectangle's edges, computed apart from each other: each is an anchor's place plus its offset.
TEST_F(UITest, RectanglesLieBetweenTheirAnchors)
{
    Random& random = Random::Current();
    const auto point = [&](float from, float to) { return Vector2{random.Range(from, to), random.Range(from, to)}; };
    for (int i = 0; i < 200; ++i)
    {
        const Rect outer{
            random.Range(-50.0F, 50.0F), random.Range(-50.0F, 50.0F), random.Range(10.0F, 900.0F),
            random.Range(10.0F, 900.0F)};
        RectTransform& parent = AddRect("parent", outer);
        parent.SetPivot(point(0, 1));
        parent.SetOffsetMin(outer.Min());
        parent.SetOffsetMax(outer.Min() + outer.Size());
        RectTransform& child = AddRect("child", &parent);
        const Vector2 anchorMin = point(0, 0.5F);
        // Every third child has a single anchor point and gets its size from the offsets alone;
        // the others may stretch. Anchors split at 0.5 and offsets at 0, so max never falls below
        // min.
        const Vector2 anchorMax = i % 3 == 0 ? anchorMin : point(0.5F, 1);
        const Vector2 offsetMin = point(-20, 0);
        const Vector2 offsetMax = point(0, 20);
        // The pivot may lie outside the rectangle, which must not move its edges.
        child.SetPivot(point(-0.5F, 1.5F));
        child.SetAnchorMax(anchorMax);
        child.SetAnchorMin(anchorMin);
        // Set after pivot and anchors, so that whatever those setters do to the offsets is
        // overwritten.
        child.SetOffsetMax(offsetMax);
        child.SetOffsetMin(offsetMin);

        // An outer x of 100 and width of 400 with anchor 0.5 and offset -10 give an edge at 100 +
        // 200 - 10 = 290.
        const auto edge = [&](Vector2 anchor, Vector2 offset) {
            return Vector2{outer.x + anchor.x * outer.width + offset.x, outer.y + anchor.y * outer.height + offset.y};
        };
        const Vector2 min = edge(anchorMin, offsetMin);
        const Vector2 max = edge(anchorMax, offsetMax);
        ExpectNear(WorldRect(child), {min.x, min.y, max.x - min.x, max.y - min.y});

        // Its pivot stays where it is when it moves to another parent.
        const Vector3 pivot = child.Position();
        child.SetParent(&m_canvas.GetTransform());
        EXPECT_LT(Distance(child.Position(), pivot), 1e-2F);
        // The child hangs from the canvas by now, so it outlives this parent and must be destroyed
        // by itself.
        DestroyImmediate(&parent.GetGameObject());
        DestroyImmediate(&child.GetGameObject());
    }
}

TEST_F(UITest, InsetsCountFromTheParentsEdge)
{
    RectTransform& parent = AddRect("parent", {100, 200, 400, 300});
    RectTransform& child = AddRect("child", &parent);
    child.SetPivot({0.25F, 0.75F});
    using Edge = RectTransform::Edge;
    child.SetInsetAndSizeFromParentEdge(Edge::Left, 10, 50);
    child.SetInsetAndSizeFromParentEdge(Edge::Top, 20, 60);
    // Left: 100 + 10 = 110. Top: the parent ends at 200 + 300 = 500, and 500 - 20 - 60 = 420. The
    // pivot has no say in either.
    ExpectNear(WorldRect(child), {110, 420, 50, 60});
    child.SetInsetAndSizeFromParentEdge(Edge::Right, 10, 50);
    child.SetInsetAndSizeFromParentEdge(Edge::Bottom, 20, 60);
    // Right: 500 - 10 - 50 = 440. Bottom: 200 + 20 = 220.
    ExpectNear(WorldRect(child), {440, 220, 50, 60});
}

TEST_F(UITest, ComponentsHearOfTheirSizeOnceAndThenOfChanges)
{
    RectTransform& parent = AddRect("parent", {0, 0, 100, 100});
    RectTransform& follower = AddRect("follower", &parent);
    follower.SetAnchorMin({0, 0});
    follower.SetAnchorMax({1, 0.5F});
    follower.SetSizeDelta({0, 0});
    const auto& witness = follower.GetGameObject().AddComponent<SizeWitness>();
    const auto& fixed = AddRect("fixed", &parent).GetGameObject().AddComponent<SizeWitness>();
    m_application.Step();
    // A second frame without a change must bring no second notice.
    m_application.Step();
    EXPECT_EQ(witness.m_sizes, std::vector<Vector2>({{100, 50}}));

    // The follower's anchors span the full width and half the height, so 100 x 200 makes it 100 x
    // 100, reported without a Step. The move after it changes no size and adds nothing.
    parent.SetSizeDelta({100, 200});
    parent.SetAnchoredPosition({7, 7});
    EXPECT_EQ(witness.m_sizes, std::vector<Vector2>({{100, 50}, {100, 100}}));
    EXPECT_EQ(fixed.m_sizes.size(), 1U);
}

TEST_F(UITest, CanvasesFillTheScreenAtTheirScale)
{
    m_canvas.SetScale(2, 100);
    // 1000 x 2000 pixels at scale 2 leave 500 x 1000 units, which still cover the whole screen in
    // the world.
    EXPECT_EQ(m_canvas.GetRectTransform().Size(), (Vector2{500, 1000}));
    ExpectNear(WorldRect(m_canvas.GetRectTransform()), {0, 0, 1000, 2000});

    Device::Current().m_screenWidth = 2000;
    m_application.Step();
    EXPECT_EQ(m_canvas.GetRectTransform().Size(), (Vector2{1000, 1000}));
}

TEST_F(UITest, GraphicsAreDrawnInTheOrderOfTheTree)
{
    UIImage& back = AddImage("back", {10, 0, 100, 100});
    UIImage& child = AddImage("child", {5, 5, 50, 50}, &back.GetTransform());
    UIImage& front = AddImage("front", {20, 0, 100, 100});
    auto& group = front.GetGameObject().AddComponent<CanvasGroup>();
    group.SetAlpha(0.5F);
    m_application.Step();
    const CanvasDrawing& drawing = *Drawn::Current().m_canvases.at(0);
    // The child's corner is at 10 + 5 = 15, and the group's 0.5 reaches the image on its own
    // object.
    EXPECT_EQ(DrawnParts(drawing), (std::vector<DrawnPart>{{{10, 0}, 1}, {{15, 5}, 1}, {{20, 0}, 0.5F}}));

    front.GetTransform().SetSiblingIndex(0);
    back.GetTransform().SetLocalScale({2, 2, 2});
    m_application.Step();
    // Now front comes first. Scaled by 2, back keeps its corner while the child's distance
    // doubles: 10 + 2 * 5 = 20 and 0 + 2 * 5 = 10.
    EXPECT_EQ(DrawnParts(drawing), (std::vector<DrawnPart>{{{20, 0}, 0.5F}, {{10, 0}, 1}, {{20, 10}, 1}}));

    child.SetEnabled(false);
    front.GetGameObject().SetActive(false);
    m_application.Step();
    EXPECT_EQ(DrawnParts(drawing), (std::vector<DrawnPart>{{{10, 0}, 1}}));

    // A canvas within hides its part, or sorts it by itself.
    auto& inner = back.GetGameObject().AddComponent<Canvas>();
    inner.SetEnabled(false);
    m_application.Step();
    EXPECT_TRUE(drawing.Draws().empty());
    inner.SetEnabled(true);
    inner.m_overrideSorting = true;
    inner.m_sortingOrder = 3;
    m_application.Step();
    EXPECT_TRUE(drawing.Draws().empty());
    // The inner canvas has left the outer drawing and follows as a second one; the child is still
    // disabled, so one part remains.
    EXPECT_EQ(DrawnParts(*Drawn::Current().m_canvases.at(1)), (std::vector<DrawnPart>{{{10, 0}, 1}}));
}

TEST_F(UITest, ClipsAreTheCommonPartOfAllMasksAbove)
{
    RectTransform& outer = AddRect("outer", {100, 100, 200, 200});
    outer.GetGameObject().AddComponent<RectMask2D>();
    RectTransform& inner = AddRect("inner", {150, 50, 200, 100}, &outer);
    inner.GetGameObject().AddComponent<RectMask2D>();
    AddImage("seen", {0, 0, 30, 30}, &inner);
    // Begins at x 350, beyond the outer mask's end at 300, so it isn't drawn at all. The free
    // image has the same place but ignores masks.
    AddImage("unseen", {100, 0, 30, 30}, &inner);
    UIImage& free = AddImage("free", {100, 0, 30, 30}, &inner);
    free.SetMaskable(false);
    m_application.Step();

    const std::vector<CanvasDraw>& draws = Drawn::Current().m_canvases.at(0)->Draws();
    // The masks cover x 100 to 300 and 250 to 450, y 100 to 300 and 150 to 250, which leaves x 250
    // to 300 and y 150 to 250: 50 x 100.
    ASSERT_EQ(draws.size(), 2U);
    // The canvas's own space has its origin in the middle of the screen.
    ExpectNear(draws[0].m_clip.value(), {250 - 500, 150 - 1000, 50, 100});
    EXPECT_FALSE(draws[1].m_clip);
}

TEST_F(UITest, CamerasRestWhileACanvasCoversWhatTheySee)
{
    struct Passes : GraphicsDevice
    {
        void Draw(const DrawPass&) override { ++m_count; }
        void Present() override {}
        Image Read(const RenderTexture*) override { return {}; }
        int m_count = 0;
    };
    GameObject::Create("Camera").AddComponent<Camera>();
    AddRect("First").GetGameObject().AddComponent<UIImage>();
    auto& group = m_canvas.GetGameObject().AddComponent<CanvasGroup>();
    const auto draw = [&](bool covers, float alpha)
    {
        m_canvas.m_coversScene = covers;
        group.SetAlpha(alpha);
        m_application.Step();
        Passes passes;
        GraphicsDevice::SetCurrent(&passes);
        FrameDrawer().Draw();
        // passes dies with this call, so the device must not stay set.
        GraphicsDevice::SetCurrent(nullptr);
        return passes.m_count;
    };
    // One pass is for the camera and one for the canvas. An opaque cover saves the camera's, but
    // at half opacity the scene shows through and both are needed.
    EXPECT_EQ(draw(false, 1), 2);
    EXPECT_EQ(draw(true, 1), 1);
    EXPECT_EQ(draw(true, 0.5F), 2);
}

TEST_F(UITest, FramesWithoutAChangeAllocateNothing)
{
    for (int i = 0; i < 50; ++i)
        AddImage("image", {float(i), 0, 30, 30});
    FrameDrawer drawer;
    const auto step = [&]
    {
        m_application.Step();
        drawer.Draw();
    };
    step();
    // The first two frames may allocate while buffers grow; after them the count must stand still.
    step();
    const std::size_t before = CountAllocations();
    step();
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(UITest, ScalersFitTheInterfaceToTheScreen)
{
    struct Case
    {
        const char* m_settings;
        float m_scale;
    };
    Device::Current().m_dpi = 360;
    // The ratios are 1000 / 500 = 2 in width and 2000 / 250 = 8 in height. Width decides by
    // default, a match of 0.5 gives their geometric mean, sqrt(2 * 8) = 4, and Shrink takes the
    // larger. 360 dots per inch over 72 give the physical scale 5.
    for (const Case& c :
         {Case{R"("m_scaleFactor": 3)", 3}, Case{R"("m_uiScaleMode": "ScaleWithScreenSize")", 2},
          Case{R"("m_uiScaleMode": "ScaleWithScreenSize", "m_matchWidthOrHeight": 0.5)", 4},
          Case{R"("m_uiScaleMode": "ScaleWithScreenSize", "m_screenMatchMode": "Shrink")", 8},
          Case{R"("m_uiScaleMode": "ConstantPhysicalSize")", 5}})
    {
        GameObject& canvas = Load(
            R"({"name": "canvas", "transform": {"type": "Engine::RectTransform"}, "components": [
                {"type": "Engine::Canvas"},
                {"type": "Engine::CanvasScaler", "m_referenceResolution": [500, 250], )" +
            std::string(c.m_settings) + "}]}");
        EXPECT_NEAR(canvas.GetComponent<Canvas>()->ScaleFactor(), c.m_scale, 1e-4F) << c.m_settings;
        DestroyImmediate(&canvas);
    }
}

} // namespace Engine
