/*
 * Drives the object pool through spawning, despawning, delays, scopes and prewarming in an
 * application whose virtual clock moves only when a test moves it. The fixture owns the clock, the
 * application, the captured console and the pool, and its Step runs one frame of 100 ms. Callbacks
 * of the pooled effect leave a log, by which the tests see order and count of calls. A random test
 * at the end compares the pool with a simple model made of stacks.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Scene.h"
#include "engine/time/Clock.h"
#include "packages/core/component/FrameTime.h"
#include "packages/core/gameobjectpool/MaterialPool.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/core/gameobjectpool/ObjectPoolScopeHandler.h"
#include "tests/support/Allocations.h"

#include <climits>
#include <functional>
#include <map>
#include <random>

#include <gtest/gtest.h>

using namespace Core;
using Engine::GameObject;
using Engine::Object;
using Engine::Transform;
using Engine::Vector3;
using namespace std::chrono_literals;

namespace
{

// Records for each callback whether the object was active at that moment. The word "active" in the
// log means that a callback came too late on spawning or too early on despawning.
class Effect : public Poolable
{
public:
    void OnSpawn() override { m_log += GetGameObject().ActiveInHierarchy() ? "active " : "spawn "; }
    void OnDespawn() override { m_log += GetGameObject().ActiveInHierarchy() ? "active " : "despawn "; }
    void OnUpdate() override {}
    // Runs in the middle of a despawn, so a test can call back into the pool or destroy the object
    // at that point.
    void OnDisable() override
    {
        if (m_onDisable)
            m_onDisable();
    }

    std::string m_log;
    std::function<void()> m_onDisable;
};

class PoolTest : public testing::Test
{
protected:
    // Time moves before the frame runs. A delay of 0.05 s therefore ends in the next step, and one
    // of 0.15 s in the second.
    void Step()
    {
        m_time->Advance(100ms);
        m_application.Step();
    }

    // The source is detached from the scene, and its odd position shows later whether a copy kept
    // the local placement. Sources that are plain components have no scope to set, hence the
    // compile-time check.
    template<class T>
    static T& MakeSource(int scopeID = -1)
    {
        T& source = GameObject::CreateDetached("source").AddComponent<T>();
        source.GetTransform().SetLocalPosition({1, 2, 3});
        if constexpr (std::derived_from<T, Poolable>)
            source.m_poolScopeID = scopeID;
        return source;
    }

    // The order of these members matters, as they are built from top to bottom and destroyed in
    // reverse: the application takes the clock, and the context must be current before the console
    // capture and the pool are created.
    std::shared_ptr<Engine::VirtualClockSource> m_time = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{{.m_clock = m_time}};
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    ObjectPoolManager& m_pool = GameObject::Create("pool").AddComponent<ObjectPoolManager>();
};

} // namespace

TEST_F(PoolTest, ACopyIsPlacedAndGoesBelowThePool)
{
    Effect& source = MakeSource<Effect>();
    Effect& effect = *m_pool.SpawnPoolable(source, {5, 0, 0}, Engine::AngleAxis(90, Vector3::Up));
    EXPECT_EQ(effect.GetTransform().Position(), Vector3(5, 0, 0));
    EXPECT_EQ(effect.GetGameObject().GetScene(), &Engine::SceneList::Current().Active());
    EXPECT_TRUE(effect.GetGameObject().ActiveInHierarchy());
    effect.SetName("renamed");
    m_pool.DespawnPoolable(effect);
    EXPECT_FALSE(effect.GetGameObject().ActiveSelf());
    EXPECT_EQ(effect.GetTransform().Parent(), &m_pool.GetTransform());
    // Neither entry says "active": OnSpawn ran before the copy was switched on, and OnDespawn
    // after it was switched off.
    EXPECT_EQ(effect.m_log, "spawn despawn ");

    Transform& parent = GameObject::Create("parent").GetTransform();
    parent.SetLocalPosition({10, 0, 0});
    // The renamed copy comes back all the same. Its place is the parent's 10 plus the source's
    // local (1, 2, 3), the earlier turn by 90 degrees is gone, and the false argument leaves it
    // inactive.
    EXPECT_EQ(m_pool.SpawnPoolable(source, &parent, false), &effect);
    EXPECT_EQ(effect.GetTransform().Position(), Vector3(11, 2, 3));
    EXPECT_EQ(effect.GetTransform().LocalRotation(), Engine::Quaternion());
    EXPECT_FALSE(effect.GetGameObject().ActiveSelf());
}

TEST_F(PoolTest, NamesLeadBackToTheSource)
{
    // The name carries the ID as hexadecimal text, and the extremes show that the sign survives
    // the way there and back.
    for (const int id : {1, 0x1AF, INT_MAX, -1, INT_MIN})
        EXPECT_EQ(ObjectPoolScope::HexToIntParseFast(ObjectPoolScope::GetPrefabName(id)), id);
    // Parsing stops at the first character that is no digit or upper-case hexadecimal letter:
    // "1A(Clone)" gives 1 * 16 + 10 = 26, while "1a" ends after the 1. An empty name gives 0.
    EXPECT_EQ(ObjectPoolScope::HexToIntParseFast("1A(Clone)"), 26);
    EXPECT_EQ(ObjectPoolScope::HexToIntParseFast("1a"), 1);
    EXPECT_EQ(ObjectPoolScope::HexToIntParseFast(""), 0);
}

// Everything that must end in a message, and with the object either destroyed or left alone.
TEST_F(PoolTest, WrongReturnsAreReported)
{
    GameObject& source = GameObject::CreateDetached("source");
    Effect& effectSource = MakeSource<Effect>();
    // Each case holds the call, the one message it must cause, and whether the plain object and
    // the effect still exist one frame later.
    const struct
    {
        std::function<void(GameObject& object, Effect& effect)> m_call;
        const char* m_message;
        bool m_objectStays;
        bool m_effectStays;
    } cases[] = {
        {[&](GameObject& object, Effect&)
         {
             // Had the second return put the object into the pool twice, the two spawns below
             // would hand out the same object.
             m_pool.DespawnGeneric(object);
             m_pool.DespawnGeneric(object);
             EXPECT_NE(m_pool.SpawnGeneric(source, nullptr), m_pool.SpawnGeneric(source, nullptr));
         },
         "in the pool already", true, true},
        {[&](GameObject& object, Effect&)
         {
             // The first delay stays in force. The second call is refused even with no delay of
             // its own, so the object is still there after the step.
             m_pool.DespawnGenericDelayed(object, 100);
             m_pool.DespawnGenericDelayed(object, 0);
         },
         "already in the process of despawning! Don't do this ;)", true, true},
        {[&](GameObject& object, Effect&)
         {
             // Plain objects are recognised by their name, so a renamed one counts as foreign and
             // is destroyed. A Poolable carries its ID in a field and can be renamed.
             object.SetName("renamed");
             m_pool.DespawnGeneric(object);
         },
         "non registered object to pool.Did you forget to spawn from ObjectPool or did you rename", false, true},
        {[&](GameObject&, Effect& effect) { m_pool.DespawnGeneric(effect.GetGameObject()); },
         "non registered object to pool.Did you", true, false},
        {[&](GameObject&, Effect& effect)
         {
             effect.m_prefabInstanceID = 0;
             m_pool.DespawnPoolable(effect);
         },
         "non registered object to pool. Did you forget to spawn from ObjectPool?", true, false},
        {[&](GameObject& object, Effect&) { m_pool.DespawnGeneric(object, 7); },
         "Despawning to invalid scope 7! Destroying instance instead.", false, true},
        {[&](GameObject& object, Effect&) { m_pool.DespawnGenericDelayed(object, 9, false, 7); },
         "Delayed despawning to invalid scope 7! Destroying instance instead. Ignoring delay!", false, true},
        {[&](GameObject&, Effect&) { EXPECT_EQ(m_pool.SpawnGeneric(source, nullptr, true, 7), nullptr); },
         "Unable to spawn prefab! Scope 7 is not active!", true, true},
        {[&](GameObject&, Effect&) { m_pool.PopScope(7); }, "Unable to pop GameObjectPool scope 7! It is not active!",
         true, true},
    };
    for (const auto& test : cases)
    {
        // The references turn false once their object is destroyed, where plain pointers would
        // dangle. Both objects are spawned anew for each case, because the call may destroy
        // either.
        const Engine::Ref<GameObject> object = m_pool.SpawnGeneric(source, nullptr);
        const Engine::Ref<Effect> effect = m_pool.SpawnPoolable(effectSource, nullptr);
        // Drops whatever was logged before, since exactly one line is expected from the call
        // itself.
        m_console.Clear();
        test.m_call(*object, *effect);
        EXPECT_TRUE(m_console.Contains(test.m_message)) << test.m_message;
        EXPECT_EQ(m_console.Lines().size(), 1U);
        Step();
        EXPECT_EQ(bool(object), test.m_objectStays) << test.m_message;
        EXPECT_EQ(bool(effect), test.m_effectStays) << test.m_message;
    }
}

TEST_F(PoolTest, AnObjectMayReturnItselfOrCloseItsScopeAsItGoes)
{
    Effect& source = MakeSource<Effect>(5);
    m_pool.PushScope(5);
    Effect& gone = *m_pool.SpawnPoolable(source, nullptr);
    // The copy destroys itself while the pool is switching it off, so the pool must not keep it.
    // Only the template remains below the pool.
    gone.m_onDisable = [&] { Engine::DestroyImmediate(&gone.GetGameObject()); };
    m_pool.DespawnPoolable(gone);
    EXPECT_EQ(m_pool.GetTransform().Children().size(), 1U); // The template.
    Effect& first = *m_pool.SpawnPoolable(source, nullptr);
    // The nested call returns an object that is already on its way in. The log shows a single
    // despawn, and the spawns below get this copy once and then a different one.
    first.m_onDisable = [&] { m_pool.DespawnPoolable(first); };
    m_pool.DespawnPoolable(first);
    EXPECT_EQ(first.m_log, "spawn despawn ");
    EXPECT_EQ(m_pool.SpawnPoolable(source, nullptr), &first);

    const Engine::Ref<Effect> firstStays = &first;
    const Engine::Ref<Effect> second = m_pool.SpawnPoolable(source, nullptr);
    EXPECT_NE(second.Get(), &first);
    // The last pop closes the scope while this copy is being returned to it. The copy goes with
    // the scope, whereas the first one, still in use, stays alive.
    second->m_onDisable = [&] { m_pool.PopScope(5); };
    m_pool.DespawnPoolable(*second);
    Step();
    EXPECT_FALSE(second);
    EXPECT_TRUE(firstStays);
    EXPECT_TRUE(m_pool.GetTransform().Children().empty());
}

TEST_F(PoolTest, DelaysRunOnTheGamesTimeOrOnRealTime)
{
    GameObject& source = GameObject::CreateDetached("source");
    m_pool.PushScope(5);
    GameObject& slow = *m_pool.SpawnGeneric(source, nullptr);
    GameObject& real = *m_pool.SpawnGeneric(source, nullptr, true, 5);
    // The game's time stands still from here, while real time still moves by 100 ms a step. Only
    // the delay that asked for real time can run out, in the second step, at 0.2 s.
    Engine::Clock::Current().SetTimeScale(0);
    m_pool.DespawnGenericDelayed(slow, 0.15F);
    m_pool.DespawnGenericDelayed(real, 0.15F, true, 5);
    Step();
    EXPECT_TRUE(slow.ActiveSelf() && real.ActiveSelf());
    Step();
    EXPECT_TRUE(slow.ActiveSelf() && !real.ActiveSelf());
    // The pool keeps updating as long as a delay is pending, and switches itself off after the
    // last one.
    EXPECT_TRUE(m_pool.Enabled());
    Engine::Clock::Current().SetTimeScale(1);
    // With the scale back at 1, the remaining 0.15 s need two steps as well.
    Step();
    Step();
    EXPECT_FALSE(slow.ActiveSelf());
    EXPECT_FALSE(m_pool.Enabled());
}

TEST_F(PoolTest, AProfileServesOneScopeAtATime)
{
    auto& profile = Engine::Asset::Create<ObjectPoolPrewarmerProfile>();
    m_pool.PushScope(5, &profile);
    // Scope 6 opens, but without the profile, which stays with scope 5.
    m_pool.PushScope(6, &profile);
    EXPECT_TRUE(m_console.Contains("is already assigned for scope '6'. Ignoring profile!"));
    EXPECT_EQ(profile.m_activeScopeID, 5);
    // The second profile is refused, yet the push still counts. That is why the first pop below
    // leaves the profile assigned and only the second one frees it for scope 7.
    m_pool.PushScope(5, &Engine::Asset::Create<ObjectPoolPrewarmerProfile>());
    EXPECT_TRUE(m_console.Contains("Another prewarmer profile () is already assigned for scope '5'."));
    m_pool.PopScope(5);
    EXPECT_EQ(profile.m_activeScopeID, 5);
    m_pool.PopScope(5);
    m_pool.PushScope(7, &profile);
    EXPECT_EQ(profile.m_activeScopeID, 7);
    // The profile is an asset and outlives the pool, so the pool has to release it on its own
    // destruction.
    Engine::DestroyImmediate(&m_pool.GetGameObject());
    EXPECT_EQ(profile.m_activeScopeID, ObjectPoolScope::InvalidScopeID);
}

TEST_F(PoolTest, PrewarmingKeepsToTheFramesBudget)
{
    // What a frame's components do before the prewarming has its turn, and how long a copy takes.
    struct Work : Engine::Component
    {
        // Makes the frame look busy by moving the clock in the midst of it. At 60 frames a second
        // the budget is 1000 / 60 = 16.7 ms: 20 ms of work exceed it, and 15 ms leave 1.7 ms.
        void OnUpdate() override { m_time->Advance(m_duration); }
        Engine::VirtualClockSource* m_time = nullptr;
        std::chrono::milliseconds m_duration = 20ms;
    };
    Work& work = GameObject::Create("work").AddComponent<Work>();
    work.m_time = m_time.get();

    auto& profile = Engine::Asset::Create<ObjectPoolPrewarmerProfile>();
    // An entry without a source and one with a count of 0 are included on purpose; both must add
    // nothing to the pool.
    profile.m_gameObjectPrewarmData = {{nullptr, 3}, {&GameObject::CreateDetached("source"), 3}};
    profile.m_poolablePrewarmData = {{&MakeSource<Effect>(), 2}, {&MakeSource<Effect>(), 0}};

    GameObject& holder = GameObject::Create("holder");
    // The holder is inactive while the handler gets its settings, so that the handler finds them
    // complete when it is enabled.
    holder.SetActive(false);
    auto& handler = holder.AddComponent<ObjectPoolScopeHandler>();
    handler.m_scopeID = 5;
    handler.m_profile = &profile;
    handler.m_autoPrewarm = true;
    handler.m_targetPrewarmRateLimitFPS = 60;
    // The test holds the scope open itself. The handler adds a second push when enabled and takes
    // it back when disabled, which leaves a counter of 1 further down.
    ObjectPoolScope& scope = m_pool.PushScope(5, &profile);
    holder.SetActive(true);

    const auto pooled = [&] { return m_pool.GetTransform().Children().size(); };
    // Both frames are over budget, and still one piece of work gets done, so prewarming cannot
    // starve altogether.
    Step();
    Step();
    EXPECT_EQ(scope.PrewarmStatus(), ObjectPoolScope::PrewarmState::Prewarming);
    EXPECT_EQ(pooled(), 1U); // The first template.
    work.m_duration = 15ms;
    Step();
    EXPECT_EQ(scope.PrewarmStatus(), ObjectPoolScope::PrewarmState::Prewarmed);
    // Two templates, three copies of the plain object and two of the effect. Making them takes no
    // virtual time, so all that was left fits into one frame.
    EXPECT_EQ(pooled(), 2U + 3U + 2U);
    EXPECT_FALSE(FrameTime::Instance()->Enabled());

    // A new run is started right before the scope closes, and the step after the pop must not
    // bring copies back.
    scope.PrewarmPool().Forget();
    holder.SetActive(false);
    EXPECT_EQ(scope.ScopeCounter(), 1);
    m_pool.PopScope(5);
    Step();
    EXPECT_EQ(pooled(), 0U);

    work.m_duration = 20ms;
    holder.SetActive(true);
    Step();
    ObjectPoolScope& again = m_pool.PushScope(5);
    EXPECT_EQ(again.PrewarmStatus(), ObjectPoolScope::PrewarmState::Prewarming);
    // Disabling the handler ends its prewarming early: the scope counts as prewarmed with the
    // first template alone. It stays open thanks to the push above.
    holder.SetActive(false);
    Step();
    EXPECT_EQ(again.PrewarmStatus(), ObjectPoolScope::PrewarmState::Prewarmed);
    EXPECT_EQ(pooled(), 1U);
}

TEST_F(PoolTest, PrewarmingEndsForAnyFrameRate)
{
    auto& profile = Engine::Asset::Create<ObjectPoolPrewarmerProfile>();
    profile.m_gameObjectPrewarmData = {{&GameObject::CreateDetached("source"), 3}};
    ObjectPoolScope& scope = m_pool.PushScope(5, &profile);
    // At 5000 frames a second the budget is 0.2 ms, less than a whole millisecond. The task must
    // advance even so and end within two steps.
    const Engine::Task<> prewarming = scope.PrewarmPool(5000);
    Step();
    Step();
    EXPECT_TRUE(prewarming.IsComplete());
}

TEST_F(PoolTest, ASteadyFlowAllocatesNothing)
{
    GameObject& source = GameObject::CreateDetached("source");
    GameObject::Create("child", &source.GetTransform()).AddComponent<Effect>();
    Effect& effectSource = MakeSource<Effect>();
    Transform& parent = GameObject::Create("parent").GetTransform();
    // One round takes ten copies from each source, returns the plain ones at once and the effects
    // by a delay that ends in the second step. Each round thus leaves the pool as it found it.
    const auto round = [&]
    {
        GameObject* objects[10];
        Effect* effects[10];
        for (int i = 0; i < 10; ++i)
        {
            objects[i] = m_pool.SpawnGeneric(source, {1, 2, 3}, {});
            effects[i] = m_pool.SpawnPoolable(effectSource, &parent);
            // Without this the log would grow with every round, and its own allocations would be
            // counted.
            effects[i]->m_log.clear();
        }
        Step();
        for (int i = 0; i < 10; ++i)
        {
            m_pool.DespawnGeneric(*objects[i]);
            m_pool.DespawnPoolableDelayed(*effects[i], 0.05F);
        }
        Step();
    };
    // The first rounds create the copies and let the containers reach their full size, so that
    // only the steady state is measured.
    round();
    round();
    const std::size_t before = CountAllocations();
    for (int i = 0; i < 100; ++i)
        round();
    EXPECT_EQ(CountAllocations() - before, 0U);
}

// Any sequence of calls against stacks of pooled copies, one for each scope and source.
TEST_F(PoolTest, BehavesLikeStacksOfCopies)
{
    // What the model knows about an object in use. A used object with frames left has a delayed
    // despawn pending.
    struct Use
    {
        int m_scope;
        int m_source;
        int m_framesLeft = 0; // None without a delayed despawn.
    };
    // The seed is part of any failure message, so a failing run can be repeated.
    const auto seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const auto below = [&](std::size_t end) { return int(random() % end); };

    Object* const sources[] = {
        &GameObject::CreateDetached("a"), &GameObject::CreateDetached("b"), &MakeSource<Engine::Component>(),
        &MakeSource<Effect>()};
    // Scope -1 is open from the start without a push; the others begin closed.
    std::map<int, int> pushes = {{-1, 1}};
    std::map<std::pair<int, int>, std::vector<Object*>> pooled;
    std::map<Object*, Use> used;
    // Moves an object from the used ones to the top of its stack and returns the next entry, which
    // lets the loop in step erase while it iterates.
    const auto despawned = [&](auto entry)
    {
        pooled[{entry->second.m_scope, entry->second.m_source}].push_back(entry->first);
        return used.erase(entry);
    };

    const auto push = [&](int scope)
    {
        m_pool.PushScope(scope);
        ++pushes[scope];
    };
    const auto pop = [&](int scope)
    {
        m_pool.PopScope(scope);
        if (--pushes[scope] > 0)
            return;
        // Only the last pop ends a scope. The model then forgets its pooled copies and also those
        // in use, along with any delay they had pending.
        std::erase_if(pooled, [&](const auto& entry) { return entry.first.first == scope; });
        std::erase_if(used, [&](const auto& entry) { return entry.second.m_scope == scope; });
    };
    const auto spawn = [&](int scope, int source)
    {
        Object* object = m_pool.SpawnGeneric(*sources[source], nullptr, true, scope);
        auto& stack = pooled[{scope, source}];
        // The copy returned last must come out first. With an empty stack any object will do,
        // provided that it is not in use already, which the insertion below checks.
        if (!stack.empty())
        {
            ASSERT_EQ(object, stack.back());
            stack.pop_back();
        }
        ASSERT_EQ(&object->GetType(), &sources[source]->GetType());
        ASSERT_TRUE(used.insert({object, {scope, source}}).second);
    };
    const auto despawn = [&](auto entry)
    {
        // A direct return is allowed while a delay is pending. The entry takes the delay with it,
        // so the pool must not despawn the object again later.
        m_pool.DespawnGeneric(*entry->first, entry->second.m_scope);
        despawned(entry);
    };
    const auto despawnDelayed = [&](auto entry, int frames)
    {
        // The order of those that fall into one frame is open.
        if (entry->second.m_framesLeft > 0 ||
            std::ranges::any_of(used, [&](const auto& other) { return other.second.m_framesLeft == frames; }))
            return;
        // Half a step is taken off to stay clear of the frame's edge: 3 frames give 0.25 s, which
        // ends within the third step of 0.1 s.
        m_pool.DespawnGenericDelayed(*entry->first, float(frames) * 0.1F - 0.05F, false, entry->second.m_scope);
        entry->second.m_framesLeft = frames;
    };
    const auto step = [&]
    {
        Step();
        // The model counts down after the real frame has run, so both sides despawn in the same
        // step.
        for (auto entry = used.begin(); entry != used.end();)
            entry = entry->second.m_framesLeft > 0 && --entry->second.m_framesLeft == 0 ? despawned(entry)
                                                                                        : std::next(entry);
    };

    for (int i = 0; i < 20'000; ++i)
    {
        // Scopes run from -1 to 2. Of twenty actions one steps, one pushes or pops, nine spawn,
        // seven despawn and two despawn with a delay. A spawn into a closed scope falls through to
        // a despawn.
        const int scope = below(4) - 1;
        const int action = below(20);
        if (action == 0)
            step();
        else if (action == 1)
            pushes[scope] > 0 && below(2) == 0 ? pop(scope) : push(scope);
        else if (action < 11 && pushes[scope] > 0)
            spawn(scope, below(std::size(sources)));
        else if (action < 18 && !used.empty())
            despawn(std::next(used.begin(), below(used.size())));
        else if (!used.empty())
            despawnDelayed(std::next(used.begin(), below(used.size())), 1 + below(20));
        // A failed ASSERT within a lambda leaves only that lambda, so the loop has to stop by
        // itself.
        ASSERT_FALSE(HasFatalFailure());
    }
    EXPECT_TRUE(m_console.Lines().empty());
}

TEST_F(PoolTest, MaterialsAreSharedByShader)
{
    auto& shader = Engine::Asset::Create<Engine::Shader>();
    Engine::Material& first = MaterialPool::Get(shader);
    EXPECT_EQ(first.GetShader(), &shader);
    MaterialPool::Release(first);
    EXPECT_EQ(&MaterialPool::Get(shader), &first);
    MaterialPool::Release(first);
    EXPECT_NE(&MaterialPool::Get(Engine::Asset::Create<Engine::Shader>()), &first);
    // The material is free in the pool when it is destroyed, and the pool must then make another
    // one instead of handing out the dead one.
    Engine::DestroyImmediate(&first);
    EXPECT_NE(&MaterialPool::Get(shader), &first);
}
