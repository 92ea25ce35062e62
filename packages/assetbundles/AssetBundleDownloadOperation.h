#pragma once

#include "engine/bundles/AssetBundle.h"
#include "engine/bundles/Hash128.h"
#include "packages/assetbundles/AssetBundleLoadOperation.h"
#include "packages/assetbundles/BundleServices.h"

#include <functional>
#include <string>

namespace AssetBundles
{

// Where a bundle is fetched from, and how.
struct BundleSource
{
    std::string m_url; // A path when it is local, or ASSET_PACK.
    std::uint32_t m_crc = 0;
    bool m_isLocal = true;
    bool m_loadInMemory = false;

    // The bundle's asset pack isn't on the device yet.
    static constexpr std::string_view ASSET_PACK = "AAB";
};

// Fetches one bundle. It ends with the bundle or an error, always. A few run at a time; one that reads a bundle into
// memory begins only when no other runs.
class AssetBundleDownloadOperation : public AssetBundleLoadOperation
{
public:
    static constexpr int MAX_CONCURRENT_DOWNLOAD_COUNT = 3;

    static std::shared_ptr<AssetBundleDownloadOperation>
    Create(std::string assetBundleName, const Engine::Hash128& hash, const BundleSource& source);

    AssetBundleDownloadOperation(std::string assetBundleName, const Engine::Hash128& hash, BundleSource source)
        : m_assetBundleName(std::move(assetBundleName)),
          m_hash(hash),
          m_source(std::move(source))
    {
    }

    const std::string& URL() const { return m_source.m_url; }
    const std::string& Error() const { return m_error; }
    const Engine::AssetBundle::Pointer& AssetBundle() const { return m_assetBundle; }

    // Called once, when the fetch ends.
    std::function<void(AssetBundleDownloadOperation&)> m_callback;

protected:
    float ProgressSoFar() const override { return *m_progress; }
    Engine::Task<> Run() final;
    // The bundle, or an exception.
    virtual Engine::Task<Engine::AssetBundle::Pointer> Fetch() = 0;

    const std::string m_assetBundleName;
    const Engine::Hash128 m_hash;
    const BundleSource m_source;
    const SharedProgress m_progress = std::make_shared<std::atomic<float>>(0.0F);

private:
    std::string m_error;
    Engine::AssetBundle::Pointer m_assetBundle;
};

} // namespace AssetBundles
