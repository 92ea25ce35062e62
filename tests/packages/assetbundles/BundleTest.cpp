#include "tests/packages/assetbundles/BundleTest.h"

#include "engine/objects/Values.h"

namespace BundleTesting
{

namespace
{
const Engine::RegisteredType<Ball> s_ball;
} // namespace

void Ball::Describe(Engine::TypeBuilder<Ball>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&Ball::m_icon, &Ball::m_next>();
}

BundleTest::BundleTest(bool repeatable) : m_application({.m_repeatable = repeatable})
{
    Tools::PackBundles("tests/packages/assetbundles/Bundles", m_folder);
    Engine::Device::Current().m_streamingAssetsFolder = m_folder;
}

AssetBundles::AssetBundleManager& BundleTest::Start(std::string remoteURL)
{
    EXPECT_TRUE(Await(AssetBundles::AssetBundleManager::Initialise({}, std::move(remoteURL))));
    m_console.Clear();
    return *AssetBundles::AssetBundleManager::Instance();
}

} // namespace BundleTesting
