#include "engine/objects/Transform.h"
#include "tests/packages/treeflowmanager/FlowTest.h"

#include <random>

namespace FlowTesting
{

namespace
{

using Flow::FlowDynamicState;
using Flow::FlowMachine;
using Flow::FlowState;
using Flow::UserData;

constexpr const char* Game =
    R"({"objects": [{"name": "Game", "components": [{"type": "Flow::FlowMachine"}], "children": [
    {"name": "Root", "components": [{"type": "Flow::FlowState", "m_triggers": [
            {"m_name": "Menu"}, {"m_name": "Coins"}, {"m_name": "News"}, {"m_name": "Shop", "m_targetState": "LastShop"},
            {"m_name": "Ask", "m_forceNestedDynamicState": true}, {"m_name": "Lost", "m_targetState": "Nowhere"}]}],
     "children": [
        {"name": "Menu", "components": [{"type": "Flow::FlowState", "m_triggers": [{"m_name": "Stay", "m_targetState": "Menu"}]},
                                        {"type": "FlowTesting::Recorder"}]},
        {"name": "LastShop", "components": [{"type": "Flow::FlowHistoryState"}, {"type": "FlowTesting::Recorder"}],
         "children": [
            {"name": "Coins", "components": [{"type": "Flow::FlowState", "m_triggers": [
                {"m_name": "Back", "m_targetState": "Menu"}, {"m_name": "Gems"}]}, {"type": "FlowTesting::Recorder"}]},
            {"name": "Gems", "components": [{"type": "Flow::FlowState"}, {"type": "FlowTesting::Recorder"}]}]}]},
    {"name": "News", "components": [{"type": "Flow::FlowDynamicState", "m_triggers": [{"m_name": "Back", "m_triggerParent": true}]},
                                    {"type": "FlowTesting::Recorder"}]},
    {"name": "Ask", "components": [{"type": "Flow::FlowDynamicState", "m_triggers": [{"m_name": "Back", "m_triggerParent": true}]},
                                   {"type": "FlowTesting::Recorder"}]}
]}]})";

class FlowManagerTest : public FlowTest
{
protected:
    FlowManagerTest() : FlowTest({{"Game.json", Game}}) {}

    FlowMachine& m_machine = *Engine::Assets::Current().Load<FlowMachine>("Game");
    Recorder& Of(std::string_view state) { return *m_machine.FindState(state)->GetComponent<Recorder>(); }
};

} // namespace

TEST_F(FlowManagerTest, LeadsAlongTheTriggers)
{
    TestFlowManager& flow = Start(m_machine);
    const std::pair<const char*, const char*> ways[] = {
        {"Stay", "self Menu, done "},
        {"Coins", "exit Menu, pop Menu, push LastShop, push Coins, enter Coins, done "},
        {"Gems", "exit Coins, pop Coins, push Gems, enter Gems, done "},
        {"Menu", "exit Gems, pop Gems, pop LastShop, push Menu, enter Menu, done "},
        {"Shop", "exit Menu, pop Menu, push LastShop, push Gems, enter Gems, done "},
        {"News", "exit Gems, push News, enter News, done "}, // On top of what shows.
        {"Ask", "exit News, push Ask, enter Ask, done "},
        {"Back", "exit Ask, pop Ask, enter News, done "},
        {"Back", "exit News, pop News, enter Gems, done "},
        {"Ask", "exit Gems, push Ask, enter Ask, done "},
        {"News", "exit Ask, pop Ask, push News, enter News, done "}, // In its place.
        {"Menu", "exit News, pop News, pop Gems, pop LastShop, push Menu, enter Menu, done "},
        {"Lost", ""},
        {"Back", ""}};
    for (const auto& [trigger, steps] : ways)
        EXPECT_EQ(Fire(flow, trigger), steps) << trigger;
    EXPECT_TRUE(m_console.Contains("Cannot find trigger Back from state Menu!"));

    Fire(flow, "Coins");
    flow.Restart();
    EXPECT_EQ(Rest(flow), "exit Coins, pop Coins, pop LastShop, push Menu, enter Menu, done ");
}

TEST_F(FlowManagerTest, TriggersWaitForTheirTurn)
{
    TestFlowManager& flow = Start(m_machine);
    std::string data;
    const auto note = [&data](const Flow::FlowContext& context)
    {
        const auto* text = context.UserDataOrNull<std::string>();
        data += context.TargetActiveState()->Name() + (text ? "(" + *text + ") " : " ");
    };
    flow.OnStateChangeEnd().Add(note);
    flow.TriggerWithContext("Coins", "sale");
    EXPECT_FALSE(flow.Trigger("Gems"));
    flow.ReliableTriggerWithContext("Gems", "new");
    flow.ReliableTrigger("News");
    EXPECT_EQ(flow.ActiveState()->Name(), "Menu");
    Rest(flow);
    EXPECT_EQ(data, "Coins(sale) Gems(new) News ");

    // One that leads nowhere takes the rest with it, and its data reaches nobody else.
    EXPECT_TRUE(flow.ChainTriggers({{"Back"}, {"Lost", UserData("lost")}, {"Menu"}}));
    Rest(flow);
    EXPECT_EQ(flow.ActiveState()->Name(), "Gems");
    EXPECT_FALSE(flow.TriggerWithContext("Lost", "lost"));
    data.clear();
    Fire(flow, "Menu");
    EXPECT_EQ(data, "Menu ");
}

TEST_F(FlowManagerTest, AStateMayLeadElsewhere)
{
    TestFlowManager& flow = Start(m_machine);
    Recorder& coins = Of("Coins");
    coins.m_interrupt = "Gems";
    coins.m_failure = "push Coins";
    flow.Trigger("Coins");
    flow.ReliableTrigger("Menu"); // Forgotten.
    EXPECT_EQ(Rest(flow), "exit Menu, pop Menu, push LastShop, push Coins, pop Coins, push Gems, enter Gems, done ");
    coins.m_failure = "enter Coins";
    Fire(flow, "Menu");
    EXPECT_EQ(
        Fire(flow, "Coins"), "exit Menu, pop Menu, push LastShop, push Coins, enter Coins, exit Coins, pop Coins, push "
                             "Gems, enter Gems, done ");
}

TEST_F(FlowManagerTest, AFailureLeadsBack)
{
    TestFlowManager& flow = Start(m_machine);
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"push Coins",
         "exit Menu, pop Menu, push LastShop, push Coins, pop Coins, pop LastShop, push Menu, enter Menu, done ",
         "Menu"},
        {"enter News", "exit Menu, push News, enter News, exit News, pop News, enter Menu, done ", "Menu"},
        {"exit Menu", "exit Menu, push News, enter News, done ", "News"},
        {"pop News", "exit News, pop News, enter Menu, done ", "Menu"}};
    for (const auto& [failure, steps, rests] : cases)
    {
        const std::string state(std::string_view(failure).substr(std::string_view(failure).find(' ') + 1));
        Of(state).m_failure = failure;
        const bool leavesState = flow.ActiveState()->Name() == state;
        EXPECT_EQ(Fire(flow, !leavesState ? state : state == "Menu" ? "News" : "Back"), steps) << failure;
        EXPECT_EQ(flow.ActiveState()->Name(), rests);
        Of(state).m_failure.clear();
    }
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 4U);
}

// Random trees, with popups, triggers and failures anywhere. What is pushed is always one line from the root to the
// state that was entered last.
TEST_F(FlowManagerTest, KeepsItsStatesInOrder)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    std::mt19937 random(seed);
    const auto pick = [&random](std::size_t count) { return std::size_t(random() % count); };

    for (int round = 0; round < 20; ++round)
    {
        Engine::GameObject& root = Engine::GameObject::CreateDetached("Machine");
        auto& machine = root.AddComponent<FlowMachine>();
        std::vector<FlowState*> states;
        for (int i = 0; i < 12; ++i)
        {
            const bool isRoot = i == 0 || (i > 4 && pick(3) == 0);
            Engine::GameObject& parent = isRoot ? root : states[pick(states.size())]->GetGameObject();
            Engine::GameObject& object = Engine::GameObject::CreateDetached(i == 0 ? "Menu" : std::to_string(i));
            object.Place(parent.GetTransform());
            states.push_back(
                i > 0 && isRoot ? &object.AddComponent<FlowDynamicState>() : &object.AddComponent<FlowState>());
            object.AddComponent<Recorder>();
        }
        for (FlowState* state : states)
            for (std::size_t i = pick(4); i > 0; --i)
                state->m_triggers.push_back(
                    {std::to_string(pick(6)), states[pick(states.size())]->Name(), pick(5) == 0, pick(2) == 0});

        TestFlowManager& flow = Start(machine);
        std::vector<std::string> pushed{"Menu"};
        for (int i = 0; i < 60; ++i)
        {
            Recorder& failing = *states[1 + pick(states.size() - 1)]->GetComponent<Recorder>();
            failing.m_failure = std::array{"push ", "enter ", "exit ", "pop "}[pick(4)] + failing.Name();
            failing.m_interrupt = pick(4) == 0 ? "0" : "";
            for (std::size_t count = 1 + pick(3); count > 0; --count)
                flow.ReliableTrigger(std::to_string(pick(6)));
            const std::string steps = Rest(flow);
            failing.m_failure.clear();

            std::istringstream words(steps);
            std::string step, name, entered;
            while (words >> step && step != "done")
            {
                words >> name;
                name.pop_back();
                if (step == "push")
                    pushed.push_back(name);
                else if (step == "pop")
                {
                    ASSERT_EQ(pushed.back(), name) << steps;
                    pushed.pop_back();
                }
            }
            std::vector<std::string> line;
            for (const FlowState* state = flow.ActiveState(); state; state = state->Parent())
                line.insert(line.begin(), state->Name());
            ASSERT_EQ(pushed, line) << steps;
        }
        Engine::DestroyImmediate(&flow.GetGameObject());
    }
}

} // namespace FlowTesting
