#include "packages/core/application/ScreenUtils.h"
#include "packages/ui/safearea/TitleSafeArea.h"
#include "packages/ui/utils/RectTransformUtils.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;
using Engine::Rect;
using Engine::Vector2;

namespace
{

class SafeAreaTest : public Engine::UITest
{
protected:
    // A banner's height more at the lower edge.
    class WithBanner : public TitleSafeArea
    {
    public:
        Edges GetPaddedBounds() const override
        {
            Edges edges = TitleSafeArea::GetPaddedBounds();
            edges.m_bottomOffset += m_banner;
            return edges;
        }
        float m_banner = 0;
    };

    SafeAreaTest()
    {
        Engine::Device::Current().m_safeArea = {0, 100, 1000, 1700};
        m_application.Step();
    }
};

} // namespace

TEST_F(SafeAreaTest, ScreensLieInTheSafeAreaAndBackgroundsReachOutOfIt)
{
    auto& area = AddRect("area").GetGameObject().AddComponent<WithBanner>();
    auto& background = AddRect("background", &area.GetTransform()).GetGameObject().AddComponent<InverseTitleSafeArea>();
    background.m_edge = InverseTitleSafeArea::Top | InverseTitleSafeArea::Left;
    background.Refresh();
    const auto expect = [&](const Rect& areaRect, const Rect& backgroundRect)
    {
        m_application.Step();
        Engine::ExpectNear(Engine::WorldRect(area.GetRectTransform()), areaRect);
        Engine::ExpectNear(Engine::WorldRect(background.GetRectTransform()), backgroundRect);
    };
    expect({0, 100, 1000, 1700}, {0, 100, 1000, 1900});
    EXPECT_TRUE(area.HaveSafeArea());

    Engine::Device::Current().m_safeArea = {50, 0, 950, 2000};
    expect({50, 0, 950, 2000}, {0, 0, 1000, 2000});
    area.m_edgeCentrePadding = TitleSafeArea::Horizontal;
    area.m_banner = 0.1F;
    area.ForceRefresh();
    expect({50, 200, 900, 1800}, {0, 200, 950, 1800});

    area.m_edgeCentrePadding = 0;
    area.m_banner = 0;
    Engine::Device::Current().m_safeArea = {0, 0, 1000, 2000};
    expect({0, 0, 1000, 2000}, {0, 0, 1000, 2000});
    EXPECT_FALSE(area.HaveSafeArea());
}

TEST_F(SafeAreaTest, AnotherResolutionIsNoOtherSafeArea)
{
    int changes = 0;
    ScreenSafeAreaChecker& checker = ScreenSafeAreaChecker::Current();
    checker.m_safeAreaChanged.Add([&] { ++changes; });
    Core::ScreenUtils::SetMaxWidthScreenResolution(500);
    m_application.Step();
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(Engine::Device::Current().m_safeArea, (Rect{0, 50, 500, 850}));

    Engine::Device::Current().m_safeArea = {0, 0, 500, 750};
    m_application.Step();
    EXPECT_EQ(changes, 1);
    EXPECT_FLOAT_EQ(checker.SafeAreaRatio().m_topOffset, 0.25F);
}

TEST_F(SafeAreaTest, PlacesOfOneCanvasAreFoundInAnother)
{
    m_canvas.SetScale(2, 100);
    Engine::RectTransform& target = AddRect("target", {50, 100, 100, 50});
    EXPECT_EQ(RectTransformUtils::GetCanvasSpaceRect(target, nullptr), Rect());
    Engine::ExpectNear(RectTransformUtils::GetCanvasSpaceRect(target, &m_canvas), {50, 100, 100, 50});
    Engine::ExpectNear(RectTransformUtils::GetViewportRect(target, m_canvas), {0.1F, 0.1F, 0.2F, 0.05F});

    // Another canvas, turned, in front of a camera that sees 10 units upwards.
    auto& camera = Engine::GameObject::Create("camera").AddComponent<Engine::Camera>();
    camera.m_orthographicSize = 5;
    Engine::Canvas& other = Engine::RectTransform::Create("other").GetGameObject().AddComponent<Engine::Canvas>();
    other.m_renderMode = Engine::RenderMode::WorldSpace;
    other.m_worldCamera = &camera;
    Engine::RectTransform& sign = AddRect("sign", &other.GetTransform());
    sign.SetPosition({0, 0, 20});
    sign.SetRotation(Engine::FromEuler({0, 45, 0}));
    const Engine::Vector3 place = RectTransformUtils::ConvertToUIPosition(target, sign);
    EXPECT_LT(Engine::Distance(place, {-2, -4, 22}), 1e-3F);
    EXPECT_LT(
        Engine::Distance(RectTransformUtils::ConvertToUIPosition(place, target, &camera, nullptr), {100, 200, 0}),
        1e-2F);
    sign.SetRotation(Engine::FromEuler({0, 90, 0}));
    EXPECT_EQ(RectTransformUtils::ConvertToUIPosition(target, sign), Engine::Vector3::Zero);
}

TEST_F(SafeAreaTest, EdgesMoveOneByOne)
{
    Engine::RectTransform& rect = AddRect("rect");
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    RectTransformUtils::SetLeft(rect, 10);
    RectTransformUtils::SetRight(rect, 20);
    RectTransformUtils::SetTop(rect, 30);
    RectTransformUtils::SetBottom(rect, 40);
    Engine::ExpectNear(Engine::WorldRect(rect), {10, 40, 970, 1930});

    RectTransformUtils::DoTop(rect, 500, 1, true).SetEase(Engine::Ease::Linear);
    RectTransformUtils::DoBottom(rect, 100, 1).SetEase(Engine::Ease::Linear);
    const auto quarter = [&]
    {
        m_clock->Advance(std::chrono::milliseconds(250));
        m_application.Step();
    };
    quarter();
    Engine::ExpectNear(Engine::WorldRect(rect), {10, 55, 970, 2000 - 148 - 55});
    for (int i = 0; i < 3; ++i)
        quarter();
    Engine::ExpectNear(Engine::WorldRect(rect), {10, 100, 970, 1400});
}
