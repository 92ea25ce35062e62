#pragma once

#include "packages/core/gameobjectpool/ObjectPoolPrewarmerProfile.h"
#include "packages/core/gameobjectpool/ObjectPoolScope.h"
#include "packages/core/singletons/Singleton.h"

#include <memory>
#include <vector>

namespace Core
{

// Lends out copies of scene objects that come and go often, instead of making and destroying them:
//
//     Goal* effect = ObjectPoolManager::Instance()->SpawnPoolable(*m_goalEffect, position, rotation);
//     ObjectPoolManager::Instance()->DespawnPoolableDelayed(*effect, 2.5F);
//
// A source is a scene object or a component on one, and its copies are the same. Copies belong to a scope, which
// parts of the game hold open for as long as they need it; a copy is returned to the scope that it came from.
class ObjectPoolManager : public SceneSingleton<ObjectPoolManager>
{
public:
    Engine::Ref<ObjectPoolPrewarmerProfile> m_genericScopePrewarmerProfile;
    bool m_autoPrewarm = false;
    unsigned m_targetPrewarmRateLimitFPS = 0;

    // Opens a scope, or holds an open one once more. Doesn't prewarm it.
    ObjectPoolScope& PushScope(int scopeID, ObjectPoolPrewarmerProfile* profile = nullptr);
    // The last pop destroys what lies in the scope's pools; objects in use stay.
    void PopScope(int scopeID);
    ObjectPoolScope* GetPoolScope(int scopeID) const;

    // None when the scope isn't open. See ObjectPoolScope::Spawn.
    template<class T>
    T* SpawnGeneric(
        T& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, bool setActive = true,
        int scopeID = ObjectPoolScope::GenericScopeID)
    {
        ObjectPoolScope* scope = ScopeToSpawnFrom(scopeID);
        return scope ? &scope->Spawn(prefab, position, rotation, setActive) : nullptr;
    }
    template<class T>
    T* SpawnGeneric(
        T& prefab, Engine::Transform* parent, bool setActive = true, int scopeID = ObjectPoolScope::GenericScopeID)
    {
        ObjectPoolScope* scope = ScopeToSpawnFrom(scopeID);
        return scope ? &scope->Spawn(prefab, parent, setActive) : nullptr;
    }
    // An object whose scope is closed is destroyed at once.
    void DespawnGeneric(Engine::Object& instance, int scopeID = ObjectPoolScope::GenericScopeID);
    void DespawnGenericDelayed(
        Engine::Object& instance, float delay, bool independentTime = false,
        int scopeID = ObjectPoolScope::GenericScopeID);

    // The same for what knows its scope.
    template<std::derived_from<Poolable> T>
    T*
    SpawnPoolable(T& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, bool setActive = true)
    {
        return SpawnGeneric(prefab, position, rotation, setActive, prefab.m_poolScopeID);
    }
    template<std::derived_from<Poolable> T>
    T* SpawnPoolable(T& prefab, Engine::Transform* parent, bool setActive = true)
    {
        return SpawnGeneric(prefab, parent, setActive, prefab.m_poolScopeID);
    }
    void DespawnPoolable(Poolable& instance) { DespawnGeneric(instance, instance.m_poolScopeID); }
    void DespawnPoolableDelayed(Poolable& instance, float delay, bool independentTime = false)
    {
        DespawnGenericDelayed(instance, delay, independentTime, instance.m_poolScopeID);
    }

    void OnWake() override;
    void OnLateUpdate() override; // Only while despawns are delayed.
    void OnDestroy() override;

    static void Describe(Engine::TypeBuilder<ObjectPoolManager>& type);

private:
    using Scopes = std::vector<std::shared_ptr<ObjectPoolScope>>;

    ObjectPoolScope* ScopeToSpawnFrom(int scopeID) const;

    Scopes m_activeObjectPoolScopes; // In no particular order.
    Scopes m_ticking;                // Reused in every frame.
};

} // namespace Core
