/*
 * Measures how long a session takes when remote inputs come in time and when they come eight
 * frames late. Each benchmark builds a hosted session with seven more players, feeds it a new
 * input from each of them per iteration and ticks it once. One runs a simulation that does
 * nothing, the other the toy game, so the difference is the game's share.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "tests/packages/rollback/support/HostedSession.h"

#include <benchmark/benchmark.h>

using namespace Rollback;

namespace
{

constexpr int Players = 8;

// Costs nothing, so that what is measured is the engine.
struct EmptySimulation : ToySimulation
{
    using ToySimulation::ToySimulation;
    void LoadGameState(const RollbackDataBuffer&) override {}
    void SaveGameState(RollbackDataBuffer& gameState) override { gameState.Clear(); }
    void LoadInputStates(std::span<const RollbackInput>) override {}
    void AdvanceFrame(const RollbackFrame&, SubFrame) override {}
};

// Eight players, whose inputs arrive so many frames late and are never what was expected.
template<class Simulation>
void Tick(benchmark::State& state)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    HostedSession<Simulation> hosted({.m_maxPredictionFrames = 10});
    RollbackSession& session = hosted.m_session;
    hosted.m_network.RoomJoinCompleted();
    session.Tick(true);
    for (int i = 1; i < Players; ++i)
        hosted.Admit("player " + std::to_string(i));

    // Late 0 sends the input for the coming frame; late 8 sends one for the current frame less 7.
    const int late = int(state.range(0));
    std::uint8_t input[16] = {};
    for (auto _ : state)
    {
        // Changes on every iteration, also when it wraps from 255 to 0, so repeating the last
        // input never predicts it.
        ++input[0];
        for (std::size_t i = 1; i < Players; ++i)
            hosted.m_network.ReceiveInput(
                hosted.m_network.m_players[i], session.CurrentFrameNumber() + Frame(1 - late), input);
        session.Tick(true);
    }
    state.counters["ticks"] = benchmark::Counter(double(state.iterations()), benchmark::Counter::kIsRate);
    // Eight frames late means 8 frames simulated again and one new, hence 9 per iteration.
    state.counters["s/frame"] = benchmark::Counter(
        double(state.iterations()) * (late + 1),
        benchmark::Counter::Flags(benchmark::Counter::kIsRate | benchmark::Counter::kInvert));
    if (session.CurrentFrameNumber() < Frame(int(state.iterations())))
        state.SkipWithError("The session stalled");
}

} // namespace

BENCHMARK(Tick<EmptySimulation>)->Name("RollbackEngineAlone")->ArgName("frames rolled back")->Arg(0)->Arg(8);
BENCHMARK(Tick<ToySimulation>)->Name("RollbackToyGame")->ArgName("frames rolled back")->Arg(0)->Arg(8);
