#pragma once

#include "packages/treeflowmanager/behaviours/Handlers.h"
#include "packages/treeflowmanager/behaviours/SceneLoan.h"
#include "packages/treeflowmanager/flow/FlowMachine.h"

#include <string>

namespace Flow
{

// The scene that covers a transition. Its root objects show and hide it as they are pushed and popped. A screen that
// can't be had is reported, and the transition goes on without.
class LoadingScene
{
public:
    // Also while it comes and goes. Empty when there is none.
    const std::string& Name() const { return m_name; }

    // Start-up can't wait for a scene, so that it comes at once then.
    Engine::Task<> Show(const FlowMachine& machine, std::string name, bool loadNow, FlowContext& context);
    Engine::Task<> Hide(FlowContext& context);

private:
    Engine::Task<> Load(const SceneField& scene, bool loadNow);
    Engine::Task<> PopHandlers(FlowContext& context) const;

    std::string m_name;
    SceneLoan m_scene;
};

} // namespace Flow
