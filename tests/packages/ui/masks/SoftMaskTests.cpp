#include "engine/application/Application.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/window/Window.h"
#include "packages/ui/masks/InverseStencilMask.h"
#include "packages/ui/masks/SoftMaskDiagnostics.h"

#include <gtest/gtest.h>

using namespace Engine;
using UI::SoftMask;

namespace
{

// A white square over the whole window, with masks above it.
class SoftMaskTest : public testing::Test
{
protected:
    static constexpr int Side = 96;

    static RectTransform& Add(Transform& parent, Vector2 size)
    {
        RectTransform& rect = RectTransform::Create("", &parent);
        rect.SetSizeDelta(size);
        return rect;
    }

    // How clear a picture is grows to the right and upwards, but for its borders.
    static Sprite& MakeSprite()
    {
        Image pixels(32, 32);
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x)
                pixels.Pixel(x, y) = {255, 255, 255, std::uint8_t(x < 8 || y < 8 ? 255 : x * 4 + y * 4)};
        Sprite& sprite = Sprite::Create(Texture::Create(std::move(pixels)));
        sprite.m_border = {8, 8, 8, 8};
        return sprite;
    }

    Image Draw()
    {
        m_application.Step();
        return GraphicsDevice::Current().Read(nullptr);
    }

    // Every pixel is as bright as the formula says; x and y count from the window's middle.
    template<class F>
    void ExpectAlpha(F&& alpha)
    {
        const Image picture = Draw();
        int wrong = 0;
        for (int y = 0; y < Side; ++y)
            for (int x = 0; x < Side; ++x)
            {
                const float expected = alpha(Vector2{float(x) + 0.5F - Side / 2, float(y) + 0.5F - Side / 2});
                wrong += std::abs(float(picture.Pixel(x, y).r) - 255 * std::clamp(expected, 0.0F, 1.0F)) > 4;
            }
        EXPECT_EQ(wrong, 0);
    }

    Application m_application;
    Context::Scope m_current{m_application.GetContext()};
    Window m_window{m_application, {.m_width = Side, .m_height = Side, .m_isOffscreen = true}};
    Canvas& m_canvas = RectTransform::Create("canvas").GetGameObject().AddComponent<Canvas>();
    SoftMask& m_mask = Add(m_canvas.GetTransform(), {64, 64}).GetGameObject().AddComponent<SoftMask>();
    RectTransform& m_square = Add(m_mask.GetTransform(), {200, 200});

    void AddPicture()
    {
        m_square.GetGameObject().AddComponent<UIImage>();
        m_square.GetGameObject().AddComponent<UI::SoftMaskable>();
    }
};

float Inside(Vector2 place, float half)
{
    return std::abs(place.x) < half && std::abs(place.y) < half ? 1.0F : 0.0F;
}

} // namespace

TEST_F(SoftMaskTest, GraphicsAreAsClearAsTheMasksPicture)
{
    AddPicture();
    ExpectAlpha([](Vector2 place) { return Inside(place, 32); });
    m_mask.m_invertOutsides = true;
    ExpectAlpha([](Vector2 place) { return 1 - Inside(place, 32); });
    m_mask.m_invertOutsides = false;

    Sprite& sprite = MakeSprite();
    m_mask.SetSprite(&sprite);
    const auto sample = [&](Vector2 pixel) { return sprite.m_texture->Pixels()->Sample(pixel / 32).a; };
    ExpectAlpha([&](Vector2 place) { return Inside(place, 32) * sample((place + Vector2{32, 32}) / 2); });

    // Borders keep their size; the middle is 48 wide here and 16 in the picture.
    m_mask.m_spriteBorderMode = SoftMask::BorderMode::Sliced;
    const auto sliced = [](float place)
    {
        const float from = place + 32;
        return from < 8 ? from : from > 56 ? from - 32 : 8 + (from - 8) / 3;
    };
    ExpectAlpha([&](Vector2 place) { return Inside(place, 32) * sample({sliced(place.x), sliced(place.y)}); });
    m_mask.m_spriteBorderMode = SoftMask::BorderMode::Tiled;
    const auto tiled = [](float place)
    {
        const float from = place + 32;
        return from < 8 ? from : from > 56 ? from - 32 : 8 + std::fmod(from - 8, 16.0F);
    };
    ExpectAlpha([&](Vector2 place) { return Inside(place, 32) * sample({tiled(place.x), tiled(place.y)}); });
}

TEST_F(SoftMaskTest, MasksWithinEachOtherMultiplyAndTurn)
{
    m_mask.SetSprite(&MakeSprite());
    RectTransform& inner = Add(m_mask.GetTransform(), {40, 40});
    inner.SetLocalRotation(AngleAxis(90, Vector3::Forward));
    auto& innerMask = inner.GetGameObject().AddComponent<SoftMask>();
    innerMask.SetSprite(&MakeSprite());
    m_square.SetParent(&inner);
    AddPicture();
    const Texture& texture = *MakeSprite().m_texture;
    ExpectAlpha(
        [&](Vector2 place)
        {
            const Vector2 turned{place.y, -place.x};
            return Inside(place, 20) * texture.Pixels()->Sample((place + Vector2{32, 32}) / 64).a *
                   texture.Pixels()->Sample((turned + Vector2{20, 20}) / 40).a;
        });
}

TEST_F(SoftMaskTest, EightWithinEachOtherNeedNoMoreCallsThanOne)
{
    struct Calls : GraphicsDevice
    {
        void Draw(const DrawPass& pass) override { m_count += pass.m_calls.size(); }
        void Present() override {}
        Image Read(const RenderTexture*) override { return {}; }
        std::size_t m_count = 0;
    };
    for (int i = 0; i < 12; ++i) // Alike, as a list's cells are.
        Add(m_square, {10, 10}).GetGameObject().AddComponent<UIImage>();
    AddPicture();
    const auto count = [&]
    {
        m_application.Step();
        Calls calls;
        GraphicsDevice* const window = &GraphicsDevice::Current();
        GraphicsDevice::SetCurrent(&calls);
        FrameDrawer().Draw();
        GraphicsDevice::SetCurrent(window);
        return calls.m_count;
    };
    const std::size_t withOne = count();
    ASSERT_GT(withOne, 0U);
    Transform* inner = &m_mask.GetTransform();
    for (int i = 1; i < 8; ++i)
    {
        inner = &Add(*inner, {60, 60});
        inner->GetGameObject().AddComponent<SoftMask>();
    }
    m_square.SetParent(inner);
    EXPECT_EQ(count(), withOne);
}

TEST_F(SoftMaskTest, TellsWhatItDoesNotFade)
{
    AddPicture();
    GameObject& bare = Add(m_square, {10, 10}).GetGameObject();
    bare.AddComponent<UIImage>();
    auto& empty = Add(m_square, {10, 10}).GetGameObject().AddComponent<UI::SoftMaskable>();
    std::vector<SoftMask*> masks{&m_mask};
    while (masks.size() < 6)
        masks.push_back(&Add(masks.back()->GetTransform(), {60, 60}).GetGameObject().AddComponent<SoftMask>());

    using namespace UI::SoftMaskDiagnostics;
    EXPECT_EQ(FindChildrenWithoutMaskables(m_mask.GetGameObject()), std::vector{&bare});
    EXPECT_EQ(FindUnsupportedSoftmaskables(m_mask), std::vector{&empty});
    EXPECT_EQ(GetMaskDepth(*masks.back()), 6);
    EXPECT_EQ(FindNestedMasksTooDeep(m_canvas.GetGameObject()), std::vector(masks.begin() + 4, masks.end()));
}

TEST_F(SoftMaskTest, AShadersLastReplacementCounts)
{
    auto& config = Asset::Create<UI::SoftMaskConfig>();
    auto& shader = Asset::Create<Shader>();
    auto& first = Asset::Create<Shader>();
    auto& second = Asset::Create<Shader>();
    for (Shader* replacement : {&first, &second, static_cast<Shader*>(nullptr)})
        config.AddReplacementPair(&shader, replacement);
    EXPECT_EQ(config.FindReplacementShader(&shader), &second);
    DestroyImmediate(&shader);
    EXPECT_EQ(config.FindReplacementShader(nullptr), nullptr);
}

TEST_F(SoftMaskTest, FillsLeaveTheHolesBeforeThemAndCloseThem)
{
    auto& hole = Add(m_canvas.GetTransform(), {20, 20}).GetGameObject();
    hole.AddComponent<UIImage>().SetColour({0, 0, 0, 1});
    hole.AddComponent<UI::InverseStencilMaskHole>();
    auto& fill = Add(m_canvas.GetTransform(), {60, 60}).GetGameObject().AddComponent<UI::InverseStencilMaskFill>();
    fill.SetColour({0.5F, 0, 0, 1});
    ExpectAlpha([](Vector2 place) { return Inside(place, 10) > 0 ? 0 : Inside(place, 30) * 0.5F; });
    // Nothing is left for those behind.
    auto& next = Add(m_canvas.GetTransform(), {40, 40}).GetGameObject().AddComponent<UI::InverseStencilMaskFill>();
    next.SetColour({1, 0, 0, 1});
    ExpectAlpha([](Vector2 place) { return std::max(Inside(place, 20), Inside(place, 30) * 0.5F); });
}
