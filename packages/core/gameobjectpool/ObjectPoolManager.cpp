#include "packages/core/gameobjectpool/ObjectPoolManager.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/core/collections/ListUtils.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

namespace Core
{

namespace
{
const Engine::RegisteredType<ObjectPoolManager> s_type;
} // namespace

void ObjectPoolManager::Describe(Engine::TypeBuilder<ObjectPoolManager>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ObjectPoolManager::m_genericScopePrewarmerProfile, &ObjectPoolManager::m_autoPrewarm,
        &ObjectPoolManager::m_targetPrewarmRateLimitFPS>();
}

void ObjectPoolManager::OnWake()
{
    SceneSingleton<ObjectPoolManager>::OnWake();
    ObjectPoolScope& generic = PushScope(ObjectPoolScope::GenericScopeID, m_genericScopePrewarmerProfile.Get());
    if (m_autoPrewarm)
        generic.PrewarmPool(m_targetPrewarmRateLimitFPS).Forget();
    SetEnabled(false);
}

void ObjectPoolManager::OnDestroy()
{
    for (const auto& scope : std::exchange(m_activeObjectPoolScopes, {}))
        scope->DisposeScope();
    SceneSingleton<ObjectPoolManager>::OnDestroy();
}

// ---- Scopes --------------------------------------------------------------------------------------------------------

ObjectPoolScope* ObjectPoolManager::GetPoolScope(int scopeID) const
{
    const auto found = std::ranges::find(m_activeObjectPoolScopes, scopeID, &ObjectPoolScope::m_scopeID);
    return found == m_activeObjectPoolScopes.end() ? nullptr : found->get();
}

ObjectPoolScope& ObjectPoolManager::PushScope(int scopeID, ObjectPoolPrewarmerProfile* profile)
{
    ObjectPoolScope* scope = GetPoolScope(scopeID);
    if (scope)
    {
        ++scope->m_scopeCounter;
        if (profile && scope->m_prewarmerProfile != profile)
            Log::Warning(
                LogID::GAME_OBJECT_POOL,
                "Another prewarmer profile ({1}) is already assigned for scope '{0}'. Ignoring profile ({2}).", scopeID,
                scope->m_prewarmerProfile ? scope->m_prewarmerProfile->Name() : "none", profile->Name());
    }
    else
    {
        if (profile && profile->m_activeScopeID != ObjectPoolScope::InvalidScopeID)
        {
            Log::Error(
                LogID::GAME_OBJECT_POOL,
                "Prewarmer profile ({1}) is already assigned for scope '{0}'. Ignoring profile!", scopeID,
                profile->Name());
            profile = nullptr;
        }
        scope = m_activeObjectPoolScopes.emplace_back(std::make_shared<ObjectPoolScope>(*this, scopeID, profile)).get();
    }
    Log::Verbose(LogID::GAME_OBJECT_POOL, "Scope pushed: {0} - count: {1}", scopeID, scope->m_scopeCounter);
    return *scope;
}

void ObjectPoolManager::PopScope(int scopeID)
{
    const auto found = std::ranges::find(m_activeObjectPoolScopes, scopeID, &ObjectPoolScope::m_scopeID);
    if (found == m_activeObjectPoolScopes.end())
    {
        Log::Error(LogID::GAME_OBJECT_POOL, "Unable to pop GameObjectPool scope {0}! It is not active!", scopeID);
        return;
    }
    const std::shared_ptr<ObjectPoolScope> scope = *found;
    if (--scope->m_scopeCounter == 0)
    {
        scope->DisposeScope();
        ListUtils::FastErase(m_activeObjectPoolScopes, scope);
    }
    Log::Verbose(LogID::GAME_OBJECT_POOL, "Scope popped: {0} - count: {1}", scopeID, scope->m_scopeCounter);
}

// ---- Spawning and despawning ---------------------------------------------------------------------------------------

ObjectPoolScope* ObjectPoolManager::ScopeToSpawnFrom(int scopeID) const
{
    ObjectPoolScope* scope = GetPoolScope(scopeID);
    if (!scope)
        Log::Error(LogID::GAME_OBJECT_POOL, "Unable to spawn prefab! Scope {0} is not active!", scopeID);
    return scope;
}

void ObjectPoolManager::DespawnGeneric(Engine::Object& instance, int scopeID)
{
    if (ObjectPoolScope* scope = GetPoolScope(scopeID))
        return scope->Despawn(instance);
    Log::Error(LogID::GAME_OBJECT_POOL, "Despawning to invalid scope {0}! Destroying instance instead.", scopeID);
    ObjectPoolScope::DestroyPooledObject(instance);
}

void ObjectPoolManager::DespawnGenericDelayed(Engine::Object& instance, float delay, bool independentTime, int scopeID)
{
    if (ObjectPoolScope* scope = GetPoolScope(scopeID))
        return scope->DespawnDelayed(instance, delay, independentTime);
    Log::Error(
        LogID::GAME_OBJECT_POOL,
        "Delayed despawning to invalid scope {0}! Destroying instance instead. Ignoring delay!", scopeID);
    ObjectPoolScope::DestroyPooledObject(instance);
}

void ObjectPoolManager::OnLateUpdate()
{
    const Engine::Clock& clock = Engine::Clock::Current();
    m_ticking = m_activeObjectPoolScopes; // Returned objects may open and close scopes.
    for (const auto& scope : m_ticking)
        scope->DespawnDelayTick(clock.Time(), clock.UnscaledTime());
    m_ticking.clear();
    SetEnabled(std::ranges::any_of(m_activeObjectPoolScopes, &ObjectPoolScope::HasDelayedDespawns));
}

} // namespace Core
