/*
 * Derives the names, folders and hashes that go with a bundle from its name, its file or the
 * platform; nothing is kept between calls.
 */
#include "packages/assetbundles/AssetBundleUtils.h"

#include "packages/core/cryptography/Cryptography.h"

#include <algorithm>
#include <cstring>

namespace AssetBundles
{

std::string_view AssetBundleUtils::GetPlatformName()
{
    return GetPlatformForAssetBundles(Engine::Device::Current().m_platform);
}

std::string_view AssetBundleUtils::GetPlatformForAssetBundles(Engine::Platform platform)
{
    // Every platform but Android gets the linux bundles.
    return platform == Engine::Platform::Android ? "android" : "linux";
}

std::string AssetBundleUtils::GetAssetPackNameForBundle(std::string_view assetBundleName)
{
    std::string name(assetBundleName);
    // So "ui.main-menu" becomes "ui_main_menu".
    std::ranges::replace_if(
        name, [](char c) { return c == '.' || c == '-'; }, '_');
    return name;
}

Engine::Hash128 AssetBundleUtils::GetHash(const std::filesystem::path& bundle)
{
    const std::array<std::uint8_t, 32> digest = Core::Cryptography::Sha256File(bundle);
    Engine::Hash128 hash;
    // Keeps only the first bytes of the digest, as many as a Hash128 holds.
    std::memcpy(&hash, digest.data(), sizeof hash);
    return hash;
}

std::string AssetBundleUtils::GetFolder(std::string_view assetBundleName)
{
    return std::string(FOLDER).append(assetBundleName) + "/";
}

} // namespace AssetBundles
