#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "packages/rollback/RollbackTime.h"

#include <optional>

namespace Rollback
{

class ReplaySession;
class SimulationEventHandler;

// Plays a replay in real time. Also the replay's clock.
class ReplayFramePacer : public RollbackTime
{
public:
    // `frameStepInterval` is the length of one sub-step in milliseconds.
    ReplayFramePacer(ReplaySession* replaySession, int frameStepInterval, Substeps substeps);
    ~ReplayFramePacer() { Pause(); }
    ReplayFramePacer(const ReplayFramePacer&) = delete;
    ReplayFramePacer& operator=(const ReplayFramePacer&) = delete;

    bool IsPlaying() const { return m_cancellation.has_value(); }
    Frame CurrentFrameNumber() const; // These are None without a session.
    SubFrame CurrentSubstepFrameNumber() const;

    // Until the end, or a pause.
    void Play();
    void Pause();

    // 1 is the speed of the match, 2 twice that.
    float Speed() const { return m_speed; }
    void SetSpeed(float speed) { m_speed = speed; }

    // Pauses first. False if the replay doesn't have that frame.
    bool Seek(Frame frameNumber);
    bool SeekSubstep(SubFrame substepFrameNumber);

    Engine::Event<bool>& OnPlayModeChanged() { return m_onPlayModeChanged; } // True for playing.
    Engine::Event<>& OnSeek() { return m_onSeek; }

protected:
    ReplaySession* m_replaySession;

private:
    Engine::Task<> Run(Engine::CancellationToken token);

    Engine::Event<bool> m_onPlayModeChanged;
    Engine::Event<> m_onSeek;
    std::optional<Engine::CancellationSource> m_cancellation;
    float m_speed = 1;
};

} // namespace Rollback
