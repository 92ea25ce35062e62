/*
 * Plays clips and a state machine, both given as JSON in memory, on an object with a child, and
 * compares the driven values with sums done by hand. The fixture owns a virtual clock and an
 * application; Step moves both by tenths of a second, and the clips write into Actor's fields and
 * call its Note, which keeps a log. AddWith gives a component the fields that a scene file would
 * give it.
 */
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/canvas/CanvasGroup.h"

#include <gtest/gtest.h>

namespace Engine
{

// Has fields to be driven, and takes what the clips call.
class Actor : public Component
{
public:
    // The count shows whether a sample really wrote something.
    void OnAnimationApplied() override { ++m_timesTold; }
    void Note(std::string_view text) { m_log += std::string(text) + " "; }
    // Clips name their fields and methods in text, so what is not described here cannot be driven
    // or called by them.
    static void Describe(TypeBuilder<Actor>& type)
    {
        type.Base<Component>();
        type.Fields<&Actor::m_progress, &Actor::m_isOpen>();
        type.Method<&Actor::Note>("Note");
    }

    float m_progress = 0;
    bool m_isOpen = false;
    int m_timesTold = 0;
    std::string m_log;
};

namespace
{

const RegisteredType<Actor> s_actor;

// The slopes match the straight line between the keys, so after t seconds m_progress is 10 t and
// the part's scale.y is 1 + t. Curves with a path drive the child of that name, the others the
// object itself. Events lie at both ends and in the middle.
constexpr const char* MoveClip =
    R"({"asset": {"type": "Engine::AnimationClip", "name": "move", "m_length": 1, "m_curves": [
    {"type": "Engine::Actor", "field": "m_progress",
     "curve": {"keys": [{"time": 0, "value": 0, "outSlope": 10}, {"time": 1, "value": 10, "inSlope": 10}]}},
    {"type": "Engine::Actor", "field": "m_isOpen", "curve": {"keys": [{"time": 0.45, "value": 0}, {"time": 0.5, "value": 1}]}},
    {"path": "part", "type": "Engine::Transform", "field": "scale.y",
     "curve": {"keys": [{"time": 0, "value": 1, "outSlope": 1}, {"time": 1, "value": 2, "inSlope": 1}]}},
    {"path": "part", "field": "active", "curve": {"keys": [{"time": 0, "value": 1, "outSlope": -1}, {"time": 1, "value": 0, "inSlope": -1}]}}],
    "m_events": [{"time": 0, "method": "Note", "text": "start"}, {"time": 0.5, "method": "Note", "text": "middle"},
                 {"time": 1, "method": "Note", "text": "end"}]}})";

class AnimatorTest : public testing::Test
{
protected:
    static std::map<std::string, std::string, std::less<>> Files()
    {
        // The same clip but for the loop flag, put in before its length.
        std::string loop = MoveClip;
        loop.insert(loop.find("\"m_length\""), "\"m_loops\": true, ");
        return {
            {"move.json", MoveClip},
            {"loop.json", loop},
            {"controller.json",
             R"({"asset": {"type": "Engine::AnimatorController", "m_triggers": ["Flash"], "m_states": [
                {"name": "Idle", "transitions": [{"to": "In", "conditions": [{"parameter": "Loading"}]}]},
                {"name": "In", "clip": "move", "speed": 2, "transitions": [
                    {"to": "Out", "exitTime": 1, "conditions": [{"parameter": "Loading", "mode": "IfNot"}]}]},
                {"name": "Out"}],
                "m_fromAnyState": [{"to": "Idle", "conditions": [{"parameter": "Flash"}]}]}})"}};
    }
    void Step(int frames = 1)
    {
        for (int i = 0; i < frames; ++i)
        {
            m_clock->Advance(std::chrono::milliseconds(100));
            m_application.Step();
        }
    }

    // The order of these members counts: the application takes the clock, and the objects are
    // created in the context that m_current has made current.
    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock, .m_assets = std::make_shared<MemorySource>(Files())}};
    Context::Scope m_current{m_application.GetContext()};
    GameObject& m_object = GameObject::Create("object");
    GameObject& m_part = GameObject::Create("part", &m_object.GetTransform());
    Actor& m_actor = m_object.AddComponent<Actor>();
};

// Loads a scratch object from text, copies its component's fields to one added to the real object,
// and destroys the scratch. The fields arrive only after AddComponent has returned. They must not
// be empty, since a comma is written before them.
template<class T>
T& AddWith(GameObject& object, const std::string& fields)
{
    // As a scene would.
    const std::string text = R"({"objects": [{"name": "x", "components": [{"type": ")" +
                             std::string(Type::Of<T>().Name()) + "\", " + fields + "}]}]}";
    ObjectFile::Contents contents;
    ObjectFile("scene", text).Load(contents);
    T& added = object.AddComponent<T>();
    Type::Of<T>().CopyFields(&added, contents.m_roots[0]->template GetComponent<T>());
    DestroyImmediate(contents.m_roots[0]);
    return added;
}

} // namespace

TEST_F(AnimatorTest, ClipsDriveFieldsAndCallMethods)
{
    auto& animation = AddWith<Animation>(m_object, R"("m_clips": ["move", "loop"])");
    EXPECT_FALSE(animation.Play("none"));
    ASSERT_TRUE(animation.Play("move"));
    // 0.4 s: progress 10 * 0.4 = 4 and scale 1 + 0.4. The step to open lies between 0.45 and 0.5,
    // still ahead, and the part's 1 - 0.4 = 0.6 counts as active.
    Step(4);
    EXPECT_NEAR(m_actor.m_progress, 4, 1e-3F);
    EXPECT_FALSE(m_actor.m_isOpen);
    EXPECT_NEAR(m_part.GetTransform().LocalScale().y, 1.4F, 1e-3F);
    EXPECT_TRUE(m_part.ActiveSelf());
    EXPECT_EQ(m_actor.m_log, "start ");
    // 1.4 s in all, past the end: the clip stops, the last values stay, and the two events passed
    // on the way are called once each.
    Step(10);
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_EQ(m_actor.m_progress, 10);
    EXPECT_FALSE(m_part.ActiveSelf());
    EXPECT_EQ(std::exchange(m_actor.m_log, ""), "start middle end ");

    // Sampling sets the fields for 0.25 s but calls no events.
    animation.Sample("move", 0.25F);
    EXPECT_NEAR(m_actor.m_progress, 2.5F, 1e-3F);
    EXPECT_EQ(m_actor.m_log, "");
    const int told = m_actor.m_timesTold;
    // The same time again changes nothing, so the actor is not told.
    animation.Sample("move", 0.25F);
    EXPECT_EQ(m_actor.m_timesTold, told);
}

TEST_F(AnimatorTest, LoopsCallTheirEventsEachTime)
{
    auto& animation = AddWith<Animation>(m_object, R"("m_clips": ["loop"])");
    animation.Play();
    m_clock->Advance(std::chrono::milliseconds(250));
    m_application.Step();
    // With the step above, eight quarters make 2 s: two full rounds and the start of a third. At
    // each turn "end" comes before the next "start".
    for (int i = 0; i < 7; ++i)
    {
        m_clock->Advance(std::chrono::milliseconds(250));
        m_application.Step();
    }
    EXPECT_TRUE(animation.IsPlaying());
    EXPECT_EQ(m_actor.m_log, "start middle end start middle end start ");
}

TEST_F(AnimatorTest, ParametersLeadFromStateToState)
{
    auto& animator = AddWith<Animator>(m_object, R"("m_controller": "controller")");
    animator.OnEnable(); // The controller came after it woke.
    Step();
    EXPECT_EQ(animator.CurrentState(), "Idle");
    animator.SetBool("Loading", true);
    // The first step already counts in the new state: 2 steps * 0.1 s * speed 2 = 0.4 of a clip
    // one second long.
    Step(2);
    EXPECT_EQ(animator.CurrentState(), "In");
    EXPECT_NEAR(animator.CurrentStateNormalisedTime(), 0.4F, 1e-3F);
    animator.SetBool("Loading", false);
    // Now at 0.8. The condition holds, but the exit time of 1 keeps the state until the steps
    // after these.
    Step(2);
    EXPECT_EQ(animator.CurrentState(), "In");
    Step(2);
    EXPECT_EQ(animator.CurrentState(), "Out");

    animator.SetTrigger("Flash");
    Step();
    EXPECT_EQ(animator.CurrentState(), "Idle");
    // Taking the transition used the trigger up.
    EXPECT_EQ(animator.GetFloat("Flash"), 0);
}

} // namespace Engine
