#include "packages/assetbundles/AssetBundleContentOperations.h"

#include "engine/async/FrameLoop.h"
#include "engine/graphics/Sprite.h"
#include "engine/scenes/Assets.h"
#include "packages/assetbundles/AssetBundleDownloadOperation.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/assetbundles/LogID.h"
#include "packages/core/logging/Log.h"

namespace AssetBundles
{

float AssetBundleContentOperation::ProgressSoFar() const
{
    float sum = LoadProgress();
    for (const auto& operation : m_downloadingOperations)
        sum += operation->Progress();
    return sum / float(m_downloadingOperations.size() + 1);
}

Engine::Task<> AssetBundleContentOperation::Run()
{
    const AssetBundleManager& manager = *AssetBundleManager::Instance();
    m_downloadingOperations = manager.GetDownloadingBundleDependencies(m_assetBundleName);
    try
    {
        std::string error;
        while (!manager.GetLoadedAssetBundle(m_assetBundleName, error))
        {
            if (error.empty() && manager.GetDownloadingBundleDependencies(m_assetBundleName).empty())
                error = Engine::Format("Asset bundle ({0}) was released before it was used!", m_assetBundleName);
            if (!error.empty())
                throw Engine::AssetBundleError(error);
            co_await Engine::NextFrame();
        }
        co_await Load();
    }
    catch (const std::exception& error)
    {
        Core::Log::Error(LogID::ASSET_MANAGER, error.what());
    }
}

Engine::Object* AssetBundleLoadAssetOperation::GetAsset(const Engine::Type& type) const
{
    return Engine::Assets::As(m_asset.Get(), type);
}

Engine::Task<> AssetBundleLoadAssetOperation::Load()
{
    m_asset = co_await Engine::Assets::Current().LoadAsync(m_assetPath);
    if (const auto* sprite = dynamic_cast<const Engine::Sprite*>(m_asset.Get()); sprite && sprite->m_texture)
        co_await sprite->m_texture->ReadAhead();
}

Engine::Task<> AssetBundleLoadLevelOperation::Load()
{
    m_load = Engine::SceneManager::Current().Load(m_levelPath, m_mode);
    co_await m_load->End();
}

} // namespace AssetBundles
