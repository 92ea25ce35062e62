#pragma once

#include "packages/rollback/replay/FileReplayStreamReader.h"
#include "packages/rollback/replay/ReplayFramePacer.h"
#include "packages/rollback/replay/ReplaySession.h"

namespace Rollback
{

// Plays replay files. Seek before playing one.
class ReplayRunner : public ReplayFramePacer
{
public:
    // `events` is where the simulator queues its events; both have to outlive this. `simulationFrameTimeStep` is the
    // length of a whole frame in milliseconds.
    ReplayRunner(
        IBasicSimulator& simulator, SimulationEventHandler& events, int simulationFrameTimeStep, Substeps substeps);
    ~ReplayRunner() { UnloadReplay(); }

    void LoadReplay(std::unique_ptr<FileReplayStreamReader> stream);
    void UnloadReplay();

    Frame FirstFrameNumber() const { return m_stream ? m_stream->FirstFrameNumber() : Frame::None; }
    Frame LastFrameNumber() const { return m_stream ? m_stream->LastFrameNumber() : Frame::None; }

private:
    IBasicSimulator& m_simulator;
    SimulationEventHandler& m_events;
    std::unique_ptr<FileReplayStreamReader> m_stream;
    std::optional<ReplaySession> m_session;
};

} // namespace Rollback
