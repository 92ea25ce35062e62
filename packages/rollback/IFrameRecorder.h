#pragma once

#include "packages/rollback/Frame.h"

namespace Rollback
{

class RollbackHistory;

// Receives each frame of a session once, in order: when the frame is confirmed, or the session ends.
class IFrameRecorder
{
public:
    virtual ~IFrameRecorder() = default;

    virtual void OnSessionStarted(Frame oldestFrameNumber) = 0;
    virtual void RecordFrames(const RollbackHistory& history, int start, int end) = 0;
    virtual void OnSessionEnded() = 0;
};

} // namespace Rollback
