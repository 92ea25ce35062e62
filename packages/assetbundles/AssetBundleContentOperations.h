#pragma once

#include "engine/objects/Type.h"
#include "engine/scenes/SceneManager.h"
#include "packages/assetbundles/AssetBundleLoadOperation.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace AssetBundles
{

class AssetBundleDownloadOperation;

// Loads something out of a requested bundle, once that and all that it depends on are there.
class AssetBundleContentOperation : public AssetBundleLoadOperation
{
protected:
    explicit AssetBundleContentOperation(std::string assetBundleName) : m_assetBundleName(std::move(assetBundleName)) {}

    // The bundle's fetches and the load itself have equal shares.
    float ProgressSoFar() const final;
    Engine::Task<> Run() final;

    virtual float LoadProgress() const = 0;
    virtual Engine::Task<> Load() = 0;

    const std::string m_assetBundleName;

private:
    std::vector<std::shared_ptr<AssetBundleDownloadOperation>> m_downloadingOperations;
};

class AssetBundleLoadAssetOperation : public AssetBundleContentOperation
{
public:
    AssetBundleLoadAssetOperation(std::string assetBundleName, std::string assetPath)
        : AssetBundleContentOperation(std::move(assetBundleName)),
          m_assetPath(std::move(assetPath))
    {
    }

    // None before the end, after a failure, and for an asset of another type. A component's type finds it on a
    // template.
    template<class T>
    T* GetAsset() const
    {
        return static_cast<T*>(GetAsset(Engine::Type::Of<T>()));
    }
    Engine::Object* GetAsset(const Engine::Type& type) const;

private:
    float LoadProgress() const override { return 0; }
    Engine::Task<> Load() override;

    std::string m_assetPath;
    Engine::Ref<> m_asset;
};

class AssetBundleLoadLevelOperation : public AssetBundleContentOperation
{
public:
    AssetBundleLoadLevelOperation(std::string assetBundleName, std::string levelPath, Engine::LoadMode mode)
        : AssetBundleContentOperation(std::move(assetBundleName)),
          m_levelPath(std::move(levelPath)),
          m_mode(mode)
    {
    }

private:
    float LoadProgress() const override { return m_load ? m_load->Progress() : 0; }
    Engine::Task<> Load() override;

    std::string m_levelPath;
    Engine::LoadMode m_mode;
    std::optional<Engine::SceneLoad> m_load;
};

} // namespace AssetBundles
