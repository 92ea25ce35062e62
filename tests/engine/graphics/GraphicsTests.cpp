/*
 * Checks pictures in PNG files, materials read from files or copied, the way between world and
 * screen through a camera, and the places of sprites in their textures. The inputs are small
 * enough to work out the expected values by hand. Each test gets an application of its own, made
 * current by the fixture, and what a test sets on the current assets or device belongs to that.
 */
#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/Assets.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class GraphicsTest : public testing::Test
{
protected:
    Application m_application;
    Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(GraphicsTest, PicturesKeepTheirPixelsInFiles)
{
    Image image(3, 2, {10, 20, 30, 40});
    image.Pixel(2, 0) = {255, 0, 128, 255};
    // A fully transparent pixel must keep its colour too, which would be lost if colours were
    // multiplied by alpha on the way.
    image.Pixel(0, 1) = {1, 2, 3, 0};
    const std::string file = WritePng(image);
    const auto read = ReadPng(file);
    ASSERT_TRUE(read);
    ASSERT_EQ(read->Width() * 10 + read->Height(), 32);
    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 3; ++x)
            EXPECT_EQ(read->Pixel(x, y), image.Pixel(x, y)) << x << " " << y;

    EXPECT_FALSE(ReadPng("no picture"));
    // Half a file begins like a good one, but must give nothing rather than a partial picture.
    EXPECT_FALSE(ReadPng(file.substr(0, file.size() / 2)));
}

TEST_F(GraphicsTest, ReadsMaterialsByTheirShadersProperties)
{
    Image image(2, 1);
    image.Pixel(1, 0) = {200, 0, 0, 100};
    // The names lead from one file to the next: Button names the texture Red, and Red.json names
    // the picture Red.png.
    Assets::Current().SetSource(std::make_shared<MemorySource>(std::map<std::string, std::string, std::less<>>{
        {"Red.png", WritePng(image)},
        {"Red.json", R"({"asset": {"type": "Engine::Texture", "m_file": "Red.png", "m_width": 2, "m_height": 1}})"},
        {"Button.json", R"({"asset": {"type": "Engine::Material", "m_look": {
            "shader": "UI/Default", "_Colour": [1, 0.5, 0, 1], "_Stencil": 3, "_MainTex": "Red"}}})"},
        {"Wrong.json", R"({"asset": {"type": "Engine::Material", "m_look": {"shader": "UI/Default", "_Shine": 1}}})"},
        {"Unknown.json", R"({"asset": {"type": "Engine::Material", "m_look": {"shader": "UI/Shiny"}}})"}}));

    auto* button = Assets::Current().Load<Material>("Button");
    ASSERT_NE(button, nullptr);
    EXPECT_EQ(button->GetShader(), Shader::Find("UI/Default"));
    EXPECT_EQ(button->GetColour(Material::MainColour), (Colour{1, 0.5F, 0, 1}));
    EXPECT_EQ(button->GetFloat("_Stencil"), 3);
    // Not set in the file, so this is the shader's default.
    EXPECT_EQ(button->GetFloat("_StencilReadMask"), 255);
    ASSERT_NE(button->GetTexture(Material::MainTexture), nullptr);
    // Halfway between the two pixels, alpha is the mean of the untouched one's 255 and the other's
    // 100: 177.5.
    EXPECT_FLOAT_EQ(button->GetTexture(Material::MainTexture)->Pixels()->Sample({0.5F, 0}).a, 177.5F / 255);

    // A property the shader doesn't have and a shader that doesn't exist are both errors on
    // loading, not ignored.
    EXPECT_THROW(Assets::Current().Load("Wrong"), ObjectFileError);
    EXPECT_THROW(Assets::Current().Load("Unknown"), ObjectFileError);
}

TEST_F(GraphicsTest, CopiesOfMaterialsChangeAlone)
{
    Material& original = Material::Create(*Shader::Find("UI/Default"));
    original.Set("_Stencil", 1);
    original.SetKeyword("UI_ALPHACLIP", true);
    Material& copy = Material::Create(original);
    // Changed only after the copy was made, so a copy that shared its values with the original
    // would show 2 and no keyword.
    original.Set("_Stencil", 2);
    original.SetKeyword("UI_ALPHACLIP", false);
    EXPECT_EQ(copy.GetFloat("_Stencil"), 1);
    EXPECT_TRUE(copy.HasKeyword("UI_ALPHACLIP"));
    copy.CopyPropertiesFrom(original);
    EXPECT_EQ(copy.GetFloat("_Stencil"), 2);
    // Copying properties takes over the keywords as well, and so also switches off one that the
    // original lacks.
    EXPECT_FALSE(copy.HasKeyword("UI_ALPHACLIP"));
    // This was never set on either material: it is enough that the shader has it.
    EXPECT_TRUE(copy.Has("_ColorMask"));
    EXPECT_FALSE(copy.Has("_Shine"));
}

TEST_F(GraphicsTest, CamerasLeadToTheScreenAndBack)
{
    Device::Current().m_screenWidth = 400;
    Device::Current().m_screenHeight = 800;
    auto& camera = GameObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetLocalPosition({1, 2, 3});
    camera.GetTransform().SetLocalRotation(FromEuler({30, 40, 0}));
    EXPECT_EQ(Camera::Main(), nullptr);
    camera.m_isMain = true;
    EXPECT_EQ(Camera::Main(), &camera);

    for (const float orthographicSize : {0.0F, 5.0F})
    {
        camera.m_orthographicSize = orthographicSize;
        const Vector3 ahead = camera.GetTransform().TransformPoint({0, 0, 10});
        // A point straight ahead is at the middle of the 400 by 800 screen, and the third value is
        // its distance ahead. This must hold with and without an orthographic size.
        EXPECT_LT(Distance(camera.WorldToScreenPoint(ahead), {200, 400, 10}), 1e-3F);

        const Vector3 upRight = camera.GetTransform().TransformPoint({1, 2, 8});
        const Vector3 screen = camera.WorldToScreenPoint(upRight);
        EXPECT_GT(screen.x, 200);
        EXPECT_GT(screen.y, 400);
        EXPECT_LT(Distance(camera.ScreenToWorldPoint(screen), upRight), 1e-3F);
        const Ray ray = camera.ScreenPointToRay({screen.x, screen.y});
        // The cross product vanishes when the point is on the ray's line, wherever on that line
        // the ray begins.
        EXPECT_LT(Length(Cross(ray.m_direction, upRight - ray.m_origin)), 1e-3F);
    }

    camera.SetEnabled(false);
    // A disabled camera doesn't count, although m_isMain is still true.
    EXPECT_EQ(Camera::Main(), nullptr);
}

TEST_F(GraphicsTest, SpritesTellTheirPlaceInTheTexture)
{
    Sprite& sprite = Sprite::Create(Texture::Create(Image(100, 200)), {10, 20, 40, 60});
    sprite.m_padding = {1, 2, 3, 4};
    sprite.m_border = {11, 12, 13, 14};
    // Padding and border go left, bottom, right, top. The size is that of the rectangle with its
    // padding, 40 + 1 + 3 and 60 + 2 + 4, and the least size is that of the borders, 11 + 13 and
    // 12 + 14.
    EXPECT_EQ(sprite.Size(), (Vector2{44, 66}));
    EXPECT_EQ(sprite.MinSize(), (Vector2{24, 26}));
    EXPECT_EQ(sprite.OuterUV(), (Vector4{0.1F, 0.1F, 0.5F, 0.4F}));
    // Borders count from the padded edge, so the padding comes off first: on the left (10 + 11 -
    // 1) / 100 = 0.2, and at the top (80 - (14 - 4)) / 200 = 0.35.
    EXPECT_EQ(sprite.InnerUV(), (Vector4{0.2F, 0.15F, 0.4F, 0.35F}));
}
