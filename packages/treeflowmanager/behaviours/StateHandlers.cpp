#include "packages/treeflowmanager/behaviours/StateHandlers.h"

#include "engine/objects/GameObject.h"

namespace Flow
{

template<class T>
void StateHandlers::Collect(Engine::Component& component, List<T>& handlers)
{
    if (T* handler = dynamic_cast<T*>(&component))
        handlers.push_back({&component, handler});
}

void StateHandlers::Add(const Engine::GameObject& object)
{
    for (Engine::Component* component : object.Components())
    {
        Collect(*component, m_load);
        Collect(*component, m_unload);
        Collect(*component, m_progress);
        Collect(*component, m_push);
        Collect(*component, m_enter);
        Collect(*component, m_exit);
        Collect(*component, m_pop);
        Collect(*component, m_selfTrigger);
        Collect(*component, m_flowComplete);
    }
}

// Works on a copy, since a handler may bring about that the lists are built anew.
template<class T>
Engine::Task<> StateHandlers::Call(List<T> handlers, Engine::Task<> (T::*operation)(FlowContext&), FlowContext& context)
{
    for (const Handler<T>& handler : handlers)
        if (handler.m_component)
            co_await (handler.m_handler->*operation)(context);
}

void StateHandlers::OnLoad()
{
    for (const auto& handler : List<IStateLoadHandler>(m_load))
        if (handler.m_component)
            handler.m_handler->OnLoad();
}

Engine::Task<> StateHandlers::OnUnload()
{
    const List<IStateUnloadHandler> handlers = m_unload;
    for (const auto& handler : handlers)
        if (handler.m_component)
            co_await handler.m_handler->OnUnload();
}

Engine::Task<> StateHandlers::OnPush(FlowContext& context)
{
    return Call(m_push, &IStatePushHandler::OnPush, context);
}

Engine::Task<> StateHandlers::OnEnter(FlowContext& context)
{
    return Call(m_enter, &IStateEnterHandler::OnEnter, context);
}

Engine::Task<> StateHandlers::OnExit(FlowContext& context)
{
    return Call({m_exit.rbegin(), m_exit.rend()}, &IStateExitHandler::OnExit, context);
}

Engine::Task<> StateHandlers::OnPop(FlowContext& context)
{
    return Call({m_pop.rbegin(), m_pop.rend()}, &IStatePopHandler::OnPop, context);
}

Engine::Task<> StateHandlers::OnTriggerToSelf(FlowContext& context)
{
    return Call(m_selfTrigger, &ISelfTriggerHandler::OnTriggerToSelf, context);
}

void StateHandlers::OnFlowComplete(FlowContext& context)
{
    for (const auto& handler : List<IFlowCompleteHandler>(m_flowComplete))
        if (handler.m_component)
            handler.m_handler->OnFlowComplete(context);
}

float StateHandlers::ProgressSum() const
{
    float sum = 0;
    for (const auto& handler : m_progress)
        if (handler.m_component)
            sum += handler.m_handler->LoadingProgress();
    return sum;
}

} // namespace Flow
