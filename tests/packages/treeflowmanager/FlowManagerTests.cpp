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

// The first one is the root of the screens, "Menu"; the others have numbers, and some are roots of popups. Their
// triggers lead anywhere.
std::vector<FlowState*> MakeRandomStates(std::mt19937& random)
{
    const auto pick = [&random](std::size_t count) { return std::size_t(random() % count); };
    Engine::GameObject& machine = Engine::GameObject::CreateDetached("Machine");
    machine.AddComponent<FlowMachine>();
    std::vector<FlowState*> states;
    for (int i = 0; i < 12; ++i)
    {
        const bool isRoot = i == 0 || (i > 4 && pick(3) == 0);
        Engine::GameObject& parent = isRoot ? machine : states[pick(states.size())]->GetGameObject();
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
    return states;
}

FlowMachine& MachineOf(const std::vector<FlowState*>& states)
{
    return *states.front()->GetGameObject().Parent()->GetComponent<FlowMachine>();
}

// The rules of triggers once more, on plain data.
class Model
{
public:
    explicit Model(const std::vector<FlowState*>& states)
    {
        for (const FlowState* state : states)
        {
            const auto* parent = state->GetGameObject().Parent()->GetComponent<FlowState>();
            const auto above = std::ranges::find(states, parent);
            m_nodes.push_back(
                {state->Name(), above == states.end() ? None : int(above - states.begin()), state->m_triggers,
                 dynamic_cast<const FlowDynamicState*>(state) != nullptr});
        }
    }

    // What the states write down.
    std::string Fire(const std::string& name)
    {
        int owner = m_active;
        const Flow::FlowTrigger* trigger = nullptr;
        while (owner != None && !(trigger = Find(owner, name)))
            owner = m_nodes[owner].m_above;
        const int target = !trigger                   ? None
                           : trigger->m_triggerParent ? m_nodes[owner].m_above
                                                      : Find(trigger->m_targetState);
        if (target == None)
            return {};
        if (target == m_active)
            return "self " + m_nodes[target].m_name + ", done ";

        int base = owner; // What stays.
        const bool opensPopup = m_nodes[WayUp(target).back()].m_isPopup;
        if (opensPopup)
            base = trigger->m_forceNestedDynamicState || IsWithin(owner, m_active) ? m_active : FindPlace(owner);
        std::vector<int> pushed = WayUp(target);
        if (!opensPopup)
            while (std::ranges::count(pushed, base) == 0)
                base = m_nodes[base].m_above;
        pushed.erase(std::ranges::find(pushed, base), pushed.end());

        std::string steps = "exit " + m_nodes[m_active].m_name + ", ";
        for (const int state : WayUp(m_active))
        {
            if (state == base)
                break;
            steps += "pop " + m_nodes[state].m_name + ", ";
            if (m_nodes[state].m_isPopup)
                m_nodes[state].m_above = None;
        }
        for (const int state : pushed | std::views::reverse)
        {
            steps += "push " + m_nodes[state].m_name + ", ";
            if (m_nodes[state].m_isPopup)
                m_nodes[state].m_above = base;
            base = state;
        }
        m_active = target;
        return steps + "enter " + m_nodes[target].m_name + ", done ";
    }

private:
    static constexpr int None = -1;
    struct Node
    {
        std::string m_name;
        int m_above; // Of a popup, what it is open on.
        std::vector<Flow::FlowTrigger> m_triggers;
        bool m_isPopup;
    };

    int Find(const std::string& name) const
    {
        return int(std::ranges::find(m_nodes, name, &Node::m_name) - m_nodes.begin());
    }
    const Flow::FlowTrigger* Find(int state, const std::string& trigger) const
    {
        const auto& triggers = m_nodes[state].m_triggers;
        const auto found = std::ranges::find(triggers, trigger, &Flow::FlowTrigger::m_name);
        return found == triggers.end() ? nullptr : &*found;
    }
    std::vector<int> WayUp(int state) const
    {
        std::vector<int> way;
        for (; state != None; state = m_nodes[state].m_above)
            way.push_back(state);
        return way;
    }
    // Up from a state, without leaving the popup that it is in.
    bool IsWithin(int owner, int state) const
    {
        for (const int above : WayUp(state))
            if (above == owner || m_nodes[above].m_isPopup)
                return above == owner;
        return false;
    }
    // A popup takes the place of the one that is open where the trigger's owner shows.
    int FindPlace(int owner) const
    {
        for (const int state : WayUp(m_active))
            if (const int below = m_nodes[state].m_above; m_nodes[state].m_isPopup && IsWithin(owner, below))
                return below;
        return owner;
    }

    std::vector<Node> m_nodes;
    int m_active = 0;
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

TEST_F(FlowManagerTest, WalksThroughItsStatesBothWays)
{
    std::vector<FlowState*> there, back;
    m_machine.RootState()->WalkDepthFirst([&](FlowState& state, int) { return there.push_back(&state), true; });
    m_machine.RootState()->WalkDepthFirstReverse([&](FlowState& state, int) { return back.push_back(&state), true; });
    EXPECT_GT(there.size(), 3U);
    EXPECT_EQ(there, std::vector(back.rbegin(), back.rend()));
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

    // Also those that come at the very end, when a loading screen goes.
    bool isLate = false;
    flow.OnTransitionCompleted().Add(
        [&]
        {
            if (!std::exchange(isLate, true))
                flow.ReliableTrigger("Gems");
        });
    Fire(flow, "Coins");
    EXPECT_EQ(flow.ActiveState()->Name(), "Gems");
    Fire(flow, "News");

    // Who closes a popup that is still opening means that one.
    data.clear();
    flow.Trigger("Ask");
    flow.ReliableTrigger("Coins");
    flow.TriggerNext({"Back"});
    Rest(flow);
    EXPECT_EQ(data, "Ask News Coins ");
    Fire(flow, "Gems");
    Fire(flow, "News");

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

    // When there is no way back, to the initial state rather than to one that only holds others.
    Fire(flow, "Coins");
    Of("Coins").m_failure = "push Coins";
    Of("Gems").m_failure = "push Gems";
    EXPECT_EQ(
        Fire(flow, "Gems"), "exit Coins, pop Coins, push Gems, pop Gems, push Coins, pop Coins, pop LastShop, push "
                            "Menu, enter Menu, done ");
}

TEST_F(FlowManagerTest, TriggersLeadWhereTheRulesSay)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    std::mt19937 random(seed);
    for (int round = 0; round < 50; ++round)
    {
        const std::vector<FlowState*> states = MakeRandomStates(random);
        Model model(states);
        TestFlowManager& flow = Start(MachineOf(states));
        for (int i = 0; i < 40; ++i)
        {
            const std::string trigger = std::to_string(random() % 6);
            ASSERT_EQ(Fire(flow, trigger), model.Fire(trigger));
        }
        Engine::DestroyImmediate(&flow.GetGameObject());
    }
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
        const std::vector<FlowState*> states = MakeRandomStates(random);
        TestFlowManager& flow = Start(MachineOf(states));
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
