#pragma once

#include "packages/rollback/FrameQueue.h"
#include "packages/rollback/RollbackConfig.h"
#include "packages/rollback/RollbackDataBuffer.h"

#include <vector>

namespace Rollback
{

// Received inputs, by slot, until the frames that they are for are simulated. Taking one swaps its buffer with that of
// the frame, and a pool keeps the free ones, so that nothing is allocated during play.
class RollbackInputQueue
{
public:
    explicit RollbackInputQueue(const RollbackConfig& config);

    bool IsEmpty(int slot) const { return Queue(slot).IsEmpty(); }
    Frame FrontFrameNumber(int slot) const { return Queue(slot).Entries().Front().m_frameNumber; }
    Frame LastFrameNumber(int slot) const { return Queue(slot).LastFrameNumber(); }
    void SetLastFrameNumber(int slot, Frame frameNumber) { Queue(slot).SetLastFrameNumber(frameNumber); }

    // Ignores an input that is not newer than the slot's last one.
    void AddPendingInput(int slot, Frame frameNumber, std::span<const std::uint8_t> bytes);

    // Moves the slot's oldest input into a frame. True if it differs from what was predicted there.
    bool TakeFront(int slot, RollbackDataBuffer& input);

    // Another player has the slot from this frame on: drops the old player's inputs for it and for later frames.
    void RestartSlot(int slot, Frame frameNumber);

    void Serialise(Rollback::ByteWriter& writer, Frame lastFrameNumber) const;
    void Deserialise(Rollback::ByteReader& reader, Frame oldestFrameNumber); // Into an empty queue.

    using SlotQueue = FrameQueue<RollbackDataBuffer>;
    std::span<const SlotQueue> Queues() const { return m_pendingInputQueue; } // By slot.

private:
    SlotQueue& Queue(int slot) { return m_pendingInputQueue[std::size_t(slot)]; }
    const SlotQueue& Queue(int slot) const { return m_pendingInputQueue[std::size_t(slot)]; }
    RollbackDataBuffer GetFreeBuffer();
    void ReturnBuffer(RollbackDataBuffer& buffer) { m_inputBufferPool.push_back(std::move(buffer)); }

    std::vector<SlotQueue> m_pendingInputQueue;
    std::vector<RollbackDataBuffer> m_inputBufferPool;
    std::size_t m_bufferCapacity;
};

} // namespace Rollback
