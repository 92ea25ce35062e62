#include "engine/diagnostics/Console.h"
#include "engine/time/ClockSource.h"
#include "game/screens/start/GameScreens.h"
#include "services/rooms/server/LocalServer.h"

#include <deque>
#include <map>
#include <set>

#include <gtest/gtest.h>

using namespace Game;
using Flow::FlowMachine;
using Flow::FlowState;

namespace
{

// The whole game with its screens, alone on its device and without a window.
class ScreensTest : public testing::Test
{
protected:
    ScreensTest()
    {
        m_screens.Open(m_game);
        Rest();
    }

    void Step()
    {
        m_clock->Advance(std::chrono::milliseconds(17));
        m_rooms.Update();
        m_game.Application().Step();
    }
    void Rest()
    {
        for (int frame = 0; frame < 1000 && (frame == 0 || Flow().IsTransitioning() || !Flow().ActiveState()); ++frame)
            Step();
        ASSERT_FALSE(Flow().IsTransitioning());
    }
    // A match among friends waits for them in its lobby.
    void Fire(const std::string& trigger)
    {
        Flow().TriggerWithContext(
            trigger, ToyRoomController::JoinRoomContext{.m_isPrivateRoom = true, .m_gameMode = GameMode::FriendsBestOf});
        Rest();
    }

    RIROFlowManager& Flow() const { return m_screens.Flow(); }
    std::string Active() const { return Flow().ActiveState()->Name(); }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    GameScreens m_screens;
    RiroGame m_game{
        {.m_userId = 100, .m_alias = "Ann", .m_clock = m_clock, .m_randomSeed = 1, .m_stage = &m_screens.Stage()},
        [this](const std::string&) { return m_rooms.Open(); }};
    Engine::Context::Scope m_current{m_game.Application().GetContext()};
    Engine::ConsoleCapture m_console;
};

// Each trigger that a state answers, itself or through those above it, with the state that it names.
std::map<std::string, std::string> TriggersOf(FlowState* state)
{
    std::map<std::string, std::string> triggers;
    for (; state; state = state->Parent())
        for (const Flow::FlowTrigger& trigger : state->m_triggers)
            triggers.emplace(trigger.m_name, trigger.m_triggerParent ? state->Parent()->Name() : trigger.TargetState());
    return triggers;
}

} // namespace

// From wherever it stands, the walk goes the shortest known way to a trigger that it hasn't fired yet.
TEST_F(ScreensTest, EveryTriggerLeadsWhereItSays)
{
    std::map<std::string, std::map<std::string, std::string>> known; // By state, where each trigger has led.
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
                if (ways.emplace(target, way).second)
                    open.push_back(target);
            }
        return std::vector<std::string>();
    };

    EXPECT_EQ(Active(), "MainMenu");
    for (int fired = 0; fired < 3000; ++fired)
    {
        const std::string from = Active();
        const std::map<std::string, std::string> triggers = TriggersOf(Flow().ActiveState());
        for (const auto& [trigger, target] : triggers)
            known[from].try_emplace(trigger);
        const std::vector<std::string> way = findWay();
        if (way.empty())
            break;
        const std::string& trigger = way.front();
        if (!triggers.contains(trigger)) // It depends on what the popup lies over.
        {
            known[from].erase(trigger);
            continue;
        }
        Fire(trigger);
        ASSERT_EQ(Active(), triggers.at(trigger)) << from << ", " << trigger;
        known[from][trigger] = Active();
    }
    EXPECT_EQ(known.size(), 26);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Exception), 0);
}
