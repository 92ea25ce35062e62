#pragma once

#include "engine/async/Task.h"

#include <atomic>
#include <filesystem>
#include <memory>
#include <string>

namespace AssetBundles
{

// From 0 to 1; workers write it too.
using SharedProgress = std::shared_ptr<std::atomic<float>>;

// The platform's delivery of files in packs of their own.
class IAssetPacks
{
public:
    virtual ~IAssetPacks() = default;
    // The folder with a pack's files; empty while it isn't on the device.
    virtual std::filesystem::path PathOf(const std::string& packName) const = 0;
    // Ends with whether the pack is on the device.
    virtual Engine::Task<bool> Download(std::string packName, SharedProgress progress) = 0;
};

// What bundles are fetched through, besides the application's own files and the web. A platform may have none.
// Downloads end in a later frame than they began.
struct BundleServices
{
    std::shared_ptr<IAssetPacks> m_assetPacks;

    static BundleServices& Current();
};

} // namespace AssetBundles
