#pragma once

#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"
#include "packages/treeflowmanager/behaviours/StateHandlers.h"

#include <string>

namespace Flow
{

// A part of a screen as a state of its own: hands each step to the handlers on one object in the scene of the nearest
// state above that has one.
class ObjectStateBehaviour : public FlowStateBehaviour
{
public:
    std::string m_objectPath; // A root object's name, or the path of one below it: "Shop/Pages/Coins".

    float LoadingProgress() const override;
    int TrackProgress(bool loading) const override { return loading && m_handlers.ProgressCount() > 1; }

    Engine::Task<> OnPush(FlowContext& context) override;
    Engine::Task<> OnEnter(FlowContext& context) override { return m_handlers.OnEnter(context); }
    Engine::Task<> OnExit(FlowContext& context) override { return m_handlers.OnExit(context); }
    Engine::Task<> OnPop(FlowContext& context) override;
    Engine::Task<> OnTriggerToSelf(FlowContext& context) override { return m_handlers.OnTriggerToSelf(context); }
    void OnFlowComplete(FlowContext& context) override { m_handlers.OnFlowComplete(context); }

    static void Describe(Engine::TypeBuilder<ObjectStateBehaviour>& type);

private:
    StateHandlers m_handlers;
};

} // namespace Flow
