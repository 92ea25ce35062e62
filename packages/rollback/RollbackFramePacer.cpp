#include "packages/rollback/RollbackFramePacer.h"

#include "packages/core/logging/Log.h"
#include "packages/rollback/ARollbackNetwork.h"
#include "packages/rollback/LogID.h"
#include "packages/rollback/RollbackSession.h"

#include <stdexcept>

namespace Rollback
{

RollbackFramePacer::RollbackFramePacer(RollbackSession& session, int frameStepInterval)
    : RollbackTime(frameStepInterval, session.Config().m_substeps),
      m_session(session),
      m_network(session.Network())
{
    m_network.Setup(*this);
}

AdvanceFrameResult RollbackFramePacer::Update()
{
    m_network.Update(m_stalled, m_session.OldestFrame());
    if (!m_session.IsSynced() || !m_network.IsServerTimeReady())
        return AdvanceFrameResult::NoOp;

    const std::int64_t now = m_network.ServerTime();
    TakeHostsAnchor(now);
    if (!m_anchor)
    {
        SetAnchor(now);
        RestartSimTime(SubStepFrameNumberToTime(m_session.CurrentSubstepFrameNumber()));
    }

    // At most what can be predicted at once, so that a peer far behind catches up over several frames.
    const std::int64_t elapsed = now - m_anchor->m_serverTime;
    const RollbackConfig& config = m_session.Config();
    const SubFrame furthest = m_session.CurrentSubstepFrameNumber() + ToSubFrames(Frame(config.m_maxPredictionFrames));
    const std::int64_t target = std::min<std::int64_t>(TargetOf(*m_anchor, now), int(furthest));
    const auto isBehind = [&] { return int(m_session.CurrentSubstepFrameNumber()) < target; };

    auto result = AdvanceFrameResult::NoOp;
    if (!isBehind())
        result = m_session.Tick(false);
    while (isBehind())
    {
        result = m_session.Tick(true);
        const bool wasStalled = m_stalled;
        m_stalled = result != AdvanceFrameResult::Advanced;
        if (wasStalled && !m_stalled)
            SetAnchor(now);
        if (wasStalled || m_stalled)
            break;
    }

    SetSimTime(
        SubStepFrameNumberToTime(m_session.CurrentSubstepFrameNumber()), m_stalled ? 0 : elapsed % FrameStepInterval());
    return result;
}

void RollbackFramePacer::Reset()
{
    OnMasterClientSwitched();
    m_stalled = false;
    RestartSimTime(0);
}

void RollbackFramePacer::SendFramePacingSync(std::string_view to)
{
    if (m_anchor)
        m_network.Send(
            MessageType::FramePacingSync, to,
            [this](Rollback::ByteWriter& writer)
            {
                writer.Write(m_anchor->m_substep);
                writer.Write(m_anchor->m_serverTime);
            });
}

void RollbackFramePacer::OnFramePacingSync(Rollback::ByteReader& reader)
{
    const auto substep = reader.Read<std::int64_t>();
    const auto serverTime = reader.Read<std::int64_t>();
    constexpr std::int64_t Limit = std::int64_t(1) << 48; // Millennia.
    if (!std::in_range<std::int32_t>(substep) || serverTime < -Limit || serverTime > Limit)
        throw std::out_of_range("Not a pacing anchor");
    m_hostsAnchor = {substep, serverTime};
}

void RollbackFramePacer::OnMasterClientSwitched()
{
    m_anchor.reset();
    m_hostsAnchor.reset();
}

// The match stands still for as long as an anchor holds it back, and for ever if one follows another.
void RollbackFramePacer::TakeHostsAnchor(std::int64_t now)
{
    constexpr std::int64_t MostApart = 2000;
    constexpr std::int64_t TimeBetweenWaits = 5; // For each millisecond.

    if (!m_hostsAnchor)
        return;
    const Anchor anchor = *std::exchange(m_hostsAnchor, std::nullopt);
    const std::int64_t ahead =
        (TargetOf(anchor, now) - int(m_session.CurrentSubstepFrameNumber())) * FrameStepInterval();
    m_patience = std::min(MostApart, m_patience + (now - std::exchange(m_lastHostsAnchor, now)) / TimeBetweenWaits);
    if (ahead > MostApart || ahead < -m_patience)
        return Core::Log::Warning(LogID::ROLLBACK, "The host would have the match {0} ms from here", ahead);
    m_patience += std::min<std::int64_t>(ahead, 0);
    m_anchor = anchor;
}

std::int64_t RollbackFramePacer::TargetOf(const Anchor& anchor, std::int64_t now) const
{
    return anchor.m_substep + (now - anchor.m_serverTime) / FrameStepInterval();
}

void RollbackFramePacer::SetAnchor(std::int64_t serverTime)
{
    m_anchor = {int(m_session.CurrentSubstepFrameNumber()), serverTime};
    if (m_network.IsMasterClient())
        SendFramePacingSync({});
}

} // namespace Rollback
