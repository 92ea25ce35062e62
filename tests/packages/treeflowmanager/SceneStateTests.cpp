#include "engine/objects/Values.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"
#include "packages/treeflowmanager/behaviours/SceneStateBehaviour.h"
#include "tests/packages/treeflowmanager/FlowTest.h"

namespace FlowTesting
{

using namespace Flow;

// Stands in a scene, and writes down what it is told.
class Screen : public Engine::Component,
               public IStateLoadHandler,
               public IStateUnloadHandler,
               public IStatePushHandler,
               public IStateEnterHandler,
               public IStateExitHandler,
               public IStatePopHandler,
               public ISelfTriggerHandler,
               public IFlowCompleteHandler
{
public:
    bool m_isBroken = false;
    // The one step that fails, whatever the screen.
    static std::string& Failure();

    void OnLoad() override
    {
        Recorder::Log() += "load " + Name() + ", ";
        Fail("load");
    }
    Engine::Task<> OnUnload() override { return Note("unload"); }
    Engine::Task<> OnPush(FlowContext&) override { return Note("push"); }
    Engine::Task<> OnEnter(FlowContext&) override { return Note("enter"); }
    Engine::Task<> OnExit(FlowContext&) override { return Note("exit"); }
    Engine::Task<> OnPop(FlowContext&) override { return Note("pop"); }
    Engine::Task<> OnTriggerToSelf(FlowContext&) override { return Note("self"); }
    void OnFlowComplete(FlowContext&) override { Fail("complete"); }

    static void Describe(Engine::TypeBuilder<Screen>& type)
    {
        type.Base<Engine::Component>();
        type.Fields<&Screen::m_isBroken>();
    }

private:
    Engine::Task<> Note(std::string_view step)
    {
        Recorder::Log() += std::string(step) + " " + Name() + ", ";
        if (m_isBroken && step != "unload")
            throw std::runtime_error("broken");
        Fail(step);
        co_return;
    }
    static void Fail(std::string_view step)
    {
        if (step == Failure())
            throw std::runtime_error("failing to " + Failure());
    }
};

namespace
{

const Engine::RegisteredType<Screen> s_screen;
const Engine::ApplicationState<std::string> s_failure;

constexpr const char* Game =
    R"({"objects": [{"name": "Game", "components": [{"type": "Flow::FlowMachine", "LoadingSceneKVP": [
        {"Name": "Wait", "ScenePath": {"m_platformSceneList": [{"ScenePath": {"m_scenePath": "Scenes/Wait"}}]}}]}],
    "children": [{"name": "Menu", "components": [
        {"type": "Flow::FlowState", "m_triggers": [{"m_name": "Shop"}, {"m_name": "Broken"}, {"m_name": "Lost"}]},
        {"type": "Flow::PhaseStateBehaviour", "m_loadableStates": ["#1"]}],
     "children": [
        {"name": "Shop", "components": [{"id": 1, "type": "Flow::FlowState", "m_triggers": [{"m_name": "Back", "m_targetState": "Menu"},
                                                                                  {"m_name": "Coins"}]},
                                        {"type": "Flow::SceneStateBehaviour", "m_setActive": true, "m_targetScene":
                                         {"m_platformSceneList": [{"PlatformFlag": 2, "ScenePath": {"m_scenePath": "Scenes/No"}},
                                                                  {"ScenePath": {"m_scenePath": "Scenes/Shop"}}]}}],
         "children": [{"name": "Coins", "components": [{"type": "Flow::FlowState"},
                                                       {"type": "Flow::ObjectStateBehaviour", "m_objectPath": "B/Coins"}]}]},
        {"name": "Broken", "components": [{"type": "Flow::FlowState"}, {"type": "Flow::SceneStateBehaviour", "m_targetScene":
                                          {"m_platformSceneList": [{"ScenePath": {"m_scenePath": "Scenes/Broken"}}]}}]},
        {"name": "Lost", "components": [{"type": "Flow::FlowState"}, {"type": "Flow::SceneStateBehaviour", "m_targetScene":
                                        {"m_platformSceneList": [{"ScenePath": {"m_scenePath": "Scenes/Lost"}}]}}]}]}
]}]})";

class SceneStateTest : public FlowTest
{
protected:
    SceneStateTest()
        : FlowTest(
              {{"Game.json", Game},
               {"Scenes/Wait.json", R"({"objects": [{"name": "W", "components": [{"type": "FlowTesting::Screen"}]}]})"},
               {"Scenes/Shop.json", R"({"objects": [
                   {"name": "A", "components": [{"type": "FlowTesting::Screen"}]},
                   {"name": "B", "children": [{"name": "Tabs"}]},
                   {"name": "B", "components": [{"type": "FlowTesting::Screen"}],
                    "children": [{"name": "Coins", "components": [{"type": "FlowTesting::Screen"}]}]}]})"},
               {"Scenes/Broken.json",
                R"({"objects": [{"name": "X", "components": [{"type": "FlowTesting::Screen", "m_isBroken": true}]}]})"}})
    {
    }

    FlowMachine& m_machine = *Engine::Assets::Current().Load<FlowMachine>("Game");
};

} // namespace

std::string& Screen::Failure()
{
    return *s_failure;
}

TEST_F(SceneStateTest, HandsTheStepsToItsScene)
{
    TestFlowManager& flow = Start(m_machine, "Wait");
    const Engine::SceneList& scenes = Engine::SceneList::Current();
    EXPECT_TRUE(scenes.Find("Shop")); // The phase has loaded it ahead.
    EXPECT_FALSE(scenes.Find("Wait"));
    EXPECT_EQ(Fire(flow, "Shop"), "push A, push B, enter A, enter B, ");
    EXPECT_EQ(scenes.Active().Name(), "Shop");
    EXPECT_EQ(Fire(flow, "Coins"), "exit B, exit A, push Coins, enter Coins, ");
    flow.Trigger("Back", true);
    EXPECT_EQ(Rest(flow), "push W, exit Coins, pop Coins, pop B, pop A, pop W, ");
    EXPECT_TRUE(scenes.Find("Shop"));
}

TEST_F(SceneStateTest, ABrokenScreenDoesNotStay)
{
    TestFlowManager& flow = Start(m_machine);
    EXPECT_EQ(Fire(flow, "Broken"), "load X, push X, pop X, unload X, ");
    EXPECT_FALSE(Engine::SceneList::Current().Find("Broken"));
    EXPECT_EQ(Fire(flow, "Lost"), "");
    EXPECT_EQ(flow.ActiveState()->Name(), "Menu");
}

// Around a shop and back behind a loading screen, while one kind of handler fails each time.
TEST_F(SceneStateTest, NoFailureLeavesTheFlowStuck)
{
    TestFlowManager& flow = Start(m_machine, "Wait");
    const auto fail = [](auto&&...) { throw std::runtime_error("failing"); };
    const auto during = [&](auto& event)
    {
        return [&, id = Engine::HandlerId()](bool fails) mutable
        {
            if (fails)
                id = event.Add(fail);
            else
                event.Remove(id);
        };
    };
    std::vector<std::pair<std::string, std::function<void(bool)>>> failures{
        {"transition state", during(flow.OnTransitionStateChanged())},
        {"transition begin", during(flow.OnTransitionBegin())},
        {"transition completed", during(flow.OnTransitionCompleted())},
        {"state change start", during(flow.OnStateChangeStart())},
        {"target state", during(flow.OnTargetStateEnter())},
        {"state change end", during(flow.OnStateChangeEnd())}};
    for (const std::string step : {"load", "unload", "push", "pop", "enter", "exit", "self", "complete"})
        failures.emplace_back(step, [step](bool fails) { Screen::Failure() = fails ? step : ""; });

    const auto walk = [&]
    {
        for (const std::string trigger : {"Shop", "Shop", "Coins", "Broken", "Shop", "Back"})
        {
            flow.Trigger(trigger, true);
            Rest(flow);
        }
    };
    for (const auto& [name, set] : failures)
    {
        SCOPED_TRACE(name);
        m_console.Clear();
        set(true);
        walk();
        EXPECT_FALSE(Engine::SceneList::Current().Find("Wait"));
        EXPECT_FALSE(Engine::SceneList::Current().Find("Broken"));
        EXPECT_GT(m_console.Count(Engine::MessageType::Error) + m_console.Count(Engine::MessageType::Exception), 0);
        set(false);
        walk();
        ASSERT_EQ(flow.ActiveState()->Name(), "Menu");
        EXPECT_EQ(Fire(flow, "Shop"), "push A, push B, enter A, enter B, ");
        EXPECT_EQ(Fire(flow, "Back"), "exit B, exit A, pop B, pop A, ");
    }
}

} // namespace FlowTesting
