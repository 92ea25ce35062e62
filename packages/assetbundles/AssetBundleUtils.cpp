#include "packages/assetbundles/AssetBundleUtils.h"

#include <algorithm>

namespace AssetBundles
{

std::string_view AssetBundleUtils::GetPlatformName()
{
    return GetPlatformForAssetBundles(Engine::Device::Current().m_platform);
}

std::string_view AssetBundleUtils::GetPlatformForAssetBundles(Engine::Platform platform)
{
    return platform == Engine::Platform::Android ? "android" : "linux";
}

std::string AssetBundleUtils::GetAssetPackNameForBundle(std::string_view assetBundleName)
{
    std::string name(assetBundleName);
    std::ranges::replace_if(
        name, [](char c) { return c == '.' || c == '-'; }, '_');
    return name;
}

std::string AssetBundleUtils::GetFolder(std::string_view assetBundleName)
{
    return std::string(FOLDER).append(assetBundleName) + "/";
}

} // namespace AssetBundles
