#pragma once

#include "engine/scenes/SceneManager.h"
#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"
#include "packages/treeflowmanager/behaviours/SceneLoan.h"
#include "packages/treeflowmanager/behaviours/StateHandlers.h"
#include "packages/treeflowmanager/flow/SceneField.h"

namespace Flow
{

// Keeps a scene loaded while its state is pushed, and hands each step of the state to the handlers on the scene's root
// objects (Handlers.h).
class SceneStateBehaviour : public FlowStateBehaviour, public IPhaseStateLoadableBehavior
{
public:
    enum UnloadBehaviour : int
    {
        UnloadScene = 1,    // In any case.
        GarbageCollect = 2, // Nothing here waits to be collected.
        UnloadUnusedAssets = 4
    };

    PlatformSceneField m_targetScene;
    Engine::LoadMode m_loadMode = Engine::LoadMode::Additive;
    bool m_setActive = false; // New objects come into the scene while the state is pushed.
    int m_unloadBehaviour = UnloadScene;

    // None while it isn't loaded.
    Engine::Scene* Scene() const { return m_scene.Scene(); }

    float LoadingProgress() const override;
    float UnloadingProgress() const override;
    int TrackProgress(bool /*loading*/) const override { return 1; }

    Engine::Task<> OnPush(FlowContext& context) override;
    Engine::Task<> OnEnter(FlowContext& context) override { return m_handlers.OnEnter(context); }
    Engine::Task<> OnExit(FlowContext& context) override { return m_handlers.OnExit(context); }
    Engine::Task<> OnPop(FlowContext& context) override;
    Engine::Task<> OnTriggerToSelf(FlowContext& context) override { return m_handlers.OnTriggerToSelf(context); }
    void OnFlowComplete(FlowContext& context) override { m_handlers.OnFlowComplete(context); }

    // The first load loads, and the last unload unloads.
    Engine::Task<> Load(FlowContext& context) override;
    Engine::Task<> Unload() override;

    // Each scene that is made the active one gives way to the one before it.
    static void PushActiveScene(const Engine::Scene& scene);
    static void PopActiveScene();

    static void Describe(Engine::TypeBuilder<SceneStateBehaviour>& type);

protected:
    // Around the state's own scene.
    virtual Engine::Task<> LoadScenes(FlowContext& context);
    virtual Engine::Task<> UnloadScenes() { return m_scene.Unload(); }
    virtual void CollectHandlers() { CollectHandlers(m_scene); }
    void CollectHandlers(const SceneLoan& scene);

    bool IsLoaded() const { return m_referenceCount > 0; }

    SceneLoan m_scene;
    StateHandlers m_handlers;

private:
    int m_referenceCount = 0;
};

// Which scene to load beside a state's own one.
class IBundleSceneStateData
{
public:
    virtual ~IBundleSceneStateData() = default;
    virtual std::string AssetBundleName() const = 0;
    virtual std::string SceneName() const = 0;
};

// Loads a second scene, which the trigger's data names, and makes it the active one.
class BundleSceneStateBehaviour : public SceneStateBehaviour
{
public:
    float LoadingProgress() const override;
    float UnloadingProgress() const override;

protected:
    Engine::Task<> LoadScenes(FlowContext& context) override;
    Engine::Task<> UnloadScenes() override;
    void CollectHandlers() override;

private:
    SceneLoan m_contextualScene;
};

// For a scene that is there already, as when one is tried out alone.
class QASceneStateBehaviour : public SceneStateBehaviour
{
public:
    int TrackProgress(bool /*loading*/) const override { return 0; }
    Engine::Task<> Load(FlowContext&) override { co_return; }
    Engine::Task<> Unload() override { co_return; }
};

} // namespace Flow
