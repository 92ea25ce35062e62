#include "packages/assetbundles/AssetBundlePreloadScope.h"
#include "packages/assetbundles/BundleResourceFieldScope.h"
#include "tests/packages/assetbundles/BundleTest.h"

using namespace AssetBundles;
using namespace BundleTesting;
using State = AssetBundlePreloadScope::State;

namespace
{

class BundleResourceTest : public BundleTest
{
protected:
    template<class T = Engine::Sprite>
    static BundleResourceField<T> Field(std::string bundle, std::string asset, std::string subAsset = {})
    {
        BundleResourceField<T> field;
        field.m_assetBundle = std::move(bundle);
        field.m_assetName = std::move(asset);
        field.m_subAssetName = std::move(subAsset);
        return field;
    }
};

} // namespace

TEST_F(BundleResourceTest, FieldsWithTheSameNamesShareOneObject)
{
    Start().LoadAssetBundle("art");
    const SpriteResourceField red = Field("art", "Red");
    const SpriteResourceField same = Field("art", "Red");
    const SpriteResourceField blue = Field("art", "Sheet", "Blue");
    const MaterialResourceField material = Field<Engine::Material>("art", "Red");
    EXPECT_EQ(red, same);
    EXPECT_EQ(red.GetHashCode(), same.GetHashCode());
    EXPECT_NE(red, blue);

    const Engine::Task<> first = red.Load();
    const Engine::Task<> second = same.Load();
    Await(first);
    Await(second);
    Await(blue.Load());
    EXPECT_EQ(red.Resource()->Name(), "red");
    EXPECT_EQ(blue.Resource()->Name(), "blue");
    EXPECT_TRUE(m_console.Lines().back().m_text.ends_with("Loading 'Sheet' from 'art' bundle."));
    Await(material.Load());
    EXPECT_EQ(material.Resource(), nullptr);
    EXPECT_TRUE(m_console.Contains("Unable to load asset from asset bundle! .Red.art"));

    red.Unload();
    EXPECT_NE(red.Resource(), nullptr);
    same.Unload();
    EXPECT_EQ(red.Resource(), nullptr);
    same.Unload();
    EXPECT_TRUE(m_console.Contains("Attempted to unload an asset that below 0 references! .Red.art"));
    Await(red.Load());
    EXPECT_NE(red.Resource(), nullptr);

    EXPECT_EQ(ToText(blue), "Resource Target: Blue:Sheet from assetbundle: art");
    const SpriteResourceField none;
    EXPECT_TRUE(none.Load().IsComplete());
    EXPECT_EQ(ToText(none), "Invalid Resource Target");
    EXPECT_EQ(none.GetHashCode(), 0);
}

TEST_F(BundleResourceTest, AFailedLoadEndsForEveryHolder)
{
    AssetBundleManager& manager = Start();
    const SpriteResourceField red = Field("art", "Red");
    EXPECT_THROW(red.Load().Result(), std::logic_error);
    red.Unload();

    std::filesystem::rename(FileOf("art"), m_folder / "away");
    manager.LoadAssetBundle("art");
    const Engine::Task<> first = red.Load();
    const Engine::Task<> second = red.Load();
    Await(first);
    Await(second);
    Await(red.Load()); // The bundle has failed by now.
    EXPECT_EQ(red.Resource(), nullptr);

    std::filesystem::rename(m_folder / "away", FileOf("art"));
    manager.LoadAssetBundle("art");
    Await(red.Load());
    EXPECT_NE(red.Resource(), nullptr);
}

TEST_F(BundleResourceTest, AReleaseDuringTheLoadCounts)
{
    Start().LoadAssetBundle("art");
    const SpriteResourceField red = Field("art", "Red");
    const Engine::Task<> load = red.Load();
    const Engine::Task<> unload = AssetBundleManager::UnloadUnusedAssets();
    red.Unload();
    while (!load.IsComplete())
    {
        EXPECT_FALSE(unload.IsComplete());
        m_application.Step();
    }
    Await(unload);
    EXPECT_EQ(red.Resource(), nullptr);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0U);
}

TEST_F(BundleResourceTest, AFieldScopeLoadsInOrderAndUnloads)
{
    Start().LoadAssetBundle("art");
    std::string log;
    std::optional<BundleResourceFieldScope> scope(std::in_place);
    const auto note = [&](Engine::Sprite* sprite) { log += sprite ? sprite->Name() + " " : "none "; };
    scope->AddBundleResourceField(
        Field("art", "Red"),
        [&](Engine::Sprite* sprite)
        {
            note(sprite);
            scope->AddBundleResourceField(Field("art", "Sheet", "Blue"), note);
        });
    scope->AddBundleResourceField(Field("art", "Green"), note);
    const Engine::Task<> load = scope->LoadPendingBundleResourceFields();
    Await(scope->LoadPendingBundleResourceFields());
    EXPECT_TRUE(load.IsComplete());
    EXPECT_EQ(log, "red none blue ");
    EXPECT_NE(Field("art", "Red").Resource(), nullptr);
    scope.reset();
    EXPECT_EQ(Field("art", "Red").Resource(), nullptr);

    AssetBundleManager::Instance()->LoadAssetBundle("whole");
    scope.emplace().AddBundleResourceField(Field("whole", "Icon"), note);
    const Engine::Task<> abandoned = scope->LoadPendingBundleResourceFields();
    scope.reset();
    Await(abandoned);
    EXPECT_EQ(log, "red none blue ");
}

TEST_F(BundleResourceTest, APreloadScopeHoldsItsBundlesTogether)
{
    AssetBundlePreloadScope scope("menus");
    for (const char* bundle : {"balls", "balls", "whole"})
        scope.AddAssetBundle(bundle);
    const Engine::Task<> early = scope.LoadAssetBundles();
    scope.UnloadAssetBundles();
    const Engine::Task<> load = scope.LoadAssetBundles();
    EXPECT_EQ(scope.ScopeState(), State::Loading);
    EXPECT_EQ(scope.Progress(), 0);

    const AssetBundleManager& manager = Start();
    Await(early);
    Await(load);
    EXPECT_EQ(scope.ScopeState(), State::Loaded);
    EXPECT_EQ(scope.Progress(), 1);
    EXPECT_TRUE(manager.IsAssetBundleDownloadedAndLoaded("art"));
    scope.AddAssetBundle("menus");
    EXPECT_TRUE(m_console.Contains("Cannot add new asset bundle to an already started scope."));

    {
        AssetBundlePreloadScope second("second");
        second.AddAssetBundle("balls");
        EXPECT_TRUE(second.LoadAssetBundles().IsComplete());
        scope.UnloadAssetBundles();
        scope.UnloadAssetBundles();
        EXPECT_TRUE(manager.IsAssetBundleDownloadedAndLoaded("art"));
        EXPECT_FALSE(manager.IsAssetBundleLoadingOrLoaded("whole"));
    }
    EXPECT_FALSE(manager.IsAssetBundleLoadingOrLoaded("art"));

    // A release during the load leaves nothing behind.
    const Engine::Task<> abandoned = scope.LoadAssetBundles();
    scope.UnloadAssetBundles();
    Await(abandoned);
    EXPECT_FALSE(manager.IsAssetBundleLoadingOrLoaded("art"));
}
