#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/maths/Quaternion.h"
#include "engine/objects/Object.h"

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine
{
class GameObject;
class Transform;
} // namespace Engine

namespace Core
{

class ObjectPoolManager;
class ObjectPoolPrewarmerProfile;

// The pooled copies of some sources, which go together. A source is a scene object or a component on one, and what is
// spawned and despawned is of the same kind: copies of a component come as that component.
class ObjectPoolScope : public std::enable_shared_from_this<ObjectPoolScope>
{
public:
    static constexpr int GenericScopeID = -1; // Open from the start.
    static constexpr int InvalidScopeID = -2;

    enum class PrewarmState
    {
        NoPrewarm,
        Prewarming,
        Prewarmed
    };

    ObjectPoolScope(ObjectPoolManager& manager, int scopeID, ObjectPoolPrewarmerProfile* profile);

    int ScopeID() const { return m_scopeID; }
    int ScopeCounter() const { return m_scopeCounter; }
    PrewarmState PrewarmStatus() const { return m_prewarmStatus; }

    // Makes the copies that the profile asks for, in each frame as many as the frame rate allows; 0 is no limit. Once
    // in a scope's life.
    Engine::Task<> PrewarmPool(unsigned targetFPS = 0, Engine::CancellationToken token = {});

    // At a place in the active scene.
    template<class T>
    T& Spawn(T& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, bool setActive = true)
    {
        return static_cast<T&>(SpawnObject(prefab, position, rotation, setActive));
    }
    // Below a parent or in the active scene, placed like the source.
    template<class T>
    T& Spawn(T& prefab, Engine::Transform* parent, bool setActive = true)
    {
        return static_cast<T&>(SpawnObject(prefab, parent, setActive));
    }

    // Takes an object back. What didn't come from here is destroyed.
    void Despawn(Engine::Object& instance);
    // The same after some seconds of the game's time or of real time, unless it is despawned before.
    void DespawnDelayed(Engine::Object& instance, float delay, bool independentTime);

    // A copy is named by its source's instance id, which leads it back.
    static std::string GetPrefabName(int prefabInstanceID);
    // Reads as far as there are capital hexadecimal digits.
    static int HexToIntParseFast(std::string_view value);
    // With its whole scene object.
    static void DestroyPooledObject(Engine::Object& object);

private:
    friend class ObjectPoolManager;

    struct PooledSet
    {
        int m_prefabInstanceID;
        Engine::Ref<Engine::Object> m_template;
        std::vector<Engine::Ref<Engine::Object>> m_copies;
    };

    struct DelayedDespawn
    {
        bool m_isIndependentTime;
        double m_despawnTime;
        Engine::Ref<Engine::Object> m_target;
    };

    Engine::Object& SpawnObject(
        Engine::Object& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, bool setActive);
    Engine::Object& SpawnObject(Engine::Object& prefab, Engine::Transform* parent, bool setActive);
    static Engine::Object& HandOut(Engine::Object& copy, bool setActive);

    PooledSet& SetOf(Engine::Object& prefab);
    PooledSet* FindSetFor(const Engine::Object& instance);
    Engine::Object& Take(PooledSet& set);
    Engine::Object& MakeCopy(Engine::Object& original, int prefabInstanceID);
    bool IsPooled(const Engine::GameObject& object) const;

    // The manager's.
    bool HasDelayedDespawns() const { return !m_delayedDespawnList.empty(); }
    void DespawnDelayTick(double scaledTime, double unscaledTime);
    void DisposeScope();

    ObjectPoolManager& m_manager;
    int m_scopeID;
    int m_scopeCounter = 1; // Pushes without a pop; the scope is closed at 0.
    Engine::Ref<ObjectPoolPrewarmerProfile> m_prewarmerProfile;
    PrewarmState m_prewarmStatus = PrewarmState::NoPrewarm;
    std::unordered_map<int, PooledSet> m_poolSets; // By the source's instance id.
    std::vector<DelayedDespawn> m_delayedDespawnList;
};

} // namespace Core
