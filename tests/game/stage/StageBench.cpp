#include "engine/device/Device.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/scenes/Assets.h"
#include "engine/time/ClockSource.h"
#include "game/customization/VisualDataManager.h"
#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/online/RIROPlayerManager.h"
#include "game/player/CourseManager.h"
#include "game/stage/CourseView.h"
#include "game/stage/MatchStage.h"
#include "game/stage/SceneryView.h"
#include "game/start/RiroGame.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "services/rooms/server/LocalServer.h"

#include <benchmark/benchmark.h>

namespace
{

using namespace Game;

// Takes the calls and draws nothing.
class CountingDevice : public Engine::GraphicsDevice
{
public:
    void Draw(const Engine::DrawPass& pass) override
    {
        m_calls += pass.m_calls.size();
        for (const Engine::DrawCall& call : pass.m_calls)
            m_triangles += call.m_indexCount / 3;
    }
    void Present() override {}
    Engine::Image Read(const Engine::RenderTexture*) override { return {}; }

    std::size_t m_calls = 0;
    std::size_t m_triangles = 0;
};

// The course with the most on it, eight balls, and their shadows: everything that is drawn of a match without screens.
void DrawCourseWithEightBalls(benchmark::State& state)
{
    constexpr auto FrameLength = std::chrono::milliseconds(16);
    constexpr int FramesToPlay = 1400; // Past the lobby, until balls roll.

    const auto clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer rooms(*clock);
    MatchStage stage;
    RiroGame game(
        {.m_userId = PlayerId(100), .m_alias = "Ann", .m_clock = clock, .m_randomSeed = 1, .m_stage = &stage},
        [&rooms](const std::string&) { return rooms.Open(); });
    game.Start();
    CountingDevice device;
    const Engine::Task<bool> joining = game.Application().Do(
        [&]
        {
            Engine::GraphicsDevice::SetCurrent(&device);
            Engine::Device::Current().m_screenWidth = 1080;
            Engine::Device::Current().m_screenHeight = 2340;
            stage.Follow(
                game.Simulation(), {*GameManager::Instance(), *LeaderboardManager::Instance(),
                                    *RIROPlayerManager::Instance(), *VisualDataManager::Instance(),
                                    Engine::GameObject::Create("Pools").AddComponent<Core::ObjectPoolManager>()});
            CourseManager::Instance()->m_localCourseOverrides = {{"ENV_BEACH_01", "LEVELS_MOON_LARGE_01", -1}};
            return game.JoinRoom(GameMode::BestOf);
        });
    for (int frame = 0; frame < FramesToPlay; ++frame)
    {
        clock->Advance(FrameLength);
        rooms.Update();
        game.Application().Step();
    }

    game.Application().Do(
        [&]
        {
            Engine::FrameDrawer drawer;
            for (auto _ : state)
                drawer.Draw();
        });
    const auto balls = std::ranges::count_if(game.Simulation().GetMatch().Balls(), &Ball::IsVisible);
    if (balls != 8)
        state.SkipWithError("there aren't eight balls");
    state.counters["calls"] = benchmark::Counter(double(device.m_calls), benchmark::Counter::kAvgIterations);
    state.counters["triangles"] = benchmark::Counter(double(device.m_triangles), benchmark::Counter::kAvgIterations);
    game.Application().Do([] { Engine::GraphicsDevice::SetCurrent(nullptr); });
}
BENCHMARK(DrawCourseWithEightBalls)->Unit(benchmark::kMicrosecond);

// What the frame takes in which a course comes up. A worker does the rest.
void BuildCourseAndScenery(benchmark::State& state)
{
    Engine::Application application({.m_assets = Engine::OpenContent()});
    const Engine::Context::Scope current(application.GetContext());
    const Level level = Level::Load("LEVELS_MOON_LARGE_01", 4);
    const auto& look = *Engine::LoadResource<EnvironmentLook>("Environments/ENV_BEACH_01");
    for (auto _ : state)
    {
        Engine::GameObject& object = Engine::GameObject::Create("Stage");
        object.AddComponent<CourseView>().Build(level, look.m_course);
        object.AddComponent<SceneryView>().Build(level, look, {});
        state.PauseTiming();
        Engine::DestroyImmediate(&object);
        application.Step();
        state.ResumeTiming();
    }
}
BENCHMARK(BuildCourseAndScenery)->Unit(benchmark::kMillisecond);

} // namespace
