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
               public IStatePopHandler
{
public:
    bool m_isBroken = false;

    void OnLoad() override { Recorder::Log() += "load " + Name() + ", "; }
    Engine::Task<> OnUnload() override { return Note("unload"); }
    Engine::Task<> OnPush(FlowContext&) override { return Note("push"); }
    Engine::Task<> OnEnter(FlowContext&) override { return Note("enter"); }
    Engine::Task<> OnExit(FlowContext&) override { return Note("exit"); }
    Engine::Task<> OnPop(FlowContext&) override { return Note("pop"); }

    static void Describe(Engine::TypeBuilder<Screen>& type)
    {
        type.Base<Engine::Component>();
        type.Field<&Screen::m_isBroken>("m_isBroken");
    }

private:
    Engine::Task<> Note(std::string_view step)
    {
        Recorder::Log() += std::string(step) + " " + Name() + ", ";
        if (m_isBroken && step != "unload")
            throw std::runtime_error("broken");
        co_return;
    }
};

namespace
{

const Engine::RegisteredType<Screen> s_screen;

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

} // namespace FlowTesting
