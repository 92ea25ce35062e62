#pragma once

#include "engine/bundles/Hash128.h"
#include "engine/device/Device.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace AssetBundles::AssetBundleUtils
{

// The running platform's name, which is that of its manifest's bundle too.
std::string_view GetPlatformName();
std::string_view GetPlatformForAssetBundles(Engine::Platform platform);

// The asset pack that delivers a bundle.
std::string GetAssetPackNameForBundle(std::string_view assetBundleName);

// By which a bundle's version is known, and nobody can make another file with the same. Takes time.
Engine::Hash128 GetHash(const std::filesystem::path& bundle);

// Where the files of a bundle appear among the application's assets while it is loaded: "Bundles/bots/". Files of
// other bundles refer to them by these paths.
inline constexpr std::string_view FOLDER = "Bundles/";
std::string GetFolder(std::string_view assetBundleName);

} // namespace AssetBundles::AssetBundleUtils
