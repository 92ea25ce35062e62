#pragma once

#include "packages/rollback/FrameQueue.h"
#include "packages/rollback/PlayerData.h"
#include "packages/rollback/RollbackHistory.h"
#include "packages/rollback/RollbackInputQueue.h"

namespace Rollback
{

// The data of a session: the frames that a rollback can reach, and what has been received for later ones. Serialised,
// it is all that another peer needs to join at this moment.
struct RollbackTimeline
{
    explicit RollbackTimeline(const RollbackConfig& config);

    RollbackHistory m_frameHistory;
    FrameQueue<PlayerChange> m_playerEventQueue;
    FrameQueue<RollbackDataBuffer> m_hostEventQueue;
    RollbackInputQueue m_playerInputQueues;

    // The latest of the player's joins and leaves that are queued for later frames, or null.
    const FrameQueue<PlayerChange>::Entry* FindWaitingPlayerEvent(std::string_view playerId) const;

    // Whatever has arrived for stored frames is in them, and only what is for later ones waits.
    bool IsUpToDate() const;

    // The latest frame for which an honest peer can have sent anything, since all peers wait for each other's inputs.
    Frame LastPossibleFrame() const;

    // Leaves out what is for frames after LastPossibleFrame: its sender will be thrown out before then.
    void Serialise(Rollback::ByteWriter& writer) const;

    // Raises an exception unless the bytes are one complete timeline of this configuration.
    static RollbackTimeline Deserialise(Rollback::ByteReader& reader, const RollbackConfig& config);
};

} // namespace Rollback
