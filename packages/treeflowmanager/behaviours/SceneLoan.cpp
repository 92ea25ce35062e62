#include "packages/treeflowmanager/behaviours/SceneLoan.h"

#include "engine/async/FrameLoop.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/core/logging/StopwatchLog.h"
#include "packages/treeflowmanager/flow/LogID.h"

#include <stdexcept>

namespace Flow
{

Engine::Scene* SceneLoan::Scene() const
{
    return m_path.empty() ? nullptr : Engine::SceneList::Current().Find(m_path);
}

Engine::Task<> SceneLoan::Load(SceneField scene, Engine::LoadMode mode)
{
    if (scene.m_scenePath.empty())
        throw std::runtime_error("There is no scene for this platform");
    const Core::StopwatchLog stopwatch("Loading scene", LogID::FLOW_SYSTEM);
    m_path = scene.m_scenePath;
    if (scene.m_assetBundle.empty())
        co_await LoadBuiltIn(mode);
    else
        co_await LoadFromBundle(scene.m_assetBundle, mode);
}

Engine::Task<> SceneLoan::LoadBuiltIn(Engine::LoadMode mode)
{
    m_load = Engine::SceneManager::Current().Load(m_path, mode);
    const Engine::Task<Engine::Scene*> end = m_load->End();
    try
    {
        co_await end;
    }
    catch (...)
    {
        m_load.reset();
        throw;
    }
    m_load.reset();
}

Engine::Task<> SceneLoan::LoadFromBundle(std::string bundle, Engine::LoadMode mode)
{
    AssetBundles::AssetBundleManager* bundles = AssetBundles::AssetBundleManager::Instance();
    if (!bundles)
        throw std::runtime_error("There are no asset bundles yet for the scene " + m_path);
    m_assetBundleName = bundle;
    bundles->LoadAssetBundle(bundle);
    m_bundleLoad = bundles->LoadLevelAsync(bundle, m_path, mode);
    if (m_bundleLoad)
        co_await m_bundleLoad->WaitForCompletion();
    m_bundleLoad.reset();
    if (!Scene())
    {
        ReleaseBundle();
        throw std::runtime_error("The asset bundle " + bundle + " doesn't give the scene " + m_path);
    }
}

void SceneLoan::LoadNow(const SceneField& scene)
{
    m_path = scene.m_scenePath;
    Engine::SceneManager::Current().LoadAdditiveNow(m_path);
}

Engine::Task<> SceneLoan::Unload()
{
    m_isUnloading = true;
    if (Scene())
        co_await Engine::SceneManager::Current().Unload(m_path);
    m_isUnloading = false;
    m_path.clear();
    ReleaseBundle();
}

void SceneLoan::ReleaseBundle()
{
    if (!m_assetBundleName.empty())
        if (AssetBundles::AssetBundleManager* bundles = AssetBundles::AssetBundleManager::Instance())
            bundles->UnloadAssetBundle(m_assetBundleName);
    m_assetBundleName.clear();
}

float SceneLoan::Progress() const
{
    if (m_load)
        return m_load->Progress();
    return m_bundleLoad ? m_bundleLoad->Progress() : 0;
}

} // namespace Flow
