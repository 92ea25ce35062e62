/*
 * Tests how objects and components live: waking, frames, destruction, look-ups, copies,
 * transforms, routines, tasks and events. Witness components append an entry for each call to the
 * log of the running test, which s_log points to. The ObjectTest fixture owns that log, a virtual
 * clock and the application. A test acts, calls Step for one frame, and compares what Take
 * returns, which also empties the log for the next comparison.
 */
#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Find.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

#include <optional>

#include <gtest/gtest.h>

using namespace Engine;
using namespace std::chrono_literals;

namespace
{

std::string* s_log = nullptr; // Of the running test.

// Writes down what happens to it.
class Witness : public Component
{
public:
    void OnWake() override { Note("wake"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnUpdate() override { Note("update"); }
    void OnLateUpdate() override { Note("late"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }

    // Gives entries such as "a.wake ", with a space at the end, so the expected texts end with a
    // space too.
    void Note(const char* what) { *s_log += Name() + "." + what + " "; }
};

// Differs from Witness just in its execution order, which puts its calls ahead of those of a plain
// Witness.
class EarlyWitness : public Witness
{
public:
    static constexpr int ExecutionOrder = -5;
};

class IAlarm
{
public:
    virtual ~IAlarm() = default;
};

class Link : public Component, public IAlarm
{
public:
    Ref<Component> m_target;
    std::vector<Ref<GameObject>> m_friends;
    int m_number = 0;

    // The tests rely on these entries: look-ups find a Link by IAlarm, and a clone is expected to
    // carry over the three fields.
    static void Describe(TypeBuilder<Link>& type)
    {
        type.Base<Component>();
        type.Interface<IAlarm>();
        type.Fields<&Link::m_target, &Link::m_friends, &Link::m_number>();
    }
};

class ObjectTest : public testing::Test
{
protected:
    ObjectTest() { s_log = &m_log; }

    std::string Take() { return std::exchange(m_log, {}); }
    // The clock advances first, so that the frame sees 100 ms more. Tests with waiting times count
    // on this length.
    void Step()
    {
        m_time->Advance(100ms);
        m_application.Step();
    }

    // Declared before m_application and therefore destroyed after it, as witnesses that go with
    // the application may still write to it.
    std::string m_log;
    std::shared_ptr<VirtualClockSource> m_time = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_time}};
    // Makes the application current for the whole test, so that calls such as GameObject::Create
    // need no Do around them. As the last member it ends first, while the application still
    // exists.
    Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(ObjectTest, AComponentLivesThroughItsFunctionsInOrder)
{
    GameObject& object = GameObject::Create("a");
    Witness& witness = object.AddComponent<Witness>();
    // Waking and enabling happen within AddComponent, while the start waits for the next frame.
    EXPECT_EQ(Take(), "a.wake a.enable ");
    Step();
    EXPECT_EQ(Take(), "a.start a.update a.late ");
    witness.SetEnabled(false);
    Step();
    witness.SetEnabled(true);
    Step();
    // The frame while disabled leaves no entry, and enabling again brings no second start.
    EXPECT_EQ(Take(), "a.disable a.enable a.update a.late ");

    const Ref<Witness> reference = &witness;
    // Destroy only marks the object: it still gets the updates of the next frame and goes
    // afterwards, which is when the reference turns false. DestroyImmediate, used further down,
    // does not wait.
    Destroy(&object);
    EXPECT_TRUE(reference);
    Step();
    EXPECT_EQ(Take(), "a.update a.late a.disable a.destroy ");
    EXPECT_FALSE(reference);
}

TEST_F(ObjectTest, ATreeWakesTogetherInExecutionOrder)
{
    GameObject& parent = GameObject::Create("p");
    // Inactive before anything is added, so that parent and child both wait for the same
    // SetActive.
    parent.SetActive(false);
    parent.AddComponent<Witness>();
    GameObject& child = GameObject::Create("c", &parent.GetTransform());
    child.AddComponent<EarlyWitness>();
    EXPECT_EQ(Take(), "");
    parent.SetActive(true);
    // The child comes first because of its lower execution order, although it is deeper in the
    // tree. Each component is woken and enabled before the next one has its turn.
    EXPECT_EQ(Take(), "c.wake c.enable p.wake p.enable ");
    Step();
    EXPECT_EQ(Take(), "c.start p.start c.update p.update c.late p.late ");
    parent.SetActive(false);
    EXPECT_FALSE(child.ActiveInHierarchy());
    EXPECT_EQ(Take(), "c.disable p.disable ");
    DestroyImmediate(&parent);
    // There is no disable here, as both were disabled before. Destruction goes from the parent
    // down and not by execution order.
    EXPECT_EQ(Take(), "p.destroy c.destroy ");
}

TEST_F(ObjectTest, NothingIsDrawnBeforeItHasStarted)
{
    struct Maker : Component
    {
        void OnLateUpdate() override
        {
            // Makes its object once; otherwise each further frame would add another.
            if (!std::exchange(m_isDone, true))
                GameObject::Create("b").AddComponent<Witness>();
        }
        bool m_isDone = false;
    };
    FrameLoop::Current().Add(
        FramePhase::Update,
        []
        {
            GameObject::Create("a").AddComponent<Witness>();
            GameObject::Create("maker").AddComponent<Maker>();
        });
    FrameLoop::Current().Add(FramePhase::Draw, [this] { m_log += "draw "; });
    Step();
    // The object a is made in the Update phase: it starts in the same frame but has missed that
    // round of updates. The object b is made during the late updates and gets just its start,
    // still ahead of the drawing.
    EXPECT_EQ(Take(), "a.wake a.enable a.start a.late b.wake b.enable b.start draw ");
}

TEST_F(ObjectTest, AnErrorEndsOneCallOnly)
{
    struct Broken : Component
    {
        void OnWake() override { throw std::runtime_error("broken wake"); }
        void OnUpdate() override { throw std::runtime_error("broken update"); }
    };
    const ConsoleCapture console;
    GameObject& object = GameObject::Create("a");
    object.AddComponent<Broken>();
    object.AddComponent<Witness>();
    Step();
    EXPECT_EQ(Take(), "a.wake a.enable a.start a.update a.late ");
    // One exception from waking and one from the update. A component whose waking failed thus
    // still gets its updates, and its neighbour on the same object is not disturbed.
    EXPECT_EQ(console.Count(MessageType::Exception), 2U);
}

TEST_F(ObjectTest, AnObjectMayDestroyItselfAndOthersWhileTheyRun)
{
    struct Fuse : Component
    {
        void OnUpdate() override
        {
            // The fuse below p destroys its parent, and with it itself and the object named after;
            // the one without a parent destroys itself. Both do so in the middle of their own
            // update.
            DestroyImmediate(GetTransform().Parent() ? &GetTransform().Parent()->GetGameObject() : &GetGameObject());
            // The component has been destroyed by now, yet it must stay readable until its call
            // returns.
            EXPECT_EQ(Name(), "fuse");
        }
        // Asks for a destruction that is already under way, which must not start it again.
        void OnDisable() override { DestroyImmediate(&GetGameObject()); }
        // A component added to a dying object must not wake, so no entry of this Witness may
        // appear in the log.
        void OnDestroy() override { GetGameObject().AddComponent<Witness>(); }
    };
    GameObject& parent = GameObject::Create("p");
    GameObject::Create("fuse", &parent.GetTransform()).AddComponent<Fuse>();
    GameObject::Create("after", &parent.GetTransform()).AddComponent<Witness>();
    GameObject::Create("fuse").AddComponent<Fuse>();
    Take();
    Step();
    // All starts come before the first update, so after has started but is destroyed before its
    // own update.
    EXPECT_EQ(Take(), "after.start after.disable after.destroy ");
    Step();
    EXPECT_TRUE(SceneList::Current().Roots().empty());
    EXPECT_EQ(Take(), "");
}

TEST_F(ObjectTest, AComponentMayTakeTheRestAlongAsItGoes)
{
    struct Last : Component
    {
        void OnDestroy() override
        {
            // While Last is being destroyed, it first removes its neighbour and then the whole
            // tree that it belongs to.
            DestroyImmediate(GetComponent<Witness>());
            DestroyImmediate(&GetTransform().Root().GetGameObject());
        }
    };
    // Begins once with the component alone and once with its object. Either way the Witness must
    // be disabled and destroyed exactly once.
    for (const bool alone : {true, false})
    {
        GameObject& child = GameObject::Create("c", &GameObject::Create("p").GetTransform());
        Component& last = child.AddComponent<Last>();
        child.AddComponent<Witness>();
        Take();
        // The cast gives both branches the common type Object*.
        DestroyImmediate(alone ? static_cast<Object*>(&last) : &child);
        EXPECT_EQ(Take(), "c.disable c.destroy ");
    }

    // Each place in memory is free once.
    std::vector<Ref<GameObject>> others;
    // Had a place been given back twice, two of these objects could share it. Enough of them are
    // made to use the places freed above again.
    for (int i = 0; i < 20; ++i)
        others.emplace_back(&GameObject::Create("other"));
    Step();
    EXPECT_TRUE(std::ranges::all_of(others, [](const Ref<GameObject>& other) { return bool(other); }));
}

TEST_F(ObjectTest, LookUpsFindClassesAndInterfaces)
{
    GameObject& root = GameObject::Create("root");
    GameObject& child = GameObject::Create("child", &root.GetTransform());
    GameObject& leaf = GameObject::Create("leaf", &child.GetTransform());
    Link& low = leaf.AddComponent<Link>();
    Link& high = root.AddComponent<Link>();
    // Makes the leaf inactive within the tree too, so that low is found only where inactive
    // objects are asked for.
    child.SetActive(false);

    EXPECT_EQ(root.GetComponentInChildren<IAlarm>(), &high);
    EXPECT_EQ(child.GetComponentInChildren<IAlarm>(), nullptr);
    EXPECT_EQ(child.GetComponentInChildren<IAlarm>(true), &low);
    // The search upwards begins at the inactive child and still finds the Link on the active root.
    EXPECT_EQ(child.GetComponentInParent<Link>(), &high);
    EXPECT_EQ(FindObjects<IAlarm>().size(), 1U);
    EXPECT_EQ(FindObjects<IAlarm>(true), (std::vector<IAlarm*>{&high, &low}));
    EXPECT_TRUE(Type::Of<Link>().IsA(Type::Of<IAlarm>()));
    EXPECT_TRUE(Type::Of<EarlyWitness>().IsA(Type::Of<Component>()));
}

TEST_F(ObjectTest, ACopyRefersToItself)
{
    GameObject& original = GameObject::Create("ball");
    original.GetTransform().SetLocalPosition({1, 2, 3});
    GameObject& part = GameObject::Create("part", &original.GetTransform());
    GameObject& outside = GameObject::Create("outside");
    Link& link = original.AddComponent<Link>();
    link.m_target = &part.AddComponent<Witness>();
    // One friend inside the copied tree, one outside it and a null: the first must lead to its
    // copy, and the other two must stay as they are.
    link.m_friends = {&part, &outside, nullptr};
    link.m_number = 7;
    Take();

    // Copying a component copies its whole object with the children and returns the matching
    // component of the copy.
    const Link& copy = Instantiate(link);
    GameObject& copiedPart = copy.GetTransform().Children()[0]->GetGameObject();
    EXPECT_EQ(copy.Name(), "ball(Clone)");
    EXPECT_EQ(copy.GetTransform().Position(), Vector3(1, 2, 3));
    EXPECT_EQ(copy.m_number, 7);
    EXPECT_EQ(copy.m_target.Get(), copiedPart.GetComponent<Witness>());
    EXPECT_EQ(copy.m_friends, (std::vector<Ref<GameObject>>{&copiedPart, &outside, nullptr}));
    // Only the copied root gets "(Clone)" added to its name; the copied part keeps its own and
    // wakes at once.
    EXPECT_EQ(Take(), "part.wake part.enable ");
}

TEST_F(ObjectTest, TransformsKeepTheirPlaceWhenTheirParentChanges)
{
    Transform& parent = GameObject::Create("parent").GetTransform();
    parent.SetLocalPosition({10, 0, 0});
    parent.SetLocalRotation(AngleAxis(90, Vector3::Up));
    parent.SetLocalScale({2, 2, 2});
    struct Traveller : Component
    {
        void OnParentChanged() override { m_arrivedAt = GetTransform().Position(); }
        Vector3 m_arrivedAt;
    };
    Transform& child = GameObject::Create("child").GetTransform();
    child.SetLocalPosition({10, 0, -4});
    const auto& traveller = child.GetGameObject().AddComponent<Traveller>();

    child.SetParent(&parent);
    // By the time OnParentChanged runs, the local values are already adapted, so the component
    // sees the place that was kept.
    EXPECT_EQ(traveller.m_arrivedAt, child.Position());
    EXPECT_LT(Distance(child.Position(), {10, 0, -4}), 1e-5F);
    // The child lies 4 units along negative z from the parent. A quarter turn about the up axis
    // points the parent's x axis that way, and the scale of 2 halves the distance, which gives {2,
    // 0, 0}.
    EXPECT_LT(Distance(child.LocalPosition(), {2, 0, 0}), 1e-5F);
    // The parent would become its own descendant.
    EXPECT_THROW(parent.SetParent(&child), std::invalid_argument);

    child.ClearChanged();
    EXPECT_FALSE(child.HasChanged());
    // Moving the parent moves the child in the world, so the child counts as changed although its
    // local position is the same.
    parent.SetLocalPosition({0, 0, 0});
    EXPECT_TRUE(child.HasChanged());

    child.SetParent(nullptr, Transform::Keep::Local);
    // Keeping the local values makes {2, 0, 0} the place in the world, as no parent is left.
    EXPECT_LT(Distance(child.Position(), {2, 0, 0}), 1e-5F);
    // It returns to the end of the roots, behind the former parent at index 0.
    EXPECT_EQ(child.SiblingIndex(), 1U);
}

TEST_F(ObjectTest, RoutinesRunWithTheirComponent)
{
    struct Host : Component
    {
        static Routine Inner(std::string& log)
        {
            log += "b";
            co_yield nullptr;
            log += "c";
        }
        static Routine Outer(std::string& log)
        {
            log += "a";
            co_yield Inner(log);
            log += "d";
            co_yield 0.15F;
            log += "e";
            co_yield FramePhase::EndOfFrame;
            log += "f";
            // A text is nothing that a routine can wait for. This ends in the one exception
            // counted below.
            co_yield std::string("?");
        }
    };
    const ConsoleCapture console;
    GameObject& object = GameObject::Create("host");
    Host& host = object.AddComponent<Host>();
    const RoutineHandle routine = host.StartRoutine(Host::Outer(m_log));
    // A routine runs at once up to its first wait, and into the inner one as well.
    EXPECT_EQ(Take(), "ab");
    Step();
    // When the inner routine ends, the outer one goes on in the same frame. It then waits 0.15 s
    // from 0.1 s on, which lasts until 0.25 s: the step to 0.2 s logs nothing and the one to 0.3 s
    // logs e. The end of that same frame adds f.
    EXPECT_EQ(Take(), "cd");
    Step();
    EXPECT_EQ(Take(), "");
    Step();
    EXPECT_EQ(Take(), "ef");
    EXPECT_EQ(console.Count(MessageType::Exception), 1U);

    const RoutineHandle second = host.StartRoutine(Host::Outer(m_log));
    EXPECT_TRUE(second.IsRunning());
    // Deactivating the object ends its routines and does not merely pause them.
    object.SetActive(false);
    EXPECT_FALSE(second.IsRunning());
    Take();
    Step();
    EXPECT_EQ(Take(), "");
}

TEST_F(ObjectTest, TasksEndWithTheirComponent)
{
    struct Host : Component
    {
        Task<> Wait(std::string& log)
        {
            const auto leave = [&log](const void*) { log += "freed "; };
            // Serves as a guard that writes "freed " when the coroutine is torn down; it deletes
            // nothing. It holds this because a unique_ptr calls its deleter only for a pointer
            // that is not null.
            const std::unique_ptr<const Host, decltype(leave)> guard(this, leave);
            // This condition is never met, so only cancellation ends the wait.
            co_await Until([] { return false; });
        }
        Task<> Outer(std::string& log)
        {
            co_await Wait(log);
            log += "never ";
        }
        // It goes while a task of its own runs.
        Task<> DestroyItself(std::string& log)
        {
            co_await NextFrame();
            DestroyImmediate(this);
            // Destroying the component does not cut off the code that is running: the task goes on
            // to its next co_await and ends there.
            log += "running ";
            co_await NextFrame();
            log += "never ";
        }
        Task<> DestroyItselfWhileWaiting(std::string& log)
        {
            co_await Until(
                [&]
                {
                    // The condition destroys the component whose task is waiting for it, so the
                    // task has to last until the condition has returned.
                    DestroyImmediate(this);
                    return false;
                });
            log += "never ";
        }
    };
    const ConsoleCapture console;
    GameObject& object = GameObject::Create("host");
    Host& host = object.AddComponent<Host>();
    const CancellationToken token = host.DestroyToken();
    const Task<> outer = host.Outer(m_log);
    Step();
    EXPECT_FALSE(token.IsCancelled());
    DestroyImmediate(&object);
    // The inner task is torn down as well, although only the outer one is held here.
    EXPECT_EQ(Take(), "freed ");
    EXPECT_TRUE(token.IsCancelled());
    EXPECT_TRUE(host.DestroyToken().IsCancelled());
    EXPECT_THROW(outer.Result(), OperationCancelled);

    const Task<> running = GameObject::Create("b").AddComponent<Host>().DestroyItself(m_log);
    const Task<> waiting = GameObject::Create("c").AddComponent<Host>().DestroyItselfWhileWaiting(m_log);
    Step();
    EXPECT_EQ(Take(), "running ");
    EXPECT_THROW(running.Result(), OperationCancelled);
    EXPECT_THROW(waiting.Result(), OperationCancelled);
    // A cancelled task is no error and leaves nothing on the console.
    EXPECT_TRUE(console.Lines().empty());
}

TEST_F(ObjectTest, SubscriptionsEndWithTheirComponent)
{
    Event<int> lasting;
    // Optional, so that this event can be destroyed before its listener. The listener's own end
    // must then not reach for it.
    std::optional<Event<>> passing(std::in_place);
    GameObject& object = GameObject::Create("a");
    auto& listener = object.AddComponent<Witness>();
    listener.Listen(lasting, [&](int value) { m_log += std::to_string(value) + " "; });
    listener.Listen(*passing, [&] { m_log += "passing "; });
    Take();

    lasting.Raise(1);
    passing->Raise();
    passing.reset();
    object.SetActive(false);
    lasting.Raise(2);
    // A subscription hangs on the life of the component and not on its being active: the 2 still
    // arrives after the disabling.
    EXPECT_EQ(Take(), "1 passing a.disable 2 ");

    DestroyImmediate(&listener);
    EXPECT_TRUE(lasting.Empty());
}

// A pool takes a row back as its list goes, a manager unloads its own scene.
TEST_F(ObjectTest, WhatLeavesADyingTreeInTimeLivesOn)
{
    // Moves m_moved below m_target at one of two moments: 'd' while the dying list is being
    // disabled, 'x' while it is being destroyed.
    struct Mover : Component
    {
        void OnDisable() override { Move(m_movesAt == 'd'); }
        void OnDestroy() override { Move(m_movesAt == 'x'); }
        void Move(bool now)
        {
            if (now)
                m_moved->SetParent(m_target);
        }
        char m_movesAt = 'd';
        Transform* m_moved = nullptr;
        Transform* m_target = nullptr;
    };
    Transform& pool = GameObject::Create("pool").GetTransform();
    for (const char movesAt : {'d', 'x'})
    {
        GameObject& list = GameObject::Create("list");
        Mover& mover = list.AddComponent<Mover>();
        GameObject& row = GameObject::Create("row", &list.GetTransform());
        GameObject::Create("part", &row.GetTransform()).AddComponent<Witness>();
        mover.m_movesAt = movesAt;
        mover.m_moved = &row.GetTransform();
        mover.m_target = &pool;
        const Ref<GameObject> stays = &row;
        Take();
        DestroyImmediate(&list);
        // What leaves during OnDisable survives; by OnDestroy it is too late, and the row goes
        // together with its list.
        EXPECT_EQ(bool(stays), movesAt == 'd');
        EXPECT_EQ(Take(), movesAt == 'd' ? "" : "part.disable part.destroy ");
        // One child after either round: the row saved in the first, with none added by the second.
        EXPECT_EQ(pool.Children().size(), 1U);
    }
    Step();
    // The saved part was never disabled, and its start was still due, since no frame had run until
    // now.
    EXPECT_EQ(Take(), "part.start part.update part.late ");
    DestroyImmediate(&pool.GetGameObject());
    EXPECT_EQ(Take(), "part.disable part.destroy ");
}

TEST_F(ObjectTest, ARootMayRemoveItsSceneAsItGoes)
{
    struct Unloader : Component
    {
        // Removes the scene while the destruction of one of its roots is still under way.
        void OnDestroy() override { SceneList::Current().Remove(*m_scene); }
        Scene* m_scene = nullptr;
    };
    Scene& scene = SceneList::Current().Add("extra", "");
    // New objects go to the active scene, so that other and root both belong to the one that will
    // be removed.
    SceneList::Current().SetActive(scene);
    const Ref<GameObject> other = &GameObject::Create("other");
    GameObject& root = GameObject::Create("root");
    root.AddComponent<Unloader>().m_scene = &scene;
    DestroyImmediate(&root);
    // It went with its scene, although only root was destroyed directly.
    EXPECT_FALSE(other);
    EXPECT_EQ(SceneList::Current().Scenes().size(), 1U);
}
