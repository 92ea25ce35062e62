#pragma once

#include "packages/rollback/IFrameRecorder.h"
#include "packages/rollback/RollbackConfig.h"
#include "packages/rollback/replay/IReplayStream.h"

namespace Rollback
{

// Writes a session's final frames to a stream:
//
//     ReplayRecorder recorder(session.Config(), stream);
//     session.StartRecordingSession(recorder);
class ReplayRecorder : public IFrameRecorder
{
public:
    // Fails with a std::invalid_argument for more players than a replay can hold.
    ReplayRecorder(const RollbackConfig& config, IReplayStreamWriter& replayWriter);

    void OnSessionStarted(Frame oldestFrameNumber) override;
    void RecordFrames(const RollbackHistory& history, int start, int end) override;
    void OnSessionEnded() override { m_replayWriter.OnSessionEnded(); }

private:
    void WriteFullRecord(const RollbackFrame& frame);
    void WriteChanges(const RollbackFrame& frame);

    IReplayStreamWriter& m_replayWriter;
    Rollback::ByteWriter m_record;
    std::vector<RollbackDataBuffer> m_prevFrameInputData;
    Frame m_nextFullStateFrameNumber;
};

} // namespace Rollback
