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

// Synchronises the peers' simulations by the server's clock, which is the same for all of them: the host sends an
// anchor, the server time at which one sub-step began, and the peers count from there. Time for which the match has
// stalled is caught up by and by. Apart from that, in any 20 seconds the match advances as far as the server's time
// does, give or take two, whatever the host says. Also the session's clock.
class RollbackFramePacer : public RollbackTime
{
public:
    // `frameStepInterval` is the length of one sub-step in milliseconds.
    RollbackFramePacer(RollbackSession& session, int frameStepInterval);

    // Once an engine frame: ticks the session as often as is due, and returns the last result.
    AdvanceFrameResult Update();

    // The session waits for a player's inputs.
    bool Stalled() const { return m_pace.m_stalled; }

    void Reset();

    // Takes over a replay's clock, while one drives the simulation. Call in each frame.
    void ShowTime(const RollbackTime& time) { SetSimTime(time.SimFixedTime(), time.SimTime() - time.SimFixedTime()); }

    // Sends the host's anchor to one peer, or with an empty id to all.
    void SendFramePacingSync(std::string_view to);
    void OnFramePacingSync(Rollback::ByteReader& reader);

    // Drops the last host's anchor.
    void OnMasterClientSwitched();

private:
    struct Anchor
    {
        std::int64_t m_substep;
        std::int64_t m_serverTime; // When the sub-step began.
    };

    // How far the match has been ahead of the server's clock, since a moment.
    struct Lead
    {
        std::int64_t m_since;
        std::int64_t m_lead;
    };

    // What belongs to one session.
    struct Pace
    {
        std::optional<Anchor> m_anchor;
        std::vector<Lead> m_leads;   // Of the last 20 seconds.
        std::int64_t m_lastTold = 0; // When the anchor was last sent to all.
        std::int64_t m_waited = 0;   // Milliseconds of stalls that aren't caught up yet.
        bool m_stalled = false;
    };

    Anchor Here(std::int64_t now) const;
    void ForgiveWaiting(std::int64_t now);
    void CatchUp(std::int64_t now);
    void Follow(Anchor anchor, std::int64_t now);
    std::int64_t LeadOf(const Anchor& anchor) const;
    std::int64_t LeastLead() const;

    RollbackSession& m_session;
    ARollbackNetwork& m_network;
    Pace m_pace;
    std::optional<Anchor> m_hostsAnchor; // Arrives with the session's state, or before.
};

} // namespace Rollback
