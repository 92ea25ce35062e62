/*
 * Ties a pool scope to the component's active time: enabling pushes the scope and may start
 * prewarming, disabling cancels that and pops the scope.
 */
#include "packages/core/gameobjectpool/ObjectPoolScopeHandler.h"

#include "engine/objects/Values.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"

namespace Core
{

namespace
{
const Engine::RegisteredType<ObjectPoolScopeHandler> s_type;
} // namespace

void ObjectPoolScopeHandler::Describe(Engine::TypeBuilder<ObjectPoolScopeHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ObjectPoolScopeHandler::m_scopeID, &ObjectPoolScopeHandler::m_profile, &ObjectPoolScopeHandler::m_autoPrewarm,
        &ObjectPoolScopeHandler::m_targetPrewarmRateLimitFPS>();
}

void ObjectPoolScopeHandler::OnEnable()
{
    ObjectPoolScope& scope = ObjectPoolManager::Instance()->PushScope(m_scopeID, m_profile.Get());
    if (!m_autoPrewarm || !m_profile)
        return;
    // The former source was cancelled by OnDisable, so each start needs a fresh one.
    m_cancellationTokenSource = {};
    scope.PrewarmPool(m_targetPrewarmRateLimitFPS, m_cancellationTokenSource.Token()).Forget();
}

void ObjectPoolScopeHandler::OnDisable()
{
    m_cancellationTokenSource.Cancel();
    // When the manager is gone already, there is no scope left to pop.
    if (ObjectPoolManager::Exists())
        ObjectPoolManager::Instance()->PopScope(m_scopeID);
}

} // namespace Core
