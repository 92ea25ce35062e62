#include "engine/device/Device.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/graphics/effects/ParticleSystem.h"
#include "engine/objects/Instantiate.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/canvas/Canvas.h"
#include "game/followers/GameManager.h"
#include "game/online/RIROPlayerManager.h"
#include "services/rooms/server/LocalServer.h"
#include "game/screens/start/GameOnPhone.h"
#include "tests/support/Allocations.h"

#include <ctime>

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
        m_device.Open();
        Match().OnSimulationUpdated().Add([this] { m_stepStart = Clock::now(); }); // Before any screen.
        Wait("MainMenu");
        m_device.m_screens.Flow().CreatePublicRoom(GameMode::BestOf).Forget();
        Wait("LobbyUI");
    }

    void Step()
    {
        m_clock->Advance(std::chrono::milliseconds(17));
        m_rooms.Update();
        m_game.Application().Step();
    }
    void Wait(std::string_view state)
    {
        while (m_device.m_screens.State() != state)
            Step();
    }

    std::unique_ptr<Rooms::Link> OpenLink() { return m_rooms.Open(); }
    std::shared_ptr<Engine::VirtualClockSource> Time() const { return m_clock; }
    RIROSimulation& Simulation() { return m_game.Simulation(); }
    GameManager& Match() { return m_device.m_screens.Flow().Game().m_game; }

    Clock::time_point m_stepStart; // When the screens began to hear of the match's last step.

private:
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    GameOnPhone m_device{
        {.m_clock = m_clock, .m_fonts = std::make_shared<Engine::FreeTypeFonts>()},
        [this](const std::string&) { return m_rooms.Open(); }};
    RiroGame& m_game = m_device.m_game;
    Engine::Context::Scope m_current{m_game.Application().GetContext()};
};

// Somebody else in the same match.
class Companion
{
public:
    explicit Companion(Watcher& watcher)
        : m_game(
              {.m_userId = PlayerId(101), .m_alias = "Ben", .m_clock = watcher.Time(), .m_randomSeed = 2},
              [&watcher](const std::string&) { return watcher.OpenLink(); })
    {
        m_game.Start();
        m_game.JoinRoom(GameMode::BestOf).Forget();
    }
    void Step() { m_game.Application().Step(); }

private:
    RiroGame m_game;
};

// Takes all that is to be drawn, and draws nothing.
class NoDisplay : public Engine::GraphicsDevice
{
public:
    NoDisplay() { SetCurrent(this); }
    ~NoDisplay() override { SetCurrent(nullptr); }
    void Draw(const Engine::DrawPass&) override {}
    void Present() override {}
    Engine::Image Read(const Engine::RenderTexture*) override { return {}; }
};

// Each player's own, at the hole.
void PlayAllGoalEffects(const Level& level)
{
    for (const std::shared_ptr<RIROPlayer>& player : RIROPlayerManager::Instance()->Players())
        if (const Engine::GameObject* effect = player->m_goalVfx.m_resource.Get())
            for (auto* system :
                 Engine::Instantiate(*effect, level.m_goal, {}).GetComponentsInChildren<Engine::ParticleSystem>())
                system->Play();
}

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
    watcher.Wait("WaitingForPlayers");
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

// A frame of play in which eight balls roll: the match, the stage, the screens and all that is drawn, but for the
// driver's work. Time is the processor's, whatever else runs.
static void WholeFrame(benchmark::State& state)
{
    Watcher watcher;
    const NoDisplay display;
    Engine::FrameDrawer drawer;
    watcher.Wait("PlayerHittingBall");
    for (int frame = 0; frame < 700; ++frame) // Meshes grow to their size.
    {
        watcher.Step();
        drawer.Draw();
    }
    int allocating = 0; // A new second on the timer does, and a sound that begins.
    for (auto _ : state)
    {
        const std::size_t before = CountAllocations();
        const std::clock_t start = std::clock();
        watcher.Step();
        drawer.Draw();
        state.SetIterationTime(double(std::clock() - start) / CLOCKS_PER_SEC);
        allocating += CountAllocations() > before;
    }
    state.counters["allocating_frames"] = double(allocating);
}
BENCHMARK(WholeFrame)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(100);

// The longest one: another player was not heard of for so long that all frames which are kept are simulated anew, while
// everybody's goal effects play.
static void WholeFrameWithFullRollback(benchmark::State& state)
{
    constexpr int FramesUnheard = 38;
    constexpr int FramesMeasured = 6;

    Watcher watcher;
    Companion companion(watcher);
    const NoDisplay display;
    Engine::FrameDrawer drawer;
    const auto stepBoth = [&]
    {
        watcher.Step();
        companion.Step();
    };
    const auto countBalls = [&]
    { return std::ranges::count_if(watcher.Simulation().GetMatch().Balls(), &Ball::IsVisible); };
    double worst = 0;
    int measured = FramesMeasured;
    std::ptrdiff_t leastBalls = 8;
    for (auto _ : state)
    {
        if (measured++ == FramesMeasured)
        {
            for (int frame = 0; frame < 30; ++frame)
                stepBoth();
            while (watcher.Simulation().State().m_phase != GamePhase::Toy || countBalls() < 8)
                stepBoth();
            for (int frame = 0; frame < FramesUnheard; ++frame)
                watcher.Step();
            PlayAllGoalEffects(watcher.Simulation().GetMatch().CurrentLevel());
            measured = 1;
        }
        watcher.Simulation().Session()->ForceRollback();
        const std::clock_t start = std::clock();
        watcher.Step();
        drawer.Draw();
        const double seconds = double(std::clock() - start) / CLOCKS_PER_SEC;
        worst = std::max(worst, seconds);
        state.SetIterationTime(seconds);
        leastBalls = std::min(leastBalls, countBalls());
    }
    state.counters["worst_us"] = 1e6 * worst;
    state.counters["balls"] = double(leastBalls);
    const Rollback::RollbackSession& session = *watcher.Simulation().Session();
    state.counters["frames"] =
        double(int(session.NewestFrame()->m_frameNumber) - int(session.OldestFrame()->m_frameNumber) + 1);
}
BENCHMARK(WholeFrameWithFullRollback)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(120);
