#pragma once

#include "packages/rollback/FrameQueue.h"
#include "packages/rollback/PlayerData.h"
#include "packages/rollback/RollbackHistory.h"
#include "packages/rollback/RollbackInputQueue.h"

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

    // Honest peers send nothing for a later frame, wherever each of them is by now: they wait for each other's inputs.
    Frame LastPossibleFrame() const;

    // Without what was sent for impossible frames. Its sender is out before those come.
    void Serialise(Rollback::ByteWriter& writer) const;

    // Fails for bytes that don't make a whole timeline of this configuration.
    static RollbackTimeline Deserialise(Rollback::ByteReader& reader, const RollbackConfig& config);
};

} // namespace Rollback
