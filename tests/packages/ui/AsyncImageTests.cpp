/*
 * Checks that a sprite from an asset bundle fades in once it is loaded, that the last request wins
 * and that sprites are released when they are not needed. The fixture packs bundles into a
 * temporary folder, starts the bundle manager and loads a bundle before a test asks for sprites.
 * The tests mix LoadSprite, SetSprite and UnloadSprite, then look at the alpha, the active sprite
 * and whether a field still has its resource.
 */
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/ui/images/SpriteAsyncImage.h"
#include "tests/engine/ui/UITest.h"
#include "tools/pack_bundles/packer/BundlePacker.h"

using namespace UI;

namespace
{

class AsyncImageTest : public Engine::UITest
{
protected:
    AsyncImageTest()
    {
        Tools::PackBundles("tests/packages/ui/Bundles", m_folder);
        Engine::Device::Current().m_streamingAssetsFolder = m_folder;
        const Engine::Task<bool> start = AssetBundles::AssetBundleManager::Initialise({}, "");
        // The start takes place over frames, so the application is stepped until the task is
        // complete.
        while (!start.IsComplete())
            m_application.Step();
        AssetBundles::AssetBundleManager::Instance()->LoadAssetBundle("art");
        m_image.GetGameObject().AddComponent<Engine::CanvasGroup>();
    }
    ~AsyncImageTest() override { std::filesystem::remove_all(m_folder); }

    static AssetBundles::SpriteResourceField Field(std::string name)
    {
        AssetBundles::SpriteResourceField field;
        field.m_assetBundle = "art";
        field.m_assetName = std::move(name);
        return field;
    }

    // The load's end, and then some frames.
    float AlphaAfter(std::chrono::milliseconds time)
    {
        // These steps leave the clock alone, so the load can end without using up any of the fade.
        // The given time then passes in a single step.
        for (int i = 0; i < 5; ++i)
            m_application.Step();
        m_clock->Advance(time);
        m_application.Step();
        return m_image.GetComponent<Engine::CanvasGroup>()->Alpha();
    }

    // The process id keeps test runs at the same time out of each other's folder.
    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("ui_tests" + std::to_string(getpid()));
    Engine::UIImage& m_image = AddImage("image", {0, 0, 10, 10});
    SpriteAsyncImage& m_async = m_image.GetGameObject().AddComponent<SpriteAsyncImage>();
};

} // namespace

TEST_F(AsyncImageTest, PicturesFadeInWhenTheyAreLoadedAndGoWhenTheyAreNotNeeded)
{
    using namespace std::chrono_literals;
    const auto red = Field("Red");
    const auto blue = Field("Blue");
    m_async.ResetImage();
    m_async.LoadSprite(red);
    // The fade takes 100 ms: 50 ms give half the alpha, and 60 more pass the end, where it stays
    // at 1.
    EXPECT_NEAR(AlphaAfter(50ms), 0.5F, 0.01F);
    EXPECT_EQ(m_image.ActiveSprite(), red.Resource());
    EXPECT_EQ(AlphaAfter(60ms), 1);

    // The last wish counts.
    m_async.LoadSprite(blue);
    m_async.LoadSprite(red);
    m_async.LoadSprite(blue);
    EXPECT_EQ(AlphaAfter(200ms), 1);
    EXPECT_EQ(m_image.ActiveSprite(), blue.Resource());
    EXPECT_NE(blue.Resource(), nullptr);
    EXPECT_EQ(red.Resource(), nullptr);

    m_async.UnloadSprite();
    // The resource is let go at once, before any frame.
    EXPECT_EQ(blue.Resource(), nullptr);
    EXPECT_EQ(AlphaAfter(200ms), 0);

    Engine::Sprite& own = Engine::Asset::Create<Engine::Sprite>();
    m_async.LoadSprite(red);
    AlphaAfter(200ms);
    m_async.SetSprite(&own, true);
    AlphaAfter(50ms);
    // The old sprite stays while it fades out, so red is still active after 50 ms. Its resource
    // goes once the other sprite has taken its place.
    EXPECT_EQ(m_image.ActiveSprite(), red.Resource());
    EXPECT_EQ(AlphaAfter(200ms), 1);
    EXPECT_EQ(m_image.ActiveSprite(), &own);
    EXPECT_EQ(red.Resource(), nullptr);

    m_async.LoadSprite(red); // Isn't there in time.
    m_async.SetSprite(&own, true);
    EXPECT_EQ(AlphaAfter(200ms), 1);
    EXPECT_EQ(m_image.ActiveSprite(), &own);
    m_async.LoadSprite(red);
    AlphaAfter(200ms);
    m_async.SetSprite(&own, true);
    // Red is wanted again before the change to the other sprite has begun. The release that
    // belongs to that change must not take red away.
    m_async.LoadSprite(red);
    EXPECT_EQ(AlphaAfter(200ms), 1);
    EXPECT_EQ(m_image.ActiveSprite(), red.Resource());
    EXPECT_NE(red.Resource(), nullptr);

    m_async.UnloadSprite();
    m_async.LoadSprite(red);
    // Destroys the image amid a load. The steps after it let the load end, and its result must not
    // stay held.
    Engine::DestroyImmediate(&m_image.GetGameObject());
    for (int i = 0; i < 5; ++i)
        m_application.Step();
    EXPECT_EQ(red.Resource(), nullptr);
}
