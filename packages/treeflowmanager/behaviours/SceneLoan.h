#pragma once

#include "engine/async/Task.h"
#include "engine/scenes/SceneManager.h"
#include "packages/assetbundles/AssetBundleLoadOperation.h"
#include "packages/treeflowmanager/flow/SceneField.h"

#include <memory>
#include <optional>
#include <string>

namespace Flow
{

// A scene that somebody has loaded and will give back: a built-in one, or one out of an asset bundle, which is held as
// long.
class SceneLoan
{
public:
    // None while it isn't loaded.
    Engine::Scene* Scene() const;

    // Fails when the scene can't be had, and holds nothing then.
    Engine::Task<> Load(SceneField scene, Engine::LoadMode mode);
    // Within the call. Only for a built-in scene.
    void LoadNow(const SceneField& scene);
    // Somebody else has loaded it.
    void Take(const SceneField& scene) { m_path = scene.m_scenePath; }

    Engine::Task<> Unload();

    bool IsLoading() const { return m_load || m_bundleLoad; }
    bool IsUnloading() const { return m_isUnloading; }
    float Progress() const; // Of what is loading.

private:
    Engine::Task<> LoadBuiltIn(Engine::LoadMode mode);
    Engine::Task<> LoadFromBundle(std::string bundle, Engine::LoadMode mode);
    void ReleaseBundle();

    std::string m_path;
    std::string m_assetBundleName; // Held by this; empty when none is.
    std::optional<Engine::SceneLoad> m_load;
    std::shared_ptr<AssetBundles::AssetBundleLoadOperation> m_bundleLoad;
    bool m_isUnloading = false;
};

} // namespace Flow
