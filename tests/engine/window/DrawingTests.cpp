#include "engine/application/Application.h"
#include "engine/graphics/CanvasDrawing.h"
#include "engine/graphics/Daylight.h"
#include "engine/graphics/Renderer.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"
#include "engine/window/Window.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

constexpr Colour Red{1, 0, 0, 1};
constexpr Colour Green{0, 1, 0, 1};
constexpr Colour32 Black{0, 0, 0, 255};
constexpr Rect Everywhere{0, 0, 40, 20};

class DrawingTest : public testing::Test
{
protected:
    static Mesh& Quad(const Rect& place)
    {
        auto& mesh = Asset::Create<Mesh>();
        mesh.AddQuad(
            {{{.m_position = {place.x, place.y, 0}, .m_uv = {0, 0}},
              {.m_position = {place.x, place.YMax(), 0}, .m_uv = {0, 1}},
              {.m_position = {place.XMax(), place.YMax(), 0}, .m_uv = {1, 1}},
              {.m_position = {place.XMax(), place.y, 0}, .m_uv = {1, 0}}}});
        return mesh;
    }

    Image Draw()
    {
        m_application.Step();
        return GraphicsDevice::Current().Read(nullptr);
    }

    Application m_application;
    Context::Scope m_current{m_application.GetContext()};
    Window m_window{m_application, {.m_width = 40, .m_height = 20, .m_isOffscreen = true}};
    Material& m_material = Material::Create(*Shader::Find("UI/Default"));
};

} // namespace

TEST_F(DrawingTest, CanvasesCoverTheScreenInTheirOrder)
{
    CanvasDrawing above;
    CanvasDrawing below;
    above.m_sortingOrder = 1;
    above.ChangeDraws().push_back({.m_mesh = &Quad({0, 0, 10, 10}), .m_material = &m_material, .m_colour = Red});
    below.ChangeDraws().push_back({.m_mesh = &Quad({0, 0, 20, 20}), .m_material = &m_material, .m_colour = Green});
    below.ChangeDraws().push_back(
        {.m_mesh = &Quad({20, 0, 20, 20}),
         .m_material = &m_material,
         .m_colour = {1, 1, 1, 0.5F},
         .m_clip = Rect{25, 0, 10, 10}});

    const Image image = Draw();
    EXPECT_EQ(image.Pixel(5, 5), ToColour32(Red));
    EXPECT_EQ(image.Pixel(5, 15), ToColour32(Green));
    EXPECT_EQ(image.Pixel(30, 5), (Colour32{128, 128, 128, 255}));
    EXPECT_EQ(image.Pixel(22, 5), Black);
    EXPECT_EQ(image.Pixel(30, 15), Black);

    above.m_isVisible = false;
    EXPECT_EQ(Draw().Pixel(5, 5), ToColour32(Green));
}

TEST_F(DrawingTest, MaterialsMaskByTheStencil)
{
    Material& mask = Material::Create(m_material);
    mask.Set("_Stencil", 1);
    mask.Set("_StencilOp", 2);
    mask.Set("_ColorMask", 0);
    Material& masked = Material::Create(m_material);
    masked.Set("_Stencil", 1);
    masked.Set("_StencilComp", 3);

    CanvasDrawing canvas;
    canvas.ChangeDraws().push_back({.m_mesh = &Quad({0, 0, 10, 10}), .m_material = &mask});
    canvas.ChangeDraws().push_back({.m_mesh = &Quad(Everywhere), .m_material = &masked, .m_colour = Red});
    for (int frame = 0; frame < 2; ++frame)
    {
        const Image image = Draw();
        EXPECT_EQ(image.Pixel(5, 5), ToColour32(Red));
        EXPECT_EQ(image.Pixel(15, 5), Black);
    }
}

TEST_F(DrawingTest, TexturesShowTheirChanges)
{
    Texture& texture = Texture::Create(Image(40, 20, {255, 255, 255, 255}));
    CanvasDrawing canvas;
    canvas.ChangeDraws().push_back({.m_mesh = &Quad(Everywhere), .m_material = &m_material, .m_texture = &texture});
    EXPECT_EQ(Draw().Pixel(7, 3), Colour32());

    texture.ChangePixels(7, 3, 1, 1).Pixel(7, 3) = ToColour32(Red);
    texture.ChangePixels(9, 12, 1, 1).Pixel(9, 12) = ToColour32(Green);
    const Image image = Draw();
    EXPECT_EQ(image.Pixel(7, 3), ToColour32(Red));
    EXPECT_EQ(image.Pixel(9, 12), ToColour32(Green));
    EXPECT_EQ(image.Pixel(8, 3), Colour32());

    texture.SetPixels(Image(1, 1, ToColour32(Red)));
    EXPECT_EQ(Draw().Pixel(20, 10), ToColour32(Red));
}

// Which is told by what the file holds at that time.
TEST_F(DrawingTest, PicturesAreReadAheadAndLetGoOnceTheDeviceHasThem)
{
    const auto write = [](const Colour& colour)
    {
        Assets::Current().SetSource(std::make_shared<MemorySource>(std::map<std::string, std::string, std::less<>>{
            {"Red.png", WritePng(Image(1, 1, ToColour32(colour)))},
            {"Red.json",
             R"({"asset": {"type": "Engine::Texture", "m_file": "Red.png", "m_width": 1, "m_height": 1}})"}}));
    };
    write(Red);
    const auto& texture = *Assets::Current().Load<Texture>("Red");
    const Task<> reading = texture.ReadAhead();
    while (!reading.IsComplete())
        m_application.Step();

    write(Green);
    CanvasDrawing canvas;
    canvas.ChangeDraws().push_back({.m_mesh = &Quad(Everywhere), .m_material = &m_material, .m_texture = &texture});
    EXPECT_EQ(Draw().Pixel(5, 5), ToColour32(Red));
    ASSERT_TRUE(texture.Pixels());
    EXPECT_EQ(texture.Pixels()->Pixel(0, 0), ToColour32(Green));
    EXPECT_EQ(Draw().Pixel(5, 5), ToColour32(Red));
}

TEST_F(DrawingTest, CamerasDrawSurfacesAndTheirShadowsIntoTextures)
{
    const auto add = [](const Vector3& position, const Vector3& turn) -> GameObject&
    {
        GameObject& object = GameObject::Create("");
        object.GetTransform().SetLocalPosition(position);
        object.GetTransform().SetLocalRotation(FromEuler(turn));
        return object;
    };
    const auto addSheet = [&](const Rect& place, float height)
    {
        auto& renderer = add({0, height, 0}, {90, 0, 0}).AddComponent<MeshRenderer>();
        renderer.m_mesh = &Quad(place);
        renderer.SetMaterial(&Material::Create(*Shader::Find("Surface")));
    };
    addSheet({-8, -8, 16, 16}, 0);
    addSheet({-4, -4, 4, 8}, 2);
    add({}, {45, 90, 0}).AddComponent<Daylight>().m_haze = {0, 0, 1, 1};
    auto& camera = add({0, 10, 0}, {90, 0, 0}).AddComponent<Camera>();
    camera.m_orthographicSize = 10;
    camera.m_target = &RenderTexture::Create(20, 20);

    CanvasDrawing canvas;
    canvas.ChangeDraws().push_back(
        {.m_mesh = &Quad({0, 0, 20, 20}), .m_material = &m_material, .m_texture = camera.m_target});
    const Image screen = Draw();
    const Image view = GraphicsDevice::Current().Read(camera.m_target.Get());
    EXPECT_EQ(view.Pixel(1, 1), (Colour32{0, 0, 255, 255}));
    const Colour32 inTheSun = view.Pixel(15, 10);
    EXPECT_GT(inTheSun.r, 100);
    EXPECT_LT(view.Pixel(11, 10).r, inTheSun.r - 20);
    for (int x = 0; x < 20; ++x)
        EXPECT_EQ(screen.Pixel(x, 10), view.Pixel(x, 10)) << x;
}
