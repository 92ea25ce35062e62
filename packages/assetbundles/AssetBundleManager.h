#pragma once

#include "engine/async/Task.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/bundles/Hash128.h"
#include "engine/objects/Asset.h"
#include "engine/scenes/SceneManager.h"
#include "packages/assetbundles/AssetBundleContentOperations.h"
#include "packages/assetbundles/AssetBundleInfo.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine
{
class AssetBundleManifest;
} // namespace Engine

namespace AssetBundles
{

class AssetBundleDownloadOperation;
struct BundleSource;

// Which version of the manager's own bundle to use, and where that is.
struct ManagerDefinition
{
    std::string m_url;
    std::uint32_t m_crc = 0;
    Engine::Hash128 m_hash;
};

// Knows every bundle of the build, and holds those that somebody needs. A bundle is requested before anything is loaded
// out of it, and released once for each request, also when it failed:
//
//     AssetBundleManager& manager = *AssetBundleManager::Instance();
//     manager.LoadAssetBundle("bots");
//     const auto load = manager.LoadAssetAsync("bots", "BotData");
//     co_await load->WaitForCompletion();
//     load->GetAsset<BotData>();
//     ...
//     manager.UnloadAssetBundle("bots");
//
// The last release destroys all that was loaded out of the bundle, but for scenes and copies. What a bundle depends on
// is requested and released with it.
class AssetBundleManager : public Engine::Asset
{
public:
    static constexpr std::string_view ASSET_BUNDLE_MANAGER_DEFINITION_NAME = "assetbundlemanager-def";
    static constexpr std::string_view ASSET_BUNDLE_MANAGER_BUNDLE_NAME = "assetbundlemanager";
    static constexpr std::string_view ASSET_BUNDLE_MANAGER_ASSET_NAME = "AssetBundleManager";
    static constexpr std::string_view MANIFEST_ASSET_NAME = "AssetBundleManifest";

    // None until Initialise has succeeded.
    static AssetBundleManager* Instance();

    // Starts from the application's own files, unless the definition names another version. A remote address is a
    // format of platform {0}, hash {1}, bundle {2} and checksum {3}; without one, remote bundles are local too.
    static Engine::Task<bool>
    Initialise(std::optional<ManagerDefinition> managerDownloadInfo = {}, std::string remoteURL = {});

    // A prefetch only brings the bundle onto the device: it holds nothing, and is not released.
    void LoadAssetBundle(std::string_view assetBundleName, bool prefetch = false);
    // Also counts while the bundle is still on its way.
    void UnloadAssetBundle(std::string_view assetBundleName);

    // The asset of a file in the bundle, or the sub-asset, which is a file in the folder of the asset's name. None, and
    // an error in the log, when the bundle isn't requested.
    std::shared_ptr<AssetBundleLoadAssetOperation> LoadAssetAsync(
        std::string_view assetBundleName, std::string_view assetName, std::string_view subAssetName = {}) const;
    // A scene is named by its file in the bundle or, as everywhere, by its whole path.
    std::shared_ptr<AssetBundleLoadOperation>
    LoadLevelAsync(std::string_view assetBundleName, std::string_view levelName, Engine::LoadMode mode) const;

    // The bundle once all that it depends on is loaded too. None while something is missing, with the error if that
    // has failed.
    Engine::AssetBundle::Pointer GetLoadedAssetBundle(std::string_view assetBundleName, std::string& error) const;
    // The fetches of the bundle and of all that it depends on.
    std::vector<std::shared_ptr<AssetBundleDownloadOperation>>
    GetDownloadingBundleDependencies(std::string_view assetBundleName) const;

    bool IsAssetBundleLoadingOrLoaded(std::string_view assetBundleName) const;
    bool IsAssetBundleDownloadedAndLoaded(std::string_view assetBundleName) const;
    bool IsAssetBundleValid(std::string_view assetBundleName) const { return FindInfo(assetBundleName); }
    // Whether it can be opened without a download.
    bool IsAssetBundleCached(std::string_view assetBundleName) const;

    // Counts a load while it lives.
    class LoadCounterScope
    {
    public:
        LoadCounterScope();
        ~LoadCounterScope();
        LoadCounterScope(const LoadCounterScope&) = delete;
        LoadCounterScope& operator=(const LoadCounterScope&) = delete;
    };
    // Waits until no load is counted, then has the engine unload what nothing uses.
    static Engine::Task<> UnloadUnusedAssets();

    // None for a bundle that was left out of the build.
    std::optional<BundleSource> GetAssetBundleURL(std::string_view assetBundleName, const Engine::Hash128& hash) const;

    // Written with the bundles.
    std::vector<AssetBundleInfo> m_finalisedAssetBundles;
    std::int64_t m_largestInMemoryAssetBundle = 0; // No bundle that is read into memory may be larger, in bytes.
    Engine::Hash128 m_manifestHash;
    std::uint32_t m_manifestCRC = 0;

    static void Describe(Engine::TypeBuilder<AssetBundleManager>& type);

private:
    // One that is requested or on its way.
    struct LoadedAssetBundle
    {
        int m_referencedCount = 0;
        std::shared_ptr<AssetBundleDownloadOperation> m_download;
        Engine::AssetBundle::Pointer m_assetBundle;
    };

    Engine::Task<Engine::AssetBundleManifest*> LoadAssetBundleManifest(bool isLocal) const;
    const AssetBundleInfo* FindInfo(std::string_view assetBundleName) const;
    const LoadedAssetBundle* Find(std::string_view assetBundleName) const;
    const std::vector<std::string>& DependenciesOf(std::string_view assetBundleName) const;
    std::string
    GetRemoteAssetBundleURL(std::string_view bundleName, const Engine::Hash128& hash, std::uint32_t crc) const;

    bool CanLoadFrom(std::string_view assetBundleName, std::string_view name) const;

    void LoadAssetBundleInternal(const std::string& assetBundleName, bool prefetch);
    void Download(const std::string& assetBundleName, LoadedAssetBundle& bundle);
    void OnAssetBundleDownloadCompleted(const std::string& assetBundleName, AssetBundleDownloadOperation& operation);
    bool UnloadAssetBundleInternal(const std::string& assetBundleName);

    std::unordered_map<std::string, LoadedAssetBundle> m_assetBundles;
    std::unordered_map<std::string, std::string> m_downloadingErrors; // The last fetch's, until the next one.

    std::string m_remoteURLFormat; // Empty when remote addresses are local.
    const Engine::AssetBundleManifest* m_localAssetBundleManifest = nullptr;
    const Engine::AssetBundleManifest* m_assetBundleManifest = nullptr;
};

} // namespace AssetBundles
