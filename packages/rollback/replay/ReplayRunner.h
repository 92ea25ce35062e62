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
    // The time step is that of a whole frame, in milliseconds.
    ReplayRunner(IBasicSimulator& simulator, int simulationFrameTimeStep, int substeps);
    ~ReplayRunner() { UnloadReplay(); }

    void LoadReplay(std::unique_ptr<FileReplayStreamReader> stream);
    void UnloadReplay();

    int FirstFrameNumber() const { return m_stream ? m_stream->FirstFrameNumber() : -1; }
    int LastFrameNumber() const { return m_stream ? m_stream->LastFrameNumber() : -1; }
    int Substeps() const { return m_substeps; }

private:
    IBasicSimulator& m_simulator;
    int m_substeps;
    std::unique_ptr<FileReplayStreamReader> m_stream;
    std::optional<ReplaySession> m_session;
};

} // namespace Rollback
