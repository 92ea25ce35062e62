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
    const std::int64_t startTime = Rollback::SystemTimeUtil::GetMillisecondTime();
    const SubFrame startSubstep = CurrentSubstepFrameNumber();
    while (!token.IsCancelled())
    {
        const std::int64_t elapsed = Rollback::SystemTimeUtil::GetMillisecondTime() - startTime;
        const SubFrame target = startSubstep + SubFrame(int(elapsed / FrameStepInterval()));
        while (CurrentSubstepFrameNumber() < target && m_replaySession->AdvanceFrame())
            continue;
        SetSimTime(SubStepFrameNumberToTime(CurrentSubstepFrameNumber()), elapsed % FrameStepInterval());
        if (m_replaySession->ReplayState() != ReplaySession::State::HasMoreFrames)
            break;
        co_await Engine::NextFrame(token);
    }
    Pause();
}

} // namespace Rollback
