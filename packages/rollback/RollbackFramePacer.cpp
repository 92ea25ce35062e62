/*
 * Works out in each Update which sub-step is due, from an anchor and the server's time, and ticks
 * the session until it gets there, stalls or reaches the prediction limit. Positions are compared
 * as leads: the sub-step's time minus the server's. Every new anchor, be it the peer's own
 * position, the host's message or a catch-up step, goes through Follow, which limits the lead's
 * change and, on the host, announces it. A received anchor is only stored, until an Update finds
 * the session synced and the server's time ready.
 */
#include "packages/rollback/RollbackFramePacer.h"

#include "packages/rollback/ARollbackNetwork.h"
#include "packages/rollback/RollbackSession.h"

#include <algorithm>
#include <stdexcept>

namespace Rollback
{

namespace
{

constexpr std::int64_t Memory = 20'000;
constexpr std::int64_t MostApart = 1300; // Milliseconds by which the lead may change within `Memory`.
constexpr std::int64_t TimeBetweenAnchors = 1000;
constexpr std::int64_t CatchUpInterval = 5; // Sub-steps, one of which is additional.

} // namespace

RollbackFramePacer::RollbackFramePacer(RollbackSession& session, int frameStepInterval)
    : RollbackTime(frameStepInterval, session.Config().m_substeps),
      m_session(session),
      m_network(session.Network())
{
    m_network.Setup(*this);
}

AdvanceFrameResult RollbackFramePacer::Update()
{
    m_network.Update(m_pace.m_stalled, m_session.OldestFrame());
    // Leaves m_hostsAnchor alone, as it may arrive before the session is synced.
    if (!m_session.IsSynced())
        m_pace = {};
    if (!m_session.IsSynced() || !m_network.IsServerTimeReady())
        return AdvanceFrameResult::NoOp;

    const std::int64_t now = m_network.ServerTime();
    // A lead holds until the next one begins, so the first may go only once the second is 20
    // seconds old.
    while (m_pace.m_leads.size() > 1 && m_pace.m_leads[1].m_since <= now - Memory)
        m_pace.m_leads.erase(m_pace.m_leads.begin());
    if (!m_pace.m_anchor)
    {
        if (!m_pace.m_leads.empty()) // The match may have waited for the last host.
            m_pace.m_waited += std::max(m_pace.m_leads.back().m_lead - LeadOf(Here(now)), std::int64_t(0));
        Follow(Here(now), now);
        RestartSimTime(SubStepFrameNumberToTime(m_session.CurrentSubstepFrameNumber()));
    }
    CatchUp(now);
    if (m_hostsAnchor)
        Follow(*std::exchange(m_hostsAnchor, std::nullopt), now);

    // At most what can be predicted at once, so that a peer far behind catches up over several frames.
    const std::int64_t elapsed = now - m_pace.m_anchor->m_serverTime;
    const RollbackConfig& config = m_session.Config();
    const SubFrame furthest = m_session.CurrentSubstepFrameNumber() + ToSubFrames(Frame(config.m_maxPredictionFrames));
    // With sub-steps of 50 ms and an anchor of 100 at 5000, the time 5120 makes 102 due, and the
    // remaining 20 ms go to SetSimTime below.
    const std::int64_t target =
        std::min<std::int64_t>(m_pace.m_anchor->m_substep + elapsed / FrameStepInterval(), int(furthest));
    const auto isBehind = [&] { return int(m_session.CurrentSubstepFrameNumber()) < target; };

    auto result = AdvanceFrameResult::NoOp;
    if (!isBehind())
        result = m_session.Tick(false);
    while (isBehind())
    {
        result = m_session.Tick(true);
        const bool wasStalled = m_pace.m_stalled;
        m_pace.m_stalled = result != AdvanceFrameResult::Advanced;
        if (wasStalled && !m_pace.m_stalled)
            ForgiveWaiting(now);
        // While stalled, the sub-step may not move and the loop might never end. Just after a
        // stall, ForgiveWaiting has moved the anchor, so `target` is out of date.
        if (wasStalled || m_pace.m_stalled)
            break;
    }
    if (m_network.IsMasterClient() && now - m_pace.m_lastTold >= TimeBetweenAnchors)
        SendFramePacingSync({});

    SetSimTime(
        SubStepFrameNumberToTime(m_session.CurrentSubstepFrameNumber()),
        m_pace.m_stalled ? 0 : elapsed % FrameStepInterval());
    return result;
}

void RollbackFramePacer::Reset()
{
    m_pace = {};
    m_hostsAnchor.reset();
    RestartSimTime(0);
}

void RollbackFramePacer::SendFramePacingSync(std::string_view to)
{
    if (!m_pace.m_anchor)
        return;
    m_network.Send(
        MessageType::FramePacingSync, to,
        [this](Rollback::ByteWriter& writer)
        {
            writer.Write(m_pace.m_anchor->m_substep);
            writer.Write(m_pace.m_anchor->m_serverTime);
        });
    // Telling one peer doesn't count, since the others still wait for the next anchor.
    if (to.empty())
        m_pace.m_lastTold = m_network.ServerTime();
}

void RollbackFramePacer::OnFramePacingSync(Rollback::ByteReader& reader)
{
    const auto substep = reader.Read<std::int64_t>();
    const auto serverTime = reader.Read<std::int64_t>();
    // Within these limits, LeadOf can't overflow 64 bits.
    constexpr std::int64_t Limit = std::int64_t(1) << 48; // Millennia.
    if (!std::in_range<std::int32_t>(substep) || serverTime < -Limit || serverTime > Limit)
        throw std::out_of_range("Not a pacing anchor");
    m_hostsAnchor = {substep, serverTime};
}

void RollbackFramePacer::OnMasterClientSwitched()
{
    // The leads and the waited time stay: a new host is bound by the same limits, and Update
    // measures from the last lead how long the match stood still.
    m_pace.m_anchor.reset();
    m_hostsAnchor.reset();
}

RollbackFramePacer::Anchor RollbackFramePacer::Here(std::int64_t now) const
{
    return {int(m_session.CurrentSubstepFrameNumber()), now};
}

// To catch up at once after a stall would use up the frames that can be predicted, and with them the patience for bad
// connections. So the host's anchor lets all peers run a fifth faster for a while.
void RollbackFramePacer::ForgiveWaiting(std::int64_t now)
{
    // If the anchor is 100 at 5000 with 50 ms sub-steps, and the match gets to 110 only at 7000,
    // the lead fell from 0 to -1500. All leads are lowered by these 1500, or Follow would allow a
    // drop of only 1300 and demand the rest at once.
    const std::int64_t waited = LeadOf(*m_pace.m_anchor) - LeadOf(Here(now));
    for (Lead& lead : m_pace.m_leads)
        lead.m_lead -= waited;
    m_pace.m_waited += waited;
    Follow(Here(now), now);
}

void RollbackFramePacer::CatchUp(std::int64_t now)
{
    if (m_pace.m_stalled || !m_network.IsMasterClient() || m_pace.m_waited < FrameStepInterval() ||
        now - m_pace.m_lastTold < CatchUpInterval * FrameStepInterval())
        return;
    // One more sub-step at the same server time raises the lead by one interval, which Follow
    // takes off m_waited. Announcing it sets m_lastTold, which spaces out these steps: at 50 ms,
    // 1000 ms of waiting take 20 steps, at least 250 ms apart.
    Follow({m_pace.m_anchor->m_substep + 1, m_pace.m_anchor->m_serverTime}, now);
}

// Moves to an anchor, as far as the leads within `Memory` allow.
void RollbackFramePacer::Follow(Anchor anchor, std::int64_t now)
{
    const std::int64_t wanted = LeadOf(anchor);
    if (m_pace.m_leads.empty())
        m_pace.m_leads.push_back({now, wanted});
    const std::int64_t greatest = std::ranges::min(m_pace.m_leads, {}, &Lead::m_lead).m_lead + MostApart;
    const std::int64_t lead = std::clamp(wanted, LeastLead(), greatest);
    if (m_pace.m_leads.back().m_lead != lead)
        m_pace.m_leads.push_back({now, lead});
    const std::int64_t gained = m_pace.m_anchor ? lead - LeadOf(*m_pace.m_anchor) : 0;
    m_pace.m_waited -= std::clamp(gained, std::int64_t(0), m_pace.m_waited);
    const bool isNew = !m_pace.m_anchor || gained != 0;
    // Shifts the time by what was cut off, so that the anchor's lead is exactly `lead`. If 2000
    // was wanted and 1500 allowed, the sub-step begins 500 ms later.
    m_pace.m_anchor = {anchor.m_substep, anchor.m_serverTime + wanted - lead};
    if (isNew && m_network.IsMasterClient())
        SendFramePacingSync({});
}

std::int64_t RollbackFramePacer::LeadOf(const Anchor& anchor) const
{
    return anchor.m_substep * FrameStepInterval() - anchor.m_serverTime;
}

std::int64_t RollbackFramePacer::LeastLead() const
{
    return std::ranges::max(m_pace.m_leads, {}, &Lead::m_lead).m_lead - MostApart;
}

} // namespace Rollback
