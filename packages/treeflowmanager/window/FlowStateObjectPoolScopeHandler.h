#pragma once

#include "engine/async/Cancellation.h"
#include "packages/core/gameobjectpool/ObjectPoolPrewarmerProfile.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

#include <optional>

namespace Flow
{

// Holds a scope of pooled objects while its state is pushed.
class FlowStateObjectPoolScopeHandler : public Engine::Component, public IStatePushHandler, public IStatePopHandler
{
public:
    int m_scopeID = -1;
    Engine::Ref<Core::ObjectPoolPrewarmerProfile> m_profile;
    bool m_autoPrewarm = false; // The state waits for it.
    unsigned m_targetPrewarmRateLimitFPS = 0;

    Engine::Task<> OnPush(FlowContext& context) override;
    Engine::Task<> OnPop(FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<FlowStateObjectPoolScopeHandler>& type);

private:
    std::optional<Engine::CancellationSource> m_prewarming;
};

} // namespace Flow
