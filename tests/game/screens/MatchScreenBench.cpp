#include "engine/device/Device.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/canvas/Canvas.h"
#include "game/followers/GameManager.h"
#include "game/screens/start/GameScreens.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/support/Allocations.h"

#include <benchmark/benchmark.h>

namespace
{

using namespace Game;
using Clock = std::chrono::steady_clock;

// A player who watches a match from its first level on.
class Watcher
{
public:
    Watcher()
    {
        Engine::Device::Current().m_screenWidth = 1080;
        Engine::Device::Current().m_screenHeight = 2340;
        m_screens.Open(m_game);
        Match().OnSimulationUpdated().Add([this] { m_stepStart = Clock::now(); }); // Before any screen.
        Wait("MainMenu");
        m_screens.Flow().CreatePublicRoom(GameMode::BestOf).Forget();
        Wait("WaitingForPlayers");
    }

    void Step()
    {
        m_clock->Advance(std::chrono::milliseconds(17));
        m_rooms.Update();
        m_game.Application().Step();
    }
    void Wait(std::string_view state)
    {
        while (m_screens.State() != state)
            Step();
    }

    GameManager& Match() { return m_screens.Flow().Game().m_game; }

    Clock::time_point m_stepStart; // When the screens began to hear of the match's last step.

private:
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    GameScreens m_screens;
    RiroGame m_game{
        {.m_userId = PlayerId(100),
         .m_alias = "Ann",
         .m_clock = m_clock,
         .m_fonts = std::make_shared<Engine::FreeTypeFonts>(),
         .m_randomSeed = 1,
         .m_stage = &m_screens.Stage(),
         .m_connectionScreens = &m_screens},
        [this](const std::string&) { return m_rooms.Open(); }};
    Engine::Context::Scope m_current{m_game.Application().GetContext()};
};

} // namespace

// The display and its canvases after a step of the match that has changed nothing.
static void MatchScreenUnchanged(benchmark::State& state)
{
    Watcher watcher;
    watcher.Wait("PlayerHittingBall");
    for (int frame = 0; frame < 90; ++frame) // Past the countdown.
        watcher.Step();
    const std::size_t allocations = CountAllocations();
    for (auto _ : state)
    {
        watcher.Match().OnSimulationUpdated().Raise();
        Engine::Canvas::ForceUpdateCanvases();
    }
    state.counters["allocations"] =
        benchmark::Counter(double(CountAllocations() - allocations), benchmark::Counter::kAvgIterations);
}
BENCHMARK(MatchScreenUnchanged)->Unit(benchmark::kMicrosecond);

// The same over a whole level with its countdown and results, and the worst step of it.
static void MatchScreenStep(benchmark::State& state)
{
    Watcher watcher;
    Clock::duration display{};
    Clock::duration worst{};
    watcher.Match().OnSimulationUpdated().Add(
        [&]
        {
            Engine::Canvas::ForceUpdateCanvases();
            display = Clock::now() - watcher.m_stepStart;
            worst = std::max(worst, display);
        });
    for (auto _ : state)
    {
        watcher.Step();
        state.SetIterationTime(std::chrono::duration<double>(display).count());
    }
    state.counters["worst_us"] = std::chrono::duration<double, std::micro>(worst).count();
}
BENCHMARK(MatchScreenStep)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(5000);
