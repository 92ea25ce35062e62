#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "packages/core/application/ScreenUtils.h"
#include "packages/ui/layout/ChildContentSizer.h"
#include "packages/ui/layout/ImageContentFitter.h"
#include "packages/ui/layout/MaxSizeLayoutElement.h"
#include "packages/ui/layout/PhysicalSizes.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;
using Engine::Rect;

namespace
{

using LayoutTest = Engine::UITest;
using FitMode = ChildContentSizer::FitMode;

} // namespace

TEST_F(LayoutTest, BoxesGrowWithTheirContent)
{
    Engine::RectTransform& box = AddRect("box", {100, 100, 30, 40});
    auto& fitter = box.GetGameObject().AddComponent<ChildContentSizeFitter>();
    fitter.m_padding = {10, 10, 10, 10};
    fitter.SetHorizontalFit(FitMode::PreferredSize);
    fitter.SetVerticalFit(FitMode::PreferredSize);
    m_application.Step();
    EXPECT_EQ(box.Size(), (Engine::Vector2{30, 40}));

    Engine::RectTransform& child = AddRect("child", &box);
    auto& element = child.GetGameObject().AddComponent<Engine::LayoutElement>();
    element.SetPreferredWidth(200);
    element.SetPreferredHeight(50);
    m_application.Step();
    Engine::ExpectNear(Engine::WorldRect(box), {100, 100, 220, 70});
    Engine::ExpectNear(Engine::WorldRect(child), {110, 110, 200, 50});

    element.SetPreferredWidth(300);
    element.SetMinHeight(20);
    fitter.SetVerticalFit(FitMode::MinSize);
    m_application.Step();
    Engine::ExpectNear(Engine::WorldRect(box), {100, 100, 320, 40});
}

TEST_F(LayoutTest, GroupsHearOfTheContentOfTheirBoxes)
{
    Engine::RectTransform& row = AddRect("row", {0, 0, 500, 100});
    row.GetGameObject().AddComponent<Engine::HorizontalLayoutGroup>();
    Engine::RectTransform& box = AddRect("box", &row);
    auto& sizer = box.GetGameObject().AddComponent<ChildContentSizeLayoutElement>();
    sizer.m_padding = {1, 2, 3, 4};
    sizer.SetHorizontalFit(FitMode::PreferredSize);
    auto& element = AddRect("child", &box).GetGameObject().AddComponent<Engine::LayoutElement>();
    for (const float width : {50.0F, 70.0F})
    {
        element.SetPreferredWidth(width);
        m_application.Step();
        EXPECT_EQ(box.Size().x, width + 3);
    }
}

TEST_F(LayoutTest, PicturesShowTheirContentInTheParent)
{
    Engine::RectTransform& parent = AddRect("parent", {0, 0, 300, 500});
    Engine::RectTransform& picture = AddRect("picture", &parent);
    auto& fitter = picture.GetGameObject().AddComponent<ImageContentFitter>();
    fitter.SetContentRect({100, 50, 600, 400});
    using Mode = ImageContentFitter::FitMode;
    EXPECT_EQ(picture.LocalScale().x, 1);
    for (const auto& [mode, scale] : std::vector<std::pair<Mode, float>>{
             {Mode::FitWidth, 0.5F}, {Mode::FitHeight, 1.25F}, {Mode::Shrink, 1.25F}, {Mode::Expand, 0.5F}})
    {
        fitter.SetContentFitMode(mode);
        EXPECT_EQ(picture.LocalScale().x, scale);
        EXPECT_EQ(picture.AnchoredPosition(), (Engine::Vector2{-400 * scale, -250 * scale}));
    }
    parent.SetSizeDelta({600, 500});
    m_application.Step();
    EXPECT_EQ(picture.LocalScale().x, 1);
}

TEST_F(LayoutTest, TextsAreNoWiderThanTheirLargestSize)
{
    for (const auto& [cap, text, expected] :
         std::vector<std::array<float, 3>>{{300, 500, 300}, {300, 200, 200}, {-1, 500, 500}})
    {
        const std::string object = R"({"name": "text", "transform": {"type": "Engine::RectTransform"}, "components": [
            {"type": "Engine::LayoutElement", "m_layoutPriority": 0, "m_preferredWidth": )" +
                                   std::to_string(text) + R"(},
            {"type": "UI::MaxSizeLayoutElement", "m_maxWidth": )" +
                                   std::to_string(cap) + "}]}";
        const Engine::GameObject& loaded = Load(object, &m_canvas.GetTransform());
        EXPECT_EQ(
            Engine::LayoutUtility::GetPreferredSize(*Engine::RectTransform::Of(&loaded.GetTransform()), 0), expected);
    }
}

TEST_F(LayoutTest, InterfacesKeepTheirSizeInTheHandUntilTheScreenIsTooSmall)
{
    Engine::Device& device = Engine::Device::Current();
    auto& canvas = *Load(R"({"name": "canvas", "transform": {"type": "Engine::RectTransform"}, "components": [
        {"type": "Engine::Canvas"}, {"type": "UI::DPICanvasScaler", "m_uiScaleMode": "ConstantPhysicalSize"}]})")
                        .GetComponent<Engine::Canvas>();
    for (const auto& [side, dpi, scale] :
         std::vector<std::array<float, 3>>{{1080, 320, 320 / 72.0F}, {200, 320, 200 / 60.0F}, {1080, 0, 96 / 72.0F}})
    {
        device.m_screenWidth = int(side);
        device.m_dpi = dpi;
        m_application.Step();
        EXPECT_NEAR(canvas.ScaleFactor(), scale, 1e-5F);
    }
}

TEST_F(LayoutTest, DragsBeginAfterTheSameWayInTheHand)
{
    Engine::Device::Current().m_dpi = 440;
    auto& threshold = m_events.GetGameObject().AddComponent<DPIDragThreshold>();
    EXPECT_EQ(m_events.m_pixelDragThreshold, 55);
    Core::ScreenUtils::SetMaxWidthScreenResolution(500);
    EXPECT_EQ(m_events.m_pixelDragThreshold, 27);

    Engine::Device::Current().m_dpi = 0;
    threshold.UpdateDragThreshold();
    EXPECT_EQ(m_events.m_pixelDragThreshold, 27);
}
