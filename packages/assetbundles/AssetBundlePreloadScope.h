#pragma once

#include "engine/async/Task.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace AssetBundles
{

class AssetBundleDownloadOperation;

// A set of bundles that are requested and released together, at the latest when the scope goes.
class AssetBundlePreloadScope
{
public:
    enum class State
    {
        None = 0,
        Loading = 1,
        Loaded = 2
    };

    explicit AssetBundlePreloadScope(std::string scopeName) : m_scopeName(std::move(scopeName)) {}
    ~AssetBundlePreloadScope() { UnloadAssetBundles(); }
    AssetBundlePreloadScope(const AssetBundlePreloadScope&) = delete;
    AssetBundlePreloadScope& operator=(const AssetBundlePreloadScope&) = delete;

    const std::string& Name() const { return m_scopeName; }

    // A new one only while the scope holds nothing.
    void AddAssetBundle(std::string assetBundleName);

    // Waits for the manager first, if need be. It also ends when bundles fail: that shows in what is loaded from them.
    Engine::Task<> LoadAssetBundles();
    // Also ends a load that is still running. The scope may be loaded again.
    void UnloadAssetBundles();

    State ScopeState() const;
    float Progress() const;

private:
    struct Load
    {
        bool m_isRequested = false;
        bool m_isReleased = false;
        std::vector<std::shared_ptr<AssetBundleDownloadOperation>> m_uniqueDownloads;
        std::optional<Engine::Task<>> m_end;
    };
    static Engine::Task<> Run(std::shared_ptr<Load> load, std::vector<std::string> bundles);

    std::string m_scopeName;
    std::vector<std::string> m_usedAssetBundles;
    std::shared_ptr<Load> m_load;
};

} // namespace AssetBundles
