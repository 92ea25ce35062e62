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
    type.Field<&ObjectPoolScopeHandler::m_scopeID>("m_scopeID");
    type.Field<&ObjectPoolScopeHandler::m_profile>("m_profile");
    type.Field<&ObjectPoolScopeHandler::m_autoPrewarm>("m_autoPrewarm");
    type.Field<&ObjectPoolScopeHandler::m_targetPrewarmRateLimitFPS>("m_targetPrewarmRateLimitFPS");
}

void ObjectPoolScopeHandler::OnEnable()
{
    ObjectPoolScope& scope = ObjectPoolManager::Instance()->PushScope(m_scopeID, m_profile.Get());
    if (!m_autoPrewarm || !m_profile)
        return;
    m_cancellationTokenSource = {};
    scope.PrewarmPool(m_targetPrewarmRateLimitFPS, m_cancellationTokenSource.Token()).Forget();
}

void ObjectPoolScopeHandler::OnDisable()
{
    m_cancellationTokenSource.Cancel();
    if (ObjectPoolManager::Exists())
        ObjectPoolManager::Instance()->PopScope(m_scopeID);
}

} // namespace Core
