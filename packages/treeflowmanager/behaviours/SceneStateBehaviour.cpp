#include "packages/treeflowmanager/behaviours/SceneStateBehaviour.h"

#include "engine/context/Context.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/treeflowmanager/flow/FlowContext.h"
#include "packages/treeflowmanager/flow/FlowState.h"
#include "packages/treeflowmanager/flow/LogID.h"
#include "packages/treeflowmanager/flow/Try.h"

namespace Flow
{

namespace
{

const Engine::RegisteredType<SceneStateBehaviour> s_scene;
const Engine::RegisteredType<BundleSceneStateBehaviour> s_bundleScene;
const Engine::RegisteredType<QASceneStateBehaviour> s_qaScene;

// By their paths, since a scene may go before its turn comes again.
const Engine::ApplicationState<std::vector<std::string>> s_activeSceneStack;

void LogStep(const SceneStateBehaviour& behaviour, std::string_view step)
{
    Core::Log::Verbose(
        LogID::FLOW_SYSTEM, "SceneStateBehaviour:{0}:{1} (Frame:{2})", behaviour.Name(), step,
        Engine::Clock::Current().FrameCount());
}

} // namespace

// ---- The scene -----------------------------------------------------------------------------------------------------

Engine::Task<> SceneStateBehaviour::Load(FlowContext& context)
{
    if (m_referenceCount > 0)
    {
        ++m_referenceCount;
        co_return;
    }
    co_await LoadScenes(context);
    m_referenceCount = 1;
    m_handlers.Clear();
    CollectHandlers();
    const auto tell = [this]() -> Engine::Task<>
    {
        m_handlers.OnLoad();
        co_return;
    };
    const std::exception_ptr error = co_await Try(tell);
    if (!error)
        co_return;
    co_await Unload(); // Whoever asked for it doesn't have it.
    std::rethrow_exception(error);
}

Engine::Task<> SceneStateBehaviour::LoadScenes(FlowContext&)
{
    const SceneField scene = m_targetScene.ForActivePlatform();
    m_scene.Take(scene);
    if (m_scene.Scene())
        co_return;
    LogStep(*this, "Load");
    co_await m_scene.Load(scene, m_loadMode);
    LogStep(*this, "Load Complete!");
}

Engine::Task<> SceneStateBehaviour::Unload()
{
    if (m_referenceCount == 0 || --m_referenceCount > 0)
        co_return;
    const std::exception_ptr error = co_await Try([this] { return m_handlers.OnUnload(); });
    co_await UnloadScenes();
    m_handlers.Clear();
    if (m_unloadBehaviour & UnloadUnusedAssets)
        co_await AssetBundles::AssetBundleManager::UnloadUnusedAssets();
    RethrowIf(error);
}

void SceneStateBehaviour::CollectHandlers(const SceneLoan& scene)
{
    if (const Engine::Scene* loaded = scene.Scene())
        for (const Engine::Transform* root : loaded->Roots())
            m_handlers.Add(root->GetGameObject());
}

float SceneStateBehaviour::LoadingProgress() const
{
    const float scene = m_scene.IsLoading() ? m_scene.Progress() : float(IsLoaded());
    return (scene + m_handlers.ProgressSum()) / float(m_handlers.ProgressCount() + 1);
}

float SceneStateBehaviour::UnloadingProgress() const
{
    return IsLoaded() || m_scene.IsUnloading() ? 0.0F : 1.0F;
}

// ---- The steps of the state ----------------------------------------------------------------------------------------

Engine::Task<> SceneStateBehaviour::OnPush(FlowContext& context)
{
    co_await Load(context);
    if (m_setActive && Scene())
        PushActiveScene(*Scene());
    co_await m_handlers.OnPush(context);
}

Engine::Task<> SceneStateBehaviour::OnPop(FlowContext& context)
{
    // Whatever a handler raises, the screen must not stay.
    const std::exception_ptr error = co_await Try([&] { return m_handlers.OnPop(context); });
    const bool wasActive = m_setActive && Scene();
    co_await Unload();
    if (wasActive)
        PopActiveScene();
    RethrowIf(error);
}

void SceneStateBehaviour::PushActiveScene(const Engine::Scene& scene)
{
    s_activeSceneStack->push_back(scene.Path());
    Engine::SceneList& scenes = Engine::SceneList::Current();
    scenes.SetActive(*scenes.Find(scene.Path()));
}

void SceneStateBehaviour::PopActiveScene()
{
    std::vector<std::string>& stack = *s_activeSceneStack;
    if (!stack.empty())
        stack.pop_back();
    Engine::SceneList& scenes = Engine::SceneList::Current();
    if (Engine::Scene* scene = stack.empty() ? nullptr : scenes.Find(stack.back()))
        scenes.SetActive(*scene);
}

void SceneStateBehaviour::Describe(Engine::TypeBuilder<SceneStateBehaviour>& type)
{
    type.Base<FlowStateBehaviour>();
    type.Fields<
        &SceneStateBehaviour::m_targetScene, &SceneStateBehaviour::m_loadMode, &SceneStateBehaviour::m_setActive,
        &SceneStateBehaviour::m_unloadBehaviour>();
}

// ---- With a second scene -------------------------------------------------------------------------------------------

Engine::Task<> BundleSceneStateBehaviour::LoadScenes(FlowContext& context)
{
    if (const auto* data = context.UserDataOrNull<IBundleSceneStateData>())
    {
        const SceneField scene{data->SceneName(), data->AssetBundleName()};
        co_await m_contextualScene.Load(scene, Engine::LoadMode::Additive);
        PushActiveScene(*m_contextualScene.Scene());
    }
    else
        Core::Log::Error(
            LogID::FLOW_SYSTEM, "{0}: IBundleSceneStateData expected! Please pass it in during Trigger() call.",
            context.TargetActiveState()->Name());

    const std::exception_ptr error = co_await Try([&] { return SceneStateBehaviour::LoadScenes(context); });
    if (!error)
        co_return;
    if (m_contextualScene.Scene())
    {
        PopActiveScene();
        co_await m_contextualScene.Unload();
    }
    std::rethrow_exception(error);
}

Engine::Task<> BundleSceneStateBehaviour::UnloadScenes()
{
    co_await SceneStateBehaviour::UnloadScenes();
    if (m_contextualScene.Scene())
    {
        co_await m_contextualScene.Unload();
        PopActiveScene();
    }
}

void BundleSceneStateBehaviour::CollectHandlers()
{
    SceneStateBehaviour::CollectHandlers();
    SceneStateBehaviour::CollectHandlers(m_contextualScene);
}

float BundleSceneStateBehaviour::LoadingProgress() const
{
    float scenes = m_contextualScene.Scene() ? 1.0F : 0.0F;
    if (m_contextualScene.IsLoading())
        scenes = m_contextualScene.Progress();
    else if (m_scene.IsLoading())
        scenes = 1 + m_scene.Progress();
    else if (IsLoaded())
        scenes = 2;
    return (scenes + m_handlers.ProgressSum()) / float(m_handlers.ProgressCount() + 2);
}

float BundleSceneStateBehaviour::UnloadingProgress() const
{
    if (IsLoaded() || m_scene.IsUnloading())
        return 0;
    return m_contextualScene.Scene() ? 0.5F : 1.0F;
}

} // namespace Flow
