#pragma once

#include "engine/objects/Component.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

#include <vector>

namespace Flow
{

// The handlers that a state has found, in the order in which it came to them. Those whose components are gone are
// passed over.
class StateHandlers
{
public:
    // The object's own, not those below it.
    void Add(const Engine::GameObject& object);
    void Clear() { *this = {}; }

    void OnLoad();
    Engine::Task<> OnUnload();
    Engine::Task<> OnPush(FlowContext& context);
    Engine::Task<> OnEnter(FlowContext& context);
    Engine::Task<> OnExit(FlowContext& context);
    Engine::Task<> OnPop(FlowContext& context);
    Engine::Task<> OnTriggerToSelf(FlowContext& context);
    void OnFlowComplete(FlowContext& context);

    int ProgressCount() const { return int(m_progress.size()); }
    float ProgressSum() const;

private:
    template<class T>
    struct Handler
    {
        Engine::Ref<Engine::Component> m_component;
        T* m_handler;
    };
    template<class T>
    using List = std::vector<Handler<T>>;

    template<class T>
    static void Collect(Engine::Component& component, List<T>& handlers);
    template<class T>
    static Engine::Task<> Call(List<T> handlers, Engine::Task<> (T::*operation)(FlowContext&), FlowContext& context);

    List<IStateLoadHandler> m_load;
    List<IStateUnloadHandler> m_unload;
    List<IStateProgressHandler> m_progress;
    List<IStatePushHandler> m_push;
    List<IStateEnterHandler> m_enter;
    List<IStateExitHandler> m_exit;
    List<IStatePopHandler> m_pop;
    List<ISelfTriggerHandler> m_selfTrigger;
    List<IFlowCompleteHandler> m_flowComplete;
};

} // namespace Flow
