#pragma once

#include "packages/rollback/ByteReader.h"
#include "packages/rollback/RollbackTime.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Rollback
{

class ARollbackNetwork;
class RollbackSession;
enum class AdvanceFrameResult;

// Keeps the peers' simulations abreast of each other, by the server's time, which all of them read alike: the host says
// at what time a certain sub-step began, and everything else follows from that. Time that was spent waiting for a
// player is not caught up. But whatever the host says, and however late inputs come, in any 20 seconds the match
// advances as far as the server's time does, give or take two. Also the session's clock.
class RollbackFramePacer : public RollbackTime
{
public:
    // The interval is that of one sub-step, in milliseconds.
    RollbackFramePacer(RollbackSession& session, int frameStepInterval);

    // Once an engine frame: as many ticks as are due, and answers the last one's result.
    AdvanceFrameResult Update();

    // The session waits for somebody's inputs.
    bool Stalled() const { return m_stalled; }
    // It has waited for so long lately that it has to catch up.
    bool IsOverdue() const { return m_isOverdue; }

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

    // How far the match was ahead of the server's time, from a moment on.
    struct Lead
    {
        std::int64_t m_since;
        std::int64_t m_lead;
    };

    Anchor Here(std::int64_t now) const;
    void Follow(Anchor anchor, std::int64_t now);
    void Forget();
    std::int64_t LeadOf(const Anchor& anchor) const;
    std::int64_t LeastLead() const;

    RollbackSession& m_session;
    ARollbackNetwork& m_network;
    std::optional<Anchor> m_anchor;
    std::optional<Anchor> m_hostsAnchor; // Comes with the session, or before.
    std::vector<Lead> m_leads;           // Of the last 20 seconds.
    std::int64_t m_lastTold = 0;         // When the others heard the anchor.
    bool m_stalled = false;
    bool m_isOverdue = false;
};

} // namespace Rollback
