#pragma once

#include "packages/rollback/SimulationEventHandler.h"
#include "packages/rollback/replay/IReplayStream.h"

namespace Rollback
{

class IBasicSimulator;

// Plays a replay through a simulator, one sub-step at a time, with its effects and sounds. Seek before the first step.
// A function that fails writes the error to the console and returns false.
//
// Between two full states, a replay holds only inputs, joins and leaves. All else, such as the names of players who
// joined and the host's events, is missing until the next full state.
class ReplaySession
{
public:
    enum class State
    {
        Invalid,
        HasMoreFrames,
        Finished // The last frame is reached.
    };

    // All references have to outlive this. The simulator queues its events in `events`; `substeps` are the recording's.
    ReplaySession(
        IBasicSimulator& simulator, SimulationEventHandler& events, IReplayStreamReader& replayStream,
        Substeps substeps);

    State ReplayState() const { return m_state; }
    Frame CurrentFrameNumber() const { return m_rollbackFrame.m_frameNumber; }
    SubFrame CurrentSubstepFrameNumber() const { return m_currentSubstepFrame; }

    bool HaveFrame(Frame frameNumber) const { return HaveSubstepFrame(m_substeps.ToSubFrames(frameNumber)); }
    bool HaveSubstepFrame(SubFrame substepFrameNumber) const;

    bool SeekToFrame(Frame frameNumber) { return SeekToSubstepFrame(m_substeps.ToSubFrames(frameNumber)); }
    bool SeekToSubstepFrame(SubFrame substepFrameNumber);
    bool AdvanceFrame();

private:
    bool TrySeek(const ReplayLookup& fullState, SubFrame substepFrameNumber);
    bool TryAdvance();
    void StartFrame();
    void ReadChunks();
    void ApplyPlayerEvents();
    void ReadNextFrameNumber();
    void Simulate();

    IBasicSimulator& m_simulator;
    SimulationEventHandler& m_eventHandler;
    IReplayStreamReader& m_replayStream;
    Substeps m_substeps;
    RollbackFrame m_rollbackFrame;
    SubFrame m_currentSubstepFrame;
    Frame m_nextRecordedFrameNumber; // None while the stream has no further record.
    int m_expectedReadPosition = -1;
    State m_state = State::Invalid;
};

} // namespace Rollback
