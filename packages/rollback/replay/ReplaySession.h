#pragma once

#include "packages/rollback/SimulationEventHandler.h"
#include "packages/rollback/replay/IReplayStream.h"

namespace Rollback
{

class IBasicSimulator;

// Plays a replay through a simulator, one sub-step at a time, with its effects and sounds. It starts with a seek. A
// failure is written to the console and answered by false.
class ReplaySession
{
public:
    enum class State
    {
        Invalid,
        HasMoreFrames,
        Finished // The last frame is reached.
    };

    // Simulator and stream have to outlive it. The sub-steps are those of the recorded session.
    ReplaySession(IBasicSimulator& simulator, IReplayStreamReader& replayStream, int substeps);

    State ReplayState() const { return m_state; }
    int CurrentFrameNumber() const { return m_rollbackFrame.m_frameNumber; }
    int CurrentSubstepFrameNumber() const { return m_currentSubstepFrame; }
    int Substeps() const { return m_substeps; }
    SimulationEventHandler& EventHandler() { return m_eventHandler; }

    bool HaveFrame(int frameNumber) const { return HaveSubstepFrame(frameNumber * m_substeps); }
    bool HaveSubstepFrame(int substepFrameNumber) const;

    bool SeekToFrame(int frameNumber) { return SeekToSubstepFrame(frameNumber * m_substeps); }
    bool SeekToSubstepFrame(int substepFrameNumber);
    bool AdvanceFrame();

private:
    bool TrySeek(const ReplayLookup& fullState, int substepFrameNumber);
    bool TryAdvance();
    void StartFrame();
    void ReadChunks();
    void ApplyPlayerEvents();
    void ReadNextFrameNumber();
    void Simulate();

    IBasicSimulator& m_simulator;
    IReplayStreamReader& m_replayStream;
    SimulationEventHandler m_eventHandler;
    int m_substeps;
    RollbackFrame m_rollbackFrame;
    int m_currentSubstepFrame = -1;
    int m_nextRecordedFrameNumber = -1; // -1 while the stream has no further record.
    int m_expectedReadPosition = -1;
    State m_state = State::Invalid;
};

} // namespace Rollback
