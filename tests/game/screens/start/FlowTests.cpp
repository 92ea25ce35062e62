/*
 * Checks the flow between screens and popups as a graph of states joined by triggers. One test
 * walks that graph until it finds no untried trigger, reading the triggers from the flow itself,
 * so that new ones are covered without a change here. The others take away a state's scene, take
 * the screen from under a popup or close a popup twice, and expect to end at a screen that can be
 * used.
 */
#include "game/economy/Economy.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/screens/settings/SettingsPopup.h"
#include "packages/treeflowmanager/behaviours/SceneStateBehaviour.h"
#include "tests/game/screens/ScreensTest.h"

#include <deque>
#include <map>
#include <set>

using Flow::FlowState;

namespace Game
{

namespace
{

// Each trigger that a state answers, itself or through those above it, with the state that it names.
std::map<std::string, std::string> TriggersOf(FlowState* state)
{
    std::map<std::string, std::string> triggers;
    // The walk goes from the state up to the root, and emplace keeps what is there already, so the
    // nearest state wins where two answer the same trigger. By then state is the one that owns the
    // trigger, so a parent trigger leads to the parent of that one, not of the state asked about.
    for (; state; state = state->Parent())
        for (const Flow::FlowTrigger& trigger : state->m_triggers)
            triggers.emplace(trigger.m_name, trigger.m_triggerParent ? state->Parent()->Name() : trigger.TargetState());
    return triggers;
}

} // namespace

// From wherever it stands, the walk goes the shortest known way to a trigger that it hasn't fired yet.
TEST_F(ScreensTest, EveryTriggerLeadsWhereItSays)
{
    // An empty target marks a trigger that was seen but not fired yet.
    std::map<std::string, std::map<std::string, std::string>> known; // By state, where each trigger has led.
    // A breadth-first search from the active state over the targets learned so far. If all
    // triggers of MainMenu are fired and Settings still has an untried X, it returns {"Settings",
    // "X"}. An empty result means that nothing untried can be reached.
    const auto findWay = [&]
    {
        std::map<std::string, std::vector<std::string>> ways{{Active(), {}}};
        for (std::deque<std::string> open{Active()}; !open.empty(); open.pop_front())
            for (const auto& [trigger, target] : known[open.front()])
            {
                std::vector<std::string> way = ways[open.front()];
                way.push_back(trigger);
                if (target.empty())
                    return way;
                // A state is queued only when it is first reached, which keeps the way to it the
                // shortest and lets the search end although the graph has circles.
                if (ways.emplace(target, way).second)
                    open.push_back(target);
            }
        return std::vector<std::string>();
    };

    EXPECT_EQ(Active(), "MainMenu");
    // The limit ends a walk that would go round without running out of triggers.
    for (int fired = 0; fired < 3000; ++fired)
    {
        const std::string from = Active();
        std::map<std::string, std::string> triggers = TriggersOf(Flow().ActiveState());
        triggers.erase("Replay"); // Only developers get there, with a match that they have recorded.
        // A popup that lies below would come anew with all that is around it, which needs data of its own.
        for (const FlowState* below = Flow().ActiveState()->Parent(); below; below = below->Parent())
            if (dynamic_cast<const Flow::FlowDynamicState*>(below))
                triggers.erase(below->Name());
        // Adds new triggers with an empty target and leaves the targets already learned as they
        // are.
        for (const auto& [trigger, target] : triggers)
            known[from].try_emplace(trigger);
        const std::vector<std::string> way = findWay();
        if (way.empty())
            break;
        // Only the first step is taken. The search then starts anew from wherever that led.
        const std::string& trigger = way.front();
        if (!triggers.contains(trigger)) // It depends on what the popup lies over.
        {
            // It was noted on an earlier visit. If it stayed, the search would choose it again in
            // each round until the limit. A later visit that has it notes it again.
            known[from].erase(trigger);
            continue;
        }
        Fire(trigger);
        // Stops the test, as the walk would otherwise go on from a state that it didn't mean to be
        // in.
        ASSERT_EQ(Active(), triggers.at(trigger)) << from << ", " << trigger;
        known[from][trigger] = Active();
    }
    // A state that is added to the flow, or that can't be reached any more, changes this number.
    EXPECT_EQ(known.size(), 26);
    for (const Engine::ConsoleCapture::Line& line : m_console.Lines())
        EXPECT_TRUE(line.m_type != Engine::MessageType::Error && line.m_type != Engine::MessageType::Exception)
            << line.m_text;
}

TEST_F(ScreensTest, WhatCannotBeOpenedLeadsBackToAScreen)
{
    const std::pair<std::string, std::vector<std::string>> ways[] = {
        {"QuitPopup", {"Back"}}, {"LobbyUI", {"LobbyUI"}}, {"ToyUI", {"LobbyUI", "ToyUI"}}};
    for (const auto& [broken, triggers] : ways)
    {
        // A reference into the flow itself, so that the scene can be emptied here and put back for
        // the next round.
        auto& scene = Flow().m_flowMachine->FindState(broken)->GetComponent<Flow::SceneStateBehaviour>()->m_targetScene;
        SCOPED_TRACE(broken);
        const auto whole = std::exchange(scene, {});
        // Put up beforehand, so that the check of the play button fails if it is still in the way
        // at the end.
        Flow().Game().m_loadingScreen.ShowAsync().Forget();
        for (const std::string& trigger : triggers)
            Fire(trigger);
        Pass(2);
        EXPECT_EQ(Active(), "MainMenu");
        EXPECT_EQ(Obstacle("PlayButton"), "");
        scene = whole;
    }
}

TEST_F(ScreensTest, ATabWhoseScreenCannotBeShownLeadsBackToAnother)
{
    Flow().m_flowMachine->FindState("Store")->GetComponent<Flow::SceneStateBehaviour>()->m_targetScene = {};
    Flow().Trigger("Customization");
    Step();
    Find<RIROSuperToggle>("StoreTab")->SetIsOn(true);
    Rest();
    EXPECT_EQ(Active(), "Customization");
    EXPECT_TRUE(Find<RIROSuperToggle>("CustomizationTab")->IsOn());
}

TEST_F(ScreensTest, APopupThatGoesWithItsScreenComesAgain)
{
    const PrizeInstance coins = Prizes::SoftCurrency(50);
    Flow().Game().m_economy.m_rewards.GiveRewards(RewardInstance({&coins, 1}), {.m_showsPopup = true});
    WaitFor("RewardPopup");
    // The popup isn't closed but loses the screen beneath it, so its reward is still to be seen
    // when the player is back at the menu.
    Fire("LobbyUI"); // A link leads there, say.
    Pass(3);
    EXPECT_EQ(Active(), "LobbyUI");
    Flow().QuitToMainMenu();
    WaitFor("RewardPopup");
    Fire("Back");
    Pass(1);
    EXPECT_EQ(Active(), "MainMenu");
}

TEST_F(ScreensTest, PressingTwiceClosesOnlyThePopup)
{
    Fire("Settings");
    auto* popup = Engine::FindObject<SettingsPopup>();
    popup->ClosePopup();
    // Still in the same frame. If the second call counted as another Back, it would reach the
    // menu, where Back asks whether to quit.
    popup->ClosePopup();
    Rest();
    EXPECT_EQ(Active(), "MainMenu");
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0);
}

} // namespace Game
