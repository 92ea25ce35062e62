#include "packages/rollback/replay/ReplayFramePacer.h"

#include "engine/async/FrameLoop.h"
#include "packages/rollback/SystemTimeUtil.h"
#include "packages/rollback/replay/ReplaySession.h"

namespace Rollback
{

ReplayFramePacer::ReplayFramePacer(ReplaySession* replaySession, int frameStepInterval, Substeps substeps)
    : RollbackTime(frameStepInterval, substeps),
      m_replaySession(replaySession)
{
}

Frame ReplayFramePacer::CurrentFrameNumber() const
{
    return m_replaySession ? m_replaySession->CurrentFrameNumber() : Frame::None;
}

SubFrame ReplayFramePacer::CurrentSubstepFrameNumber() const
{
    return m_replaySession ? m_replaySession->CurrentSubstepFrameNumber() : SubFrame::None;
}

void ReplayFramePacer::Play()
{
    if (!m_replaySession || IsPlaying())
        return;
    const Engine::CancellationToken token = m_cancellation.emplace().Token();
    m_onPlayModeChanged.Raise(true);
    Run(token).Forget();
}

void ReplayFramePacer::Pause()
{
    if (!IsPlaying())
        return;
    m_cancellation->Cancel();
    m_cancellation.reset();
    m_onPlayModeChanged.Raise(false);
}

bool ReplayFramePacer::Seek(Frame frameNumber)
{
    return SeekSubstep(ToSubFrames(frameNumber));
}

bool ReplayFramePacer::SeekSubstep(SubFrame substepFrameNumber)
{
    Pause();
    if (!m_replaySession || !m_replaySession->SeekToSubstepFrame(substepFrameNumber))
        return false;
    RestartSimTime(SubStepFrameNumberToTime(substepFrameNumber));
    m_onSeek.Raise();
    return true;
}

Engine::Task<> ReplayFramePacer::Run(Engine::CancellationToken token)
{
    std::int64_t lastTime = SystemTimeUtil::GetMillisecondTime();
    double due = double(SubStepFrameNumberToTime(CurrentSubstepFrameNumber()));
    while (!token.IsCancelled())
    {
        const std::int64_t now = SystemTimeUtil::GetMillisecondTime();
        due += double(now - std::exchange(lastTime, now)) * double(m_speed);
        const SubFrame target(int(std::int64_t(due) / FrameStepInterval()));
        const auto hasMore = [this] { return m_replaySession->ReplayState() == ReplaySession::State::HasMoreFrames; };
        while (CurrentSubstepFrameNumber() < target && m_replaySession->AdvanceFrame() && hasMore())
            continue;
        SetSimTime(SubStepFrameNumberToTime(CurrentSubstepFrameNumber()), std::int64_t(due) % FrameStepInterval());
        if (!hasMore())
            break;
        co_await Engine::NextFrame(token);
    }
    Pause();
}

} // namespace Rollback
