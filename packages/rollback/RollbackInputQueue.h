#pragma once

#include "packages/rollback/FrameQueue.h"
#include "packages/rollback/RollbackConfig.h"
#include "packages/rollback/RollbackDataBuffer.h"

#include <vector>

namespace Rollback
{

// The inputs that players sent, by slot, until their frame takes them. Buffers go round between the queues and the
// frames.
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

    // Puts the oldest input into a frame. True if it differs from what the frame held.
    bool TakeFront(int slot, RollbackDataBuffer& input);

    // The slot changes hands with this frame: what its old player sent for it and later is void.
    void RestartSlot(int slot, Frame frameNumber);

    void Serialise(Rollback::ByteWriter& writer, Frame lastFrameNumber) const;
    void Deserialise(Rollback::ByteReader& reader, Frame oldestFrameNumber); // Into an empty queue.

private:
    using SlotQueue = FrameQueue<RollbackDataBuffer>;

    SlotQueue& Queue(int slot) { return m_pendingInputQueue[std::size_t(slot)]; }
    const SlotQueue& Queue(int slot) const { return m_pendingInputQueue[std::size_t(slot)]; }
    RollbackDataBuffer GetFreeBuffer();
    void ReturnBuffer(RollbackDataBuffer& buffer) { m_inputBufferPool.push_back(std::move(buffer)); }

    std::vector<SlotQueue> m_pendingInputQueue;
    std::vector<RollbackDataBuffer> m_inputBufferPool;
    std::size_t m_bufferCapacity;
};

} // namespace Rollback
