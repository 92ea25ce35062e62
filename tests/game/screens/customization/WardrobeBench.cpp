#include "engine/device/Device.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/objects/Find.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/customization/VisualDatabases.h"
#include "packages/ui/scrollgrid/ScrollGrid.h"
#include "services/rooms/server/LocalServer.h"
#include "game/screens/start/GameOnPhone.h"

#include <ctime>

#include <benchmark/benchmark.h>

using namespace Game;

// A frame in which a thousand balls fly past in the wardrobe, less one in which they rest. Time is the processor's,
// whatever else runs.
static void WardrobeScrolling(benchmark::State& state)
{
    constexpr int Items = 1000;

    const auto clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer rooms{*clock};
    GameOnPhone device(
        {.m_clock = clock, .m_fonts = std::make_shared<Engine::FreeTypeFonts>()},
        [&rooms](const std::string&) { return rooms.Open(); });
    RiroGame& game = device.m_game;
    GameScreens& screens = device.m_screens;
    const Engine::Context::Scope current{game.Application().GetContext()};
    Engine::Device::Current().m_screenWidth = 1080;
    Engine::Device::Current().m_screenHeight = 2340;
    Engine::FrameDrawer drawer;
    const auto step = [&]
    {
        clock->Advance(std::chrono::milliseconds(17));
        rooms.Update();
        const std::clock_t start = std::clock();
        game.Application().Step();
        drawer.Draw();
        return double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    const auto wait = [&](std::string_view screen)
    {
        while (screens.State() != screen)
            step();
        for (int frame = 0; frame < 120; ++frame)
            step();
    };

    screens.Open(game);
    wait("MainMenu");
    std::vector<BallVisualDefinition>& balls =
        Engine::LoadResource<BallVisualDatabase>("Cosmetics/BallVisualDatabase")->m_data;
    for (std::size_t kinds = balls.size(), i = kinds; i < Items; ++i)
    {
        balls.push_back(balls[i % kinds]);
        balls.back().m_id = std::int32_t(i);
    }
    screens.Flow().Trigger("Customization");
    wait("Customization");

    auto& grid = *Engine::FindObject<UI::ScrollGrid>();
    double resting = 0;
    double scrolling = 0;
    for (auto _ : state)
    {
        grid.m_scrollRect->m_velocity = {};
        const double rest = step();
        if (grid.NormalisedScrollPosition() > 0.9F)
        {
            grid.MoveToIndex(0, 0);
            step();
        }
        grid.m_scrollRect->m_velocity = {0, 4000};
        const double scroll = step();
        resting += rest;
        scrolling += scroll;
        state.SetIterationTime(std::max(scroll - rest, 0.0));
    }
    state.counters["resting_us"] = benchmark::Counter(1e6 * resting, benchmark::Counter::kAvgIterations);
    state.counters["whole_frame_us"] = benchmark::Counter(1e6 * scrolling, benchmark::Counter::kAvgIterations);
}
BENCHMARK(WardrobeScrolling)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(2000);
