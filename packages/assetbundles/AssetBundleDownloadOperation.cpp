#include "packages/assetbundles/AssetBundleDownloadOperation.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Workers.h"
#include "engine/bundles/BundleCache.h"
#include "engine/context/Context.h"
#include "engine/http/Download.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/assetbundles/AssetBundleUtils.h"
#include "packages/assetbundles/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/StopwatchLog.h"

namespace AssetBundles
{

namespace
{

using Bundle = Engine::AssetBundle::Pointer;

struct Downloads
{
    int m_running = 0;
};
const Engine::ApplicationState<Downloads> s_downloads;

// Counts a fetch while it runs.
class Admission
{
public:
    Admission() { ++s_downloads->m_running; }
    ~Admission() { --s_downloads->m_running; }
    Admission(const Admission&) = delete;
    Admission& operator=(const Admission&) = delete;
};

Engine::Task<Bundle> OpenOnWorker(std::filesystem::path file, std::uint32_t crc, SharedProgress progress)
{
    return Engine::RunOnWorker([file = std::move(file), crc, progress = std::move(progress)]
                               { return Engine::AssetBundle::Open(file, {.m_crc = crc}, progress.get()); });
}

// ---- The ways to fetch ---------------------------------------------------------------------------------------------

class AssetBundleDownloadOperationLocal : public AssetBundleDownloadOperation
{
public:
    using AssetBundleDownloadOperation::AssetBundleDownloadOperation;

private:
    Engine::Task<Bundle> Fetch() override { return OpenOnWorker(m_source.m_url, m_source.m_crc, m_progress); }
};

class AssetBundleDownloadOperationLocalMemory : public AssetBundleDownloadOperation
{
public:
    using AssetBundleDownloadOperation::AssetBundleDownloadOperation;

private:
    Engine::Task<Bundle> Fetch() override
    {
        const Core::StopwatchLog stopwatch(Engine::Format("AssetBundle load for '{0}'", m_assetBundleName));
        const Engine::ExpectedBundle expected = {
            m_source.m_crc, std::uint64_t(AssetBundleManager::Instance()->m_largestInMemoryAssetBundle)};
        co_return co_await Engine::RunOnWorker([file = m_source.m_url, expected, progress = m_progress]
                                               { return Engine::AssetBundle::Load(file, expected, progress.get()); });
    }
};

class AssetBundleDownloadOperationWeb : public AssetBundleDownloadOperation
{
public:
    using AssetBundleDownloadOperation::AssetBundleDownloadOperation;

private:
    Engine::Task<Bundle> Fetch() override
    {
        const Engine::ExpectedBundle expected = {.m_crc = m_source.m_crc};
        const auto cache = Engine::BundleCache::Current();
        if (const Bundle cached = co_await Engine::RunOnWorker(
                [cache, name = m_assetBundleName, hash = m_hash, expected]
                {
                    cache.RemoveOtherVersions(name, hash);
                    return cache.Open(name, hash, expected);
                }))
            co_return cached;

        Core::Log::Info(LogID::ASSET_MANAGER, "Downloading assetbundle {0} afrom {1}", m_assetBundleName, URL());
        const auto file = cache.NewDownload();
        const std::string error = co_await Engine::Download(URL(), file->Path(), m_progress);
        if (!error.empty())
            throw Engine::AssetBundleError(error);

        co_return co_await Engine::RunOnWorker(
            [cache, name = m_assetBundleName, hash = m_hash, path = file->Path(), expected]
            {
                if (hash.IsValid() && AssetBundleUtils::GetHash(path) != hash)
                    throw Engine::AssetBundleError("The asset bundle is another one than expected");
                return cache.Add(name, hash, path, expected);
            });
    }
};

class AssetBundleDownloadOperationAssetPack : public AssetBundleDownloadOperation
{
public:
    using AssetBundleDownloadOperation::AssetBundleDownloadOperation;

private:
    float ProgressSoFar() const override { return 0.5F * (*m_progress + *m_openProgress); }

    Engine::Task<Bundle> Fetch() override
    {
        const std::shared_ptr<IAssetPacks> packs = BundleServices::Current().m_assetPacks;
        const std::string pack = AssetBundleUtils::GetAssetPackNameForBundle(m_assetBundleName);
        if (!co_await packs->Download(pack, m_progress))
            throw Engine::AssetBundleError("AssetPack Download Failed");
        co_return co_await OpenOnWorker(packs->PathOf(pack) / m_assetBundleName, 0, m_openProgress);
    }

    const SharedProgress m_openProgress = std::make_shared<std::atomic<float>>(0.0F);
};

} // namespace

// ---- What they share -----------------------------------------------------------------------------------------------

std::shared_ptr<AssetBundleDownloadOperation> AssetBundleDownloadOperation::Create(
    std::string assetBundleName, const Engine::Hash128& hash, const BundleSource& source)
{
    if (source.m_isLocal && source.m_loadInMemory)
        return std::make_shared<AssetBundleDownloadOperationLocalMemory>(std::move(assetBundleName), hash, source);
    if (source.m_isLocal)
        return std::make_shared<AssetBundleDownloadOperationLocal>(std::move(assetBundleName), hash, source);
    if (source.m_url == BundleSource::ASSET_PACK)
        return std::make_shared<AssetBundleDownloadOperationAssetPack>(std::move(assetBundleName), hash, source);
    return std::make_shared<AssetBundleDownloadOperationWeb>(std::move(assetBundleName), hash, source);
}

Engine::Task<> AssetBundleDownloadOperation::Run()
{
    const bool inMemory = m_source.m_isLocal && m_source.m_loadInMemory;
    while (s_downloads->m_running >= (inMemory ? 1 : MAX_CONCURRENT_DOWNLOAD_COUNT))
        co_await Engine::NextFrame();

    const Admission admission;
    try
    {
        m_assetBundle = co_await Fetch();
    }
    catch (const std::exception& error)
    {
        m_error = error.what();
    }
    if (m_callback)
        m_callback(*this);
}

} // namespace AssetBundles
