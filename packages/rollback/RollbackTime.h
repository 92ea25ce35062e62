#pragma once

#include "packages/rollback/Frame.h"

namespace Rollback
{

// A simulation's clock: the time that it has reached, and conversions between frames, sub-steps and time. All times are
// in milliseconds, unless the name says seconds.
class RollbackTime : public Substeps
{
public:
    // `frameStepInterval` is the length of one sub-step.
    RollbackTime(std::int64_t frameStepInterval, Substeps substeps)
        : Substeps(substeps),
          m_frameStepInterval(frameStepInterval)
    {
    }

    std::int64_t SimFixedTime() const { return m_simFixedTime; } // When the current sub-step began.
    std::int64_t SimTime() const { return m_simTime; }           // Moves on within a sub-step.
    std::int64_t SimDeltaTime() const { return m_simDeltaTime; } // By how much SimTime changed last.
    double SimTimeInSeconds() const { return double(m_simTime) * 0.001; }
    float SimDeltaTimeInSeconds() const { return float(m_simDeltaTime) * 0.001F; }

    std::int64_t SubStepFrameNumberToTime(SubFrame subFrames) const { return m_frameStepInterval * int(subFrames); }
    std::int64_t FrameNumberToTime(Frame frames) const { return m_frameStepInterval * Count() * int(frames); }
    double SubStepFrameNumberToTimeInSeconds(SubFrame subFrames) const
    {
        return double(SubStepFrameNumberToTime(subFrames)) * 0.001;
    }
    double FrameNumberToTimeInSeconds(Frame frames) const { return double(FrameNumberToTime(frames)) * 0.001; }

    // These round towards zero.
    SubFrame SecondsToSubFrameNumber(double seconds) const
    {
        return SubFrame(int(seconds * 1000 / double(m_frameStepInterval)));
    }
    Frame SecondsToFrameNumber(double seconds) const
    {
        return Frame(int(seconds * 1000 / double(m_frameStepInterval * Count())));
    }

protected:
    std::int64_t FrameStepInterval() const { return m_frameStepInterval; }

    // SimDeltaTime becomes the difference to the time before.
    void SetSimTime(std::int64_t fixedTime, std::int64_t sinceFixedTime)
    {
        m_simFixedTime = fixedTime;
        m_simDeltaTime = fixedTime + sinceFixedTime - m_simTime;
        m_simTime = fixedTime + sinceFixedTime;
    }
    void RestartSimTime(std::int64_t fixedTime)
    {
        m_simFixedTime = fixedTime;
        m_simTime = fixedTime;
        m_simDeltaTime = 0;
    }

private:
    std::int64_t m_frameStepInterval;
    std::int64_t m_simFixedTime = 0;
    std::int64_t m_simTime = 0;
    std::int64_t m_simDeltaTime = 0;
};

} // namespace Rollback
