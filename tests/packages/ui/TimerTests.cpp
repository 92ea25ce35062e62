#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/ClockSource.h"
#include "packages/ui/timer/TimerManager.h"

#include <gtest/gtest.h>

using namespace UI;
using namespace std::chrono_literals;

TEST(TimerManagerTest, CountdownsTickTogetherWithTheClocksSeconds)
{
    const auto clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application application{{.m_clock = clock}};
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    TimerManager& timers = *TimerManager::Instance();
    Engine::GameObject& a = Engine::GameObject::Create("a");
    Engine::GameObject& b = Engine::GameObject::Create("b");
    Engine::GameObject& faulty = Engine::GameObject::Create("faulty");
    std::string log;
    const auto step = [&](std::chrono::milliseconds time)
    {
        clock->Advance(time);
        application.Step();
        return std::exchange(log, "");
    };

    clock->Advance(300ms);
    int left = 3;
    timers.RegisterTimer(faulty, []() -> bool { throw std::runtime_error("fault"); });
    timers.RegisterTimer(a, [&] { return log += "a", --left > 0; });
    timers.RegisterTimer(b, [&] { return log += "x", true; });
    EXPECT_EQ(step(500ms), "");
    timers.RegisterTimer(b, [&] { return log += "b", true; }); // In place of the last one.
    EXPECT_EQ(step(300ms), "ab");
    EXPECT_TRUE(console.Contains("fault"));
    EXPECT_EQ(step(500ms), "");
    EXPECT_EQ(step(5s), "ab");
    EXPECT_EQ(step(1s), "ab");
    EXPECT_EQ(step(1s), "b");

    // Those that are called may change the others.
    timers.RegisterTimer(
        a,
        [&] {
            return log += "a", timers.UnregisterTimer(b), timers.RegisterTimer(a, [&] { return log += "A", true; }),
                   false;
        });
    EXPECT_EQ(step(1s), "ba");
    EXPECT_EQ(step(1s), "A");
    Engine::DestroyImmediate(&a);
    EXPECT_EQ(step(1s), "");
}
