/*
 * Lends copies of source objects and takes them back, with one set per source, keyed by the
 * source's instance id. The first use of a source makes an inactive template; a spawn then reuses
 * a returned copy or clones the template, places it and activates it on request. A despawn
 * deactivates the object and puts it below the manager again, and that parent is the mark of a
 * pooled object. Delayed despawns wait in a list until the tick finds them due, and prewarming
 * fills the sets over several frames.
 */
#include "packages/core/gameobjectpool/ObjectPoolScope.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/time/Clock.h"
#include "packages/core/collections/ListUtils.h"
#include "packages/core/component/FrameTime.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

namespace Core
{

using Engine::GameObject;
using Engine::Object;

namespace
{

// Whatever isn't a component is taken to be a scene object without a check, so callers may pass
// nothing but these two kinds.
GameObject& SceneObjectOf(Object& object)
{
    auto* component = dynamic_cast<Engine::Component*>(&object);
    return component ? component->GetGameObject() : static_cast<GameObject&>(object);
}

} // namespace

ObjectPoolScope::ObjectPoolScope(ObjectPoolManager& manager, int scopeID, ObjectPoolPrewarmerProfile* profile)
    : m_manager(manager),
      m_scopeID(scopeID),
      m_prewarmerProfile(profile)
{
    // Marks the profile as in use by this scope until DisposeScope resets the mark.
    if (profile)
        profile->m_activeScopeID = scopeID;
}

void ObjectPoolScope::DestroyPooledObject(Object& object)
{
    Engine::Destroy(&SceneObjectOf(object));
}

void ObjectPoolScope::DisposeScope()
{
    // A prewarming that waits for the next frame finds this 0 when it resumes, and stops before it
    // touches the sets that are cleared below.
    m_scopeCounter = 0;
    if (m_prewarmerProfile)
        m_prewarmerProfile->m_activeScopeID = InvalidScopeID;
    m_prewarmerProfile = nullptr;

    const auto destroy = [](const Engine::Ref<Object>& object)
    {
        // A reference is empty when its object was destroyed elsewhere in the meantime.
        if (object)
            DestroyPooledObject(*object.Get());
    };
    for (const auto& [id, set] : m_poolSets)
    {
        std::ranges::for_each(set.m_copies, destroy);
        destroy(set.m_template);
    }
    m_poolSets.clear();
    // Objects that wait for their despawn are still in use, but they go with the scope, since
    // their entries are dropped here. Other lent objects stay, as no list holds them.
    std::ranges::for_each(m_delayedDespawnList, destroy, &DelayedDespawn::m_target);
    m_delayedDespawnList.clear();
}

// ---- Copies --------------------------------------------------------------------------------------------------------

std::string ObjectPoolScope::GetPrefabName(int prefabInstanceID)
{
    return Engine::Format("{0:X}", prefabInstanceID);
}

// "1F" gives 1 * 16 + 15 = 31, and so does "1F (2)", as reading stops at the space. The sum is
// unsigned so that eight digits can stand for a negative id: "FFFFFFFE" gives -2. A text that
// doesn't start with a digit gives 0.
int ObjectPoolScope::HexToIntParseFast(std::string_view value)
{
    std::uint32_t result = 0;
    for (const char c : value)
    {
        if (c >= '0' && c <= '9')
            result = result * 16 + std::uint32_t(c - '0');
        else if (c >= 'A' && c <= 'F')
            result = result * 16 + std::uint32_t(c - 'A' + 10);
        else
            break;
    }
    return int(result);
}

// Everything below the manager lies in the pool.
bool ObjectPoolScope::IsPooled(const GameObject& object) const
{
    return object.Parent() == &m_manager.GetGameObject();
}

// The copy starts below the manager and thus counts as pooled until a spawn places it elsewhere.
// The name leads a plain object back to its set; a Poolable carries the id in a field instead,
// which is why it may be renamed.
Object& ObjectPoolScope::MakeCopy(Object& original, int prefabInstanceID)
{
    Engine::Transform& poolRoot = m_manager.GetTransform();
    auto* component = dynamic_cast<Engine::Component*>(&original);
    Object& copy = component ? static_cast<Object&>(Engine::Instantiate(*component, &poolRoot))
                             : Engine::Instantiate(static_cast<GameObject&>(original), &poolRoot);
    copy.SetName(GetPrefabName(prefabInstanceID));
    if (auto* poolable = dynamic_cast<Poolable*>(&copy))
        poolable->m_prefabInstanceID = prefabInstanceID;
    return copy;
}

// The id is that of the very object passed in, so a component and the scene object it sits on have
// separate sets.
ObjectPoolScope::PooledSet& ObjectPoolScope::SetOf(Object& prefab)
{
    const int id = prefab.InstanceId();
    const auto found = m_poolSets.find(id);
    if (found != m_poolSets.end())
        return found->second;

    // An active source would give a template that comes to life.
    GameObject& source = SceneObjectOf(prefab);
    const bool wasActive = source.ActiveSelf();
    source.SetActive(false);
    Object& madeTemplate = MakeCopy(prefab, id);
    source.SetActive(wasActive);
    // The template itself is never lent. Later copies are made from it, so changes to the source
    // after this point don't reach them.
    return m_poolSets.try_emplace(id, PooledSet{id, &madeTemplate, {}}).first->second;
}

// The copy returned last is lent first. Entries whose object is gone are dropped on the way, and
// an empty set falls back to cloning the template, so a spawn doesn't run out.
Object& ObjectPoolScope::Take(PooledSet& set)
{
    while (!set.m_copies.empty())
        if (Object* copy = ListUtils::PopLast(set.m_copies).Get())
            return *copy;
    return MakeCopy(*set.m_template.Get(), set.m_prefabInstanceID);
}

// ---- Spawning ------------------------------------------------------------------------------------------------------

Object& ObjectPoolScope::SpawnObject(
    Object& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, bool setActive)
{
    Object& copy = Take(SetOf(prefab));
    GameObject& object = SceneObjectOf(copy);
    object.GetTransform().SetLocalPosition(position);
    object.GetTransform().SetLocalRotation(rotation);
    object.Place(Engine::SceneList::Current().Active());
    return HandOut(copy, setActive);
}

Object& ObjectPoolScope::SpawnObject(Object& prefab, Engine::Transform* parent, bool setActive)
{
    PooledSet& set = SetOf(prefab);
    Object& copy = Take(set);
    GameObject& object = SceneObjectOf(copy);
    // The placement comes from the template, which undoes what an earlier user did to the copy.
    // Where the source has moved to since the template was made doesn't matter.
    const Engine::Transform& original = SceneObjectOf(*set.m_template.Get()).GetTransform();
    object.GetTransform().SetLocalPosition(original.LocalPosition());
    object.GetTransform().SetLocalRotation(original.LocalRotation());
    object.GetTransform().SetLocalScale(original.LocalScale());
    if (parent)
        object.Place(*parent);
    else
        object.Place(Engine::SceneList::Current().Active());
    return HandOut(copy, setActive);
}

// OnSpawn runs while the copy is still inactive, so it can set up state before activation. It is
// called only if the copy itself is a Poolable, not for one that sits beside a copied component.
Object& ObjectPoolScope::HandOut(Object& copy, bool setActive)
{
    if (auto* poolable = dynamic_cast<Poolable*>(&copy))
        poolable->OnSpawn();
    if (setActive)
        SceneObjectOf(copy).SetActive(true);
    return copy;
}

// ---- Despawning ----------------------------------------------------------------------------------------------------

// None for what is a copy of nothing here, or of another kind than the copies are.
ObjectPoolScope::PooledSet* ObjectPoolScope::FindSetFor(const Object& instance)
{
    const auto* poolable = dynamic_cast<const Poolable*>(&instance);
    // The type comparison below turns away objects whose name happens to read as a known id, and a
    // scene object returned in place of the component that was spawned.
    const auto found = m_poolSets.find(poolable ? poolable->m_prefabInstanceID : HexToIntParseFast(instance.Name()));
    if (found == m_poolSets.end() || &found->second.m_template->GetType() != &instance.GetType())
        return nullptr;
    return &found->second;
}

// Checks first, then deactivates, tells the object and stores it. Deactivation and OnDespawn can
// run foreign code, so what was known before each of them is looked up again afterwards.
void ObjectPoolScope::Despawn(Object& instance)
{
    GameObject& object = SceneObjectOf(instance);
    if (IsPooled(object))
    {
        Log::Warning(LogID::GAME_OBJECT_POOL, "Attempting to return an object that is in the pool already. Ignoring!");
        return;
    }
    auto* poolable = dynamic_cast<Poolable*>(&instance);
    if (!FindSetFor(instance))
    {
        Log::Warning(
            LogID::GAME_OBJECT_POOL,
            poolable ? "Attempting to return non registered object to pool. Did you forget to spawn from ObjectPool?"
                     : "Attempting to return non registered object to pool.Did you forget to spawn from ObjectPool or "
                       "did you rename it by accident? Use Poolable if you have to rename.");
        return DestroyPooledObject(instance);
    }

    // An early return cancels the delayed one. Otherwise the old entry would come due later and
    // take the object from whoever has spawned it by then.
    const auto pending = std::ranges::find(m_delayedDespawnList, &instance, &DelayedDespawn::m_target);
    if (pending != m_delayedDespawnList.end())
        ListUtils::FastEraseAt(m_delayedDespawnList, std::size_t(pending - m_delayedDespawnList.begin()));

    // The object's own code may return it itself, destroy it, or close the scope.
    const auto keepAlive = shared_from_this();
    const Engine::Ref<Object> stays = &instance;
    object.SetActive(false);
    if (!stays || IsPooled(object))
        return;
    if (poolable)
        poolable->OnDespawn();
    if (!stays)
        return;
    // The set is searched again because closing the scope clears all sets; the object then has no
    // place to return to and is destroyed.
    PooledSet* set = FindSetFor(instance);
    if (!set)
        return DestroyPooledObject(instance);
    // Being below the manager and being listed in a set go together: the first makes a second
    // return detectable, the second makes the object available again.
    object.Place(m_manager.GetTransform());
    set->m_copies.emplace_back(&instance);
}

void ObjectPoolScope::DespawnDelayed(Object& instance, float delay, bool independentTime)
{
    if (IsPooled(SceneObjectOf(instance)) ||
        std::ranges::find(m_delayedDespawnList, &instance, &DelayedDespawn::m_target) != m_delayedDespawnList.end())
    {
        Log::Warning(
            LogID::GAME_OBJECT_POOL,
            "Attempting to despawn a GameObject that is already in the process of despawning! Don't do this ;)");
        return;
    }
    const Engine::Clock& clock = Engine::Clock::Current();
    // The due time is kept in the clock it was asked for: a delay of 2.5 at time 10 is due at
    // 12.5, and the tick compares it with the same clock.
    const double now = independentTime ? clock.UnscaledTime() : clock.Time();
    m_delayedDespawnList.push_back({independentTime, now + delay, &instance});
    // The manager gets its late update only while enabled, and that update drives the delayed
    // despawns.
    m_manager.SetEnabled(true);
}

void ObjectPoolScope::DespawnDelayTick(double scaledTime, double unscaledTime)
{
    // Returned objects may add, cancel or return others.
    for (std::size_t i = m_delayedDespawnList.size(); i-- > 0;)
    {
        // A single Despawn can remove several entries, so the index may lie behind the end by now.
        if (i >= m_delayedDespawnList.size())
            continue;
        // A copy, because both the erasure and Despawn change the list. An entry due at 12.5 stays
        // at 12.4 and goes at 12.5 exactly.
        const DelayedDespawn entry = m_delayedDespawnList[i];
        if (entry.m_despawnTime > (entry.m_isIndependentTime ? unscaledTime : scaledTime))
            continue;
        ListUtils::FastEraseAt(m_delayedDespawnList, i);
        if (entry.m_target)
            Despawn(*entry.m_target.Get());
    }
}

// ---- Prewarming ----------------------------------------------------------------------------------------------------

Engine::Task<> ObjectPoolScope::PrewarmPool(unsigned targetFPS, Engine::CancellationToken token)
{
    if (m_prewarmStatus != PrewarmState::NoPrewarm || !m_prewarmerProfile)
        co_return;

    // Keeps the scope alive across the waits. It is declared before the status guard, so the
    // guard's destructor still writes into a living scope.
    const auto keepAlive = shared_from_this();
    struct PrewarmScope
    {
        explicit PrewarmScope(PrewarmState& status) : m_status(status) { m_status = PrewarmState::Prewarming; }
        // Runs on every way out, so a prewarming that ends early also counts as done and isn't
        // started again.
        ~PrewarmScope() { m_status = PrewarmState::Prewarmed; }
        PrewarmState& m_status;
    };
    const PrewarmScope prewarming(m_prewarmStatus);
    const FrameTime::RateLimiter limiter(targetFPS);
    const Engine::Clock& clock = Engine::Clock::Current();

    // A list of its own, since closing the scope lets go of the profile during a wait.
    const auto allData = m_prewarmerProfile->AllPrewarmData();
    for (const auto& [prefab, count] : allData)
    {
        if (!prefab)
            continue; // Went in a frame of waiting.
        const std::string name = prefab->Name();
        Log::Info(LogID::GAME_OBJECT_POOL, "[{2}] [{0}] Prewarming... Count: {1}", name, count, clock.FrameCount());
        // The reference outlives the waits although spawns may add sets meanwhile: an
        // unordered_map doesn't move its elements. Only closing the scope ends it, which is
        // checked after each wait.
        PooledSet& set = SetOf(*prefab.Get());
        // Copies that lie ready already count: with 3 there and a count of 10, 7 are made. Those
        // lent during a wait are made up for.
        while (set.m_copies.size() < count)
        {
            if (limiter.CanProcessMoreInThisFrame())
            {
                set.m_copies.emplace_back(&MakeCopy(*set.m_template.Get(), set.m_prefabInstanceID));
                continue;
            }
            Log::Info(
                LogID::GAME_OBJECT_POOL, "[{3}] [{0}] Prewarmed progress: {1}/{2}", name, set.m_copies.size(), count,
                clock.FrameCount());
            co_await Engine::EndOfLoop(token);
            if (m_scopeCounter == 0)
                co_return;
        }
        Log::Info(LogID::GAME_OBJECT_POOL, "[{1}] [{0}] Prewarming Complete: {2}", name, clock.FrameCount(), count);
    }
}

} // namespace Core
