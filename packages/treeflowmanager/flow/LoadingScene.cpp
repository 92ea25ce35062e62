#include "packages/treeflowmanager/flow/LoadingScene.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"
#include "packages/treeflowmanager/flow/LogID.h"
#include "packages/treeflowmanager/flow/Try.h"

namespace Flow
{

namespace
{

void LogStep(std::string_view step, const std::string& name)
{
    Core::Log::Verbose(
        LogID::FLOW_SYSTEM, "{0} Loading Screen - {1} (Frame:{2})", step, name, Engine::Clock::Current().FrameCount());
}

// The first of its kind on each root object.
template<class T>
std::vector<T*> HandlersOf(const Engine::Scene* scene)
{
    std::vector<T*> handlers;
    if (scene)
        for (const Engine::Transform* root : scene->Roots())
            if (T* handler = root->GetComponent<T>())
                handlers.push_back(handler);
    return handlers;
}

} // namespace

Engine::Task<> LoadingScene::Show(const FlowMachine& machine, std::string name, bool loadNow, FlowContext& context)
{
    LogStep("Start Showing", name);
    m_name = name;
    const auto entry = std::ranges::find(machine.m_loadingScenes, name, &FlowMachine::SceneKeyValuePair::m_name);
    if (entry == machine.m_loadingScenes.end())
    {
        Core::Log::Error(LogID::FLOW_SYSTEM, "Unable to find loading screen: {0}", name);
        co_return;
    }
    const SceneField scene = entry->m_scenePath.ForActivePlatform();
    if (loadNow && !scene.m_assetBundle.empty())
    {
        Core::Log::Error(
            LogID::FLOW_SYSTEM,
            "Cannot load loading screen '{0}' of path '{1}'.\nSyncronous load cannot load scene from asset bundle!",
            name, scene.m_scenePath);
        co_return;
    }
    co_await Load(scene, loadNow);
    const std::vector<IStatePushHandler*> handlers = HandlersOf<IStatePushHandler>(m_scene.Scene());
    for (IStatePushHandler* handler : handlers)
        co_await handler->OnPush(context);
    LogStep("End Showing", name);
}

Engine::Task<> LoadingScene::Load(const SceneField& scene, bool loadNow)
{
    if (!loadNow)
    {
        co_await m_scene.Load(scene, Engine::LoadMode::Additive);
        co_return;
    }
    m_scene.LoadNow(scene);
    co_await Engine::EndOfLoop();
}

Engine::Task<> LoadingScene::PopHandlers(FlowContext& context) const
{
    const std::vector<IStatePopHandler*> handlers = HandlersOf<IStatePopHandler>(m_scene.Scene());
    for (IStatePopHandler* handler : handlers)
        co_await handler->OnPop(context);
}

Engine::Task<> LoadingScene::Hide(FlowContext& context)
{
    LogStep("Start Hiding", m_name);
    const std::exception_ptr error = co_await Try([&] { return PopHandlers(context); });
    co_await m_scene.Unload(); // It must not stay in the player's way.
    LogStep("End Hiding", m_name);
    m_name.clear();
    RethrowIf(error);
}

} // namespace Flow
