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

void RollbackTimeline::Serialise(Rollback::ByteWriter& writer) const
{
    m_frameHistory.Serialise(writer);
    m_playerEventQueue.Serialise(writer);
    m_hostEventQueue.Serialise(writer);
    m_playerInputQueues.Serialise(writer);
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
    if (!reader.Remaining().empty())
        throw std::out_of_range("More bytes than a timeline has");
    return timeline;
}

} // namespace Rollback
