#pragma once

#include "packages/rollback/ByteReader.h"
#include "packages/rollback/RollbackTime.h"

#include <optional>
#include <string_view>

namespace Rollback
{

class ARollbackNetwork;
class RollbackSession;
enum class AdvanceFrameResult;

// Keeps the peers' simulations abreast of each other, by the server's time, which all of them read alike: the host says
// at what time a certain sub-step began, and everything else follows from that. Time that was spent waiting for a
// player is not caught up. A host who says something absurd is not believed. Also the session's clock.
class RollbackFramePacer : public RollbackTime
{
public:
    // The interval is that of one sub-step, in milliseconds.
    RollbackFramePacer(RollbackSession& session, int frameStepInterval);

    // Once an engine frame: as many ticks as are due, and answers the last one's result.
    AdvanceFrameResult Update();

    // The session waits for somebody's inputs.
    bool Stalled() const { return m_stalled; }

    void Reset();

    // Without a session it can be the clock of something else that moves the simulation. In each frame.
    void ShowTime(const RollbackTime& time) { SetSimTime(time.SimFixedTime(), time.SimTime() - time.SimFixedTime()); }

    // Tells one peer, or with an empty id all of them, the host's time.
    void SendFramePacingSync(std::string_view to);
    void OnFramePacingSync(Rollback::ByteReader& reader);

    // What the last host said holds no longer.
    void OnMasterClientSwitched();

private:
    struct Anchor
    {
        std::int64_t m_substep;
        std::int64_t m_serverTime; // When the sub-step began.
    };

    void TakeHostsAnchor(std::int64_t now);
    void SetAnchor(std::int64_t serverTime);
    std::int64_t TargetOf(const Anchor& anchor, std::int64_t now) const;

    RollbackSession& m_session;
    ARollbackNetwork& m_network;
    std::optional<Anchor> m_anchor;
    std::optional<Anchor> m_hostsAnchor; // Waits for the session to tell whether it makes sense.
    std::int64_t m_lastHostsAnchor = 0;
    std::int64_t m_patience = 0; // Milliseconds for which the host may still hold the match up.
    bool m_stalled = false;
};

} // namespace Rollback
