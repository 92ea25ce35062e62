#include "packages/rollback/replay/ReplayRunner.h"

namespace Rollback
{

ReplayRunner::ReplayRunner(
    IBasicSimulator& simulator, SimulationEventHandler& events, int simulationFrameTimeStep, Substeps substeps)
    : ReplayFramePacer(nullptr, simulationFrameTimeStep / substeps.Count(), substeps),
      m_simulator(simulator),
      m_events(events)
{
}

void ReplayRunner::LoadReplay(std::unique_ptr<FileReplayStreamReader> stream)
{
    UnloadReplay();
    m_stream = std::move(stream);
    m_replaySession = &m_session.emplace(m_simulator, m_events, *m_stream, *this);
}

void ReplayRunner::UnloadReplay()
{
    Pause();
    m_replaySession = nullptr;
    m_session.reset();
    m_stream.reset();
}

} // namespace Rollback
