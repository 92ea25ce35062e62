/*
 * Requests a set of bundles from the manager as one and later releases them together. The state of
 * a load lives in an object that the scope and the running coroutine both hold, so the coroutine
 * can go on after the scope has let go of it. A release sets a flag there, which stops a coroutine
 * that still waits for the manager.
 */
#include "packages/assetbundles/AssetBundlePreloadScope.h"

#include "engine/async/FrameLoop.h"
#include "packages/assetbundles/AssetBundleDownloadOperation.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/assetbundles/LogID.h"
#include "packages/core/collections/ListUtils.h"
#include "packages/core/logging/Log.h"

namespace AssetBundles
{

void AssetBundlePreloadScope::AddAssetBundle(std::string assetBundleName)
{
    // A name that is already in the set is ignored without an error, also after the load has
    // started.
    const bool isNew = std::ranges::find(m_usedAssetBundles, assetBundleName) == m_usedAssetBundles.end();
    if (m_load && isNew)
        Core::Log::Error(LogID::ASSET_MANAGER, "Cannot add new asset bundle to an already started scope.");
    else if (isNew)
        m_usedAssetBundles.push_back(std::move(assetBundleName));
}

Engine::Task<> AssetBundlePreloadScope::LoadAssetBundles()
{
    if (!m_load)
    {
        m_load = std::make_shared<Load>();
        // Run gets its own copy of the names, since the scope may be gone before it ends.
        m_load->m_end = Run(m_load, m_usedAssetBundles);
    }
    return *m_load->m_end;
}

Engine::Task<> AssetBundlePreloadScope::Run(std::shared_ptr<Load> load, std::vector<std::string> bundles)
{
    while (!AssetBundleManager::Instance() && !load->m_isReleased)
        co_await Engine::NextFrame();
    if (load->m_isReleased)
        co_return;

    AssetBundleManager& manager = *AssetBundleManager::Instance();
    // From here to the end of the loop nothing suspends, so a release finds either all bundles
    // requested or none.
    load->m_isRequested = true;
    for (const std::string& bundle : bundles)
    {
        manager.LoadAssetBundle(bundle);
        // Bundles can share dependencies. Each fetch is kept once, so that Progress doesn't weigh
        // it twice.
        for (const auto& download : manager.GetDownloadingBundleDependencies(bundle))
            Core::ListUtils::AddIfNotExist(load->m_uniqueDownloads, download);
    }
    for (const auto& download : load->m_uniqueDownloads)
    {
        co_await download->WaitForCompletion();
    }
}

void AssetBundlePreloadScope::UnloadAssetBundles()
{
    if (!m_load)
        return;
    m_load->m_isReleased = true;
    if (m_load->m_isRequested)
        for (const std::string& bundle : m_usedAssetBundles)
            AssetBundleManager::Instance()->UnloadAssetBundle(bundle);
    m_load.reset();
}

AssetBundlePreloadScope::State AssetBundlePreloadScope::ScopeState() const
{
    if (!m_load)
        return State::None;
    return m_load->m_end->IsComplete() ? State::Loaded : State::Loading;
}

float AssetBundlePreloadScope::Progress() const
{
    if (ScopeState() != State::Loading)
        return ScopeState() == State::Loaded ? 1 : 0;
    float sum = 0;
    for (const auto& download : m_load->m_uniqueDownloads)
        sum += download->Progress();
    // Two fetches at 1 and 0.5 give 0.75. The list is still empty while the manager is awaited.
    return m_load->m_uniqueDownloads.empty() ? 0 : sum / float(m_load->m_uniqueDownloads.size());
}

} // namespace AssetBundles
