#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "tests/game/match/support/TestMatch.h"

#include <benchmark/benchmark.h>

using namespace Game;

namespace
{

// Eight balls that are shot again and again, for as long as it takes.
class BusyMatch
{
public:
    BusyMatch()
    {
        for (int slot = 0; slot < TestConfig.m_maxPlayerSlots; ++slot)
            m_match.Join(slot);
        m_match.m_rules.m_timings.m_levelDuration = 1 << 20;
        m_match.PlayUntil(GamePhase::Toy);
        for (int slot = 0; slot < TestConfig.m_maxPlayerSlots; ++slot)
            m_frame.m_playerSlots.AddPlayer(std::to_string(100 + slot));
    }

    RIROSimulation& Simulation() { return m_match.Simulation(); }
    Rollback::RollbackDataBuffer& Buffer() { return m_frame.m_gameStateData; }

    void Shoot()
    {
        Match& match = Simulation().GetMatch();
        for (Ball& ball : match.Balls())
        {
            const Engine::Vector3 way{float(m_random() % 201) - 100, 0, float(m_random() % 201) - 100};
            ball.m_frameBallSink = SubFrame::None;
            ball.PlaceAt(match.CurrentLevel().m_startPositions[std::size_t(ball.BallIndex())]);
            ball.Body().m_velocity = float(20 + m_random() % 90) * Engine::Normalised(way);
        }
    }
    void PlayFrames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            Simulation().SaveGameState(Buffer());
            Simulation().LoadInputStates(m_frame.m_playerInputData);
            for (int substep = 0; substep < TestConfig.m_substeps.Count(); ++substep)
                PlaySubstep();
            ++m_frame.m_frameNumber;
        }
    }
    void PlaySubstep()
    {
        m_match.m_effects.SetCurrentSubstepFrameNumber(++m_substep);
        Simulation().AdvanceFrame(m_frame, m_substep);
        m_match.m_effects.ProcessAndDispatchEvents(m_substep - SubFrame(48), std::nullopt);
    }

private:
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
    TestMatch m_match{1};
    Rollback::RollbackFrame m_frame{TestConfig};
    std::mt19937 m_random{1};
    SubFrame m_substep = TestConfig.m_substeps.ToSubFrames(Frame(100)) - SubFrame(1);
};

void MatchSubstep(benchmark::State& state)
{
    BusyMatch match;
    int steps = 0;
    for (auto _ : state)
    {
        if (steps++ % 60 == 0)
            match.Shoot();
        match.PlaySubstep();
    }
}
BENCHMARK(MatchSubstep);

void MatchSave(benchmark::State& state)
{
    BusyMatch match;
    for (auto _ : state)
        match.Simulation().SaveGameState(match.Buffer());
}
BENCHMARK(MatchSave);

void MatchLoad(benchmark::State& state)
{
    BusyMatch match;
    match.Simulation().SaveGameState(match.Buffer());
    for (auto _ : state)
        match.Simulation().LoadGameState(match.Buffer());
}
BENCHMARK(MatchLoad);

// After the longest stall: all frames that can be corrected, and as many new ones.
void MatchWorstFrame(benchmark::State& state)
{
    BusyMatch match;
    for (auto _ : state)
    {
        match.Shoot();
        match.Simulation().SaveGameState(match.Buffer());
        match.Simulation().LoadGameState(match.Buffer());
        match.PlayFrames(2 * TestConfig.m_maxPredictionFrames);
    }
}
BENCHMARK(MatchWorstFrame)->Unit(benchmark::kMicrosecond);

} // namespace
