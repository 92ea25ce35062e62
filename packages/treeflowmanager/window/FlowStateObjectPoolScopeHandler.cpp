#include "packages/treeflowmanager/window/FlowStateObjectPoolScopeHandler.h"

#include "engine/objects/Values.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"

namespace Flow
{

namespace
{

const Engine::RegisteredType<FlowStateObjectPoolScopeHandler> s_handler;

} // namespace

Engine::Task<> FlowStateObjectPoolScopeHandler::OnPush(FlowContext&)
{
    Core::ObjectPoolScope& scope = Core::ObjectPoolManager::Instance()->PushScope(m_scopeID, m_profile.Get());
    if (!m_autoPrewarm || !m_profile)
        co_return;
    m_prewarming.emplace();
    co_await scope.PrewarmPool(m_targetPrewarmRateLimitFPS, m_prewarming->Token());
}

Engine::Task<> FlowStateObjectPoolScopeHandler::OnPop(FlowContext&)
{
    if (m_prewarming)
        m_prewarming->Cancel();
    m_prewarming.reset();
    if (Core::ObjectPoolManager::Exists())
        Core::ObjectPoolManager::Instance()->PopScope(m_scopeID);
    co_return;
}

void FlowStateObjectPoolScopeHandler::Describe(Engine::TypeBuilder<FlowStateObjectPoolScopeHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &FlowStateObjectPoolScopeHandler::m_scopeID, &FlowStateObjectPoolScopeHandler::m_profile,
        &FlowStateObjectPoolScopeHandler::m_autoPrewarm,
        &FlowStateObjectPoolScopeHandler::m_targetPrewarmRateLimitFPS>();
}

} // namespace Flow
