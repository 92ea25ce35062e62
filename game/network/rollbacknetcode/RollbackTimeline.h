#pragma once

#include "game/network/rollbacknetcode/FrameQueue.h"
#include "game/network/rollbacknetcode/PlayerData.h"
#include "game/network/rollbacknetcode/RollbackHistory.h"
#include "game/network/rollbacknetcode/RollbackInputQueue.h"

namespace Rollback
{

// All that a session knows: the recent frames, and what was received for frames to come. Its byte form is what a peer
// needs to carry on from here.
struct RollbackTimeline
{
    explicit RollbackTimeline(const RollbackConfig& config);

    RollbackHistory m_frameHistory;
    FrameQueue<PlayerChange> m_playerEventQueue;
    FrameQueue<RollbackDataBuffer> m_hostEventQueue;
    RollbackInputQueue m_playerInputQueues;

    // The last join or leave of a player that still waits for its frame, or null.
    const FrameQueue<PlayerChange>::Entry* FindWaitingPlayerEvent(std::string_view playerId) const;

    void Serialise(Utils::ByteWriter& writer) const;

    // Fails for bytes that don't make a whole timeline of this configuration.
    static RollbackTimeline Deserialise(Utils::ByteReader& reader, const RollbackConfig& config);
};

} // namespace Rollback
