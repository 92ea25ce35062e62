#include "packages/rollback/RollbackTimeline.h"

namespace Rollback
{

RollbackTimeline::RollbackTimeline(const RollbackConfig& config) : m_frameHistory(config), m_playerInputQueues(config)
{
}

const FrameQueue<PlayerChange>::Entry* RollbackTimeline::FindWaitingPlayerEvent(std::string_view playerId) const
{
    const FrameQueue<PlayerChange>::Entry* found = nullptr;
    for (const auto& entry : m_playerEventQueue.Entries())
        if (entry.m_value.m_player.m_playerId == playerId)
            found = &entry;
    return found;
}

bool RollbackTimeline::IsUpToDate() const
{
    const Frame newest = m_frameHistory.GetLastFrame()->m_frameNumber;
    const auto isForLater = [newest](const auto& queue)
    { return queue.IsEmpty() || queue.Entries().Front().m_frameNumber > newest; };
    return isForLater(m_playerEventQueue) && isForLater(m_hostEventQueue) &&
           std::ranges::all_of(m_playerInputQueues.Queues(), isForLater) &&
           std::all_of(
               m_frameHistory.begin(), m_frameHistory.end(),
               [](const RollbackFrame& frame) { return frame.m_processedPlayerEvents == frame.m_playerEvents.size(); });
}

Frame RollbackTimeline::LastPossibleFrame() const
{
    // Others are up to one prediction window ahead of this peer's inputs, and up to two more while this peer joins. The
    // fourth is to spare.
    return m_frameHistory.GetLastFrame()->m_frameNumber + Frame(4 * m_frameHistory.Capacity());
}

void RollbackTimeline::Serialise(Rollback::ByteWriter& writer) const
{
    const Frame last = LastPossibleFrame();
    m_frameHistory.Serialise(writer);
    m_playerEventQueue.Serialise(writer, last);
    m_hostEventQueue.Serialise(writer, last);
    m_playerInputQueues.Serialise(writer, last);
}

RollbackTimeline RollbackTimeline::Deserialise(Rollback::ByteReader& reader, const RollbackConfig& config)
{
    RollbackTimeline timeline(config);
    timeline.m_frameHistory.Deserialise(reader);
    const Frame oldest = timeline.m_frameHistory.GetFirstFrame()->m_frameNumber;
    timeline.m_playerEventQueue.Deserialise(reader, oldest, [] { return PlayerChange(); });
    timeline.m_hostEventQueue.Deserialise(
        reader, oldest, [&] { return RollbackDataBuffer(config.m_maxInputStateBufferCapacity); });
    timeline.m_playerInputQueues.Deserialise(reader, oldest);
    if (std::max(timeline.m_playerEventQueue.LastFrameNumber(), timeline.m_hostEventQueue.LastFrameNumber()) >
        timeline.LastPossibleFrame())
        throw std::out_of_range("Nobody can have decided anything for so late a frame");
    if (!reader.Remaining().empty())
        throw std::out_of_range("More bytes than a timeline has");
    return timeline;
}

} // namespace Rollback
