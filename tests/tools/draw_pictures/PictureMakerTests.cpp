/*
 * Writes small drawings into a folder of each test's own, turns them into pictures with
 * MakePictures and loads these through an Application to look at sizes, settings and pixels. Write
 * and Make come before the Application that reads the result. The last test needs only the message
 * of the exception that a broken drawing causes.
 */
#include "engine/application/Application.h"
#include "engine/graphics/Sprite.h"
#include "engine/scenes/Assets.h"
#include "tools/draw_pictures/maker/PictureMaker.h"

#include <fstream>

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class PictureMakerTest : public testing::Test
{
protected:
    // m_folder is set before this body runs. Clearing it here as well helps after a run that broke
    // off before the destructor.
    PictureMakerTest() { std::filesystem::remove_all(m_folder); }
    ~PictureMakerTest() override { std::filesystem::remove_all(m_folder); }

    void Write(const std::string& file, std::string_view text) const
    {
        const std::filesystem::path path = m_folder / "content" / file;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }
    void Make() const { Tools::MakePictures(m_folder / "content", m_folder / "pictures"); }

    std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / testing::UnitTest::GetInstance()->current_test_info()->name();
};

// The left half is orange and the right half clear, which gives the tests an edge to look at.
constexpr std::string_view Square =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"><rect width="10" height="10" fill="#f08000"/></svg>)";

} // namespace

TEST_F(PictureMakerTest, DrawingsBecomeSpritesOfOneTexture)
{
    Write("Buttons/Square.svg", Square);
    Write("Buttons/Square.json", R"({"asset": {"type": "Engine::Sprite", "m_border": [1, 2, 3, 4]}})");
    Write(
        "Buttons/Round.svg",
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="30" height="30"><circle cx="15" cy="15" r="15" fill="blue"/></svg>)");
    Write("Flags/Red.svg", Square);
    Write("Flags/Atlas.json", R"({"asset": {"type": "Engine::Texture", "m_hasMipmaps": true}})");
    Make();

    Application application({.m_assets = std::make_shared<FolderSource>(m_folder / "pictures")});
    const Context::Scope current(application.GetContext());
    const auto load = [](std::string_view path) -> Sprite& { return *Assets::Current().Load<Sprite>(path); };
    // Takes a place from 0 to 1 within the sprite and finds it in the shared texture by the
    // sprite's own corners.
    const auto sample = [](const Sprite& sprite, Vector2 place)
    {
        const Vector4 uv = sprite.OuterUV();
        return ToColour32(sprite.m_texture->Pixels()->Sample({Lerp(uv.x, uv.z, place.x), Lerp(uv.y, uv.w, place.y)}));
    };
    const Sprite& square = load("Buttons/Square");
    EXPECT_EQ(square.Size(), (Vector2{20, 10}));
    EXPECT_EQ(square.m_border, (Vector4{1, 2, 3, 4}));
    EXPECT_EQ(sample(square, {0, 0}), (Colour32{0xF0, 0x80, 0, 255}));
    // 0.525 of 20 pixels is 10.5, the middle of the first clear pixel. With another colour there,
    // smoothing could draw a seam along the edge.
    EXPECT_EQ(sample(square, {0.525F, 0.5F}), (Colour32{0xF0, 0x80, 0, 0})); // Clear, but of its neighbour's colour.

    const Sprite& round = load("Buttons/Round");
    EXPECT_EQ(round.m_texture, square.m_texture);
    // 0.9 of 30 pixels is 27, which is 12 from the centre and inside the radius of 15. The corner
    // is about 21 away and so has to be clear.
    EXPECT_EQ(sample(round, {0.5F, 0.9F}), (Colour32{0, 0, 255, 255}));
    EXPECT_EQ(sample(round, {0, 0}).a, 0);
    const Texture& flags = *load("Flags/Red").m_texture;
    EXPECT_NE(&flags, square.m_texture.Get());
    EXPECT_TRUE(flags.m_hasMipmaps && !square.m_texture->m_hasMipmaps);
}

TEST_F(PictureMakerTest, FoldersCanHoldTexturesInstead)
{
    Write("Balls/Square.svg", Square);
    // With Texture.json in place of Atlas.json, the drawing loads as a texture of its own, 20
    // pixels wide as drawn.
    Write("Balls/Texture.json", R"({"asset": {"type": "Engine::Texture", "m_repeats": true}})");
    Make();

    Application application({.m_assets = std::make_shared<FolderSource>(m_folder / "pictures")});
    const Context::Scope current(application.GetContext());
    const auto& texture = *Assets::Current().Load<Texture>("Balls/Square");
    EXPECT_TRUE(texture.m_repeats);
    ASSERT_TRUE(texture.Pixels());
    EXPECT_EQ(texture.Pixels()->Width(), 20);
    EXPECT_EQ(texture.Pixels()->Pixel(0, 0), (Colour32{0xF0, 0x80, 0, 255}));
}

TEST_F(PictureMakerTest, FaultsNameTheirFile)
{
    Write("Bad.svg", "<svg");
    try
    {
        Make();
        // Reached only if Make does not throw.
        FAIL();
    }
    catch (const std::exception& error)
    {
        EXPECT_NE(std::string_view(error.what()).find("Bad.svg"), std::string_view::npos) << error.what();
    }
}
