#include "packages/rollback/RollbackInputQueue.h"

namespace Rollback
{

RollbackInputQueue::RollbackInputQueue(const RollbackConfig& config)
    : m_pendingInputQueue(config.m_maxPlayerSlots),
      m_bufferCapacity(config.m_maxInputStateBufferCapacity)
{
}

void RollbackInputQueue::AddPendingInput(int slot, Frame frameNumber, std::span<const std::uint8_t> bytes)
{
    if (frameNumber <= LastFrameNumber(slot))
        return;
    RollbackDataBuffer buffer = GetFreeBuffer();
    buffer.Assign(bytes);
    Queue(slot).Push(frameNumber, std::move(buffer));
}

bool RollbackInputQueue::TakeFront(int slot, RollbackDataBuffer& input)
{
    RollbackDataBuffer& received = Queue(slot).Front().m_value;
    const bool differs = received != input;
    std::swap(received, input);
    ReturnBuffer(received);
    Queue(slot).PopFront();
    return differs;
}

void RollbackInputQueue::RestartSlot(int slot, Frame frameNumber)
{
    SlotQueue& queue = Queue(slot);
    while (!queue.IsEmpty() && queue.Back().m_frameNumber >= frameNumber)
    {
        ReturnBuffer(queue.Back().m_value);
        queue.PopBack();
    }
    queue.SetLastFrameNumber(frameNumber - Frame(1));
}

void RollbackInputQueue::Serialise(Rollback::ByteWriter& writer, Frame lastFrameNumber) const
{
    for (const SlotQueue& queue : m_pendingInputQueue)
        queue.Serialise(writer, lastFrameNumber);
}

void RollbackInputQueue::Deserialise(Rollback::ByteReader& reader, Frame oldestFrameNumber)
{
    for (SlotQueue& queue : m_pendingInputQueue)
        queue.Deserialise(reader, oldestFrameNumber, [this] { return GetFreeBuffer(); });
}

RollbackDataBuffer RollbackInputQueue::GetFreeBuffer()
{
    if (m_inputBufferPool.empty())
        return RollbackDataBuffer(m_bufferCapacity);
    RollbackDataBuffer buffer = std::move(m_inputBufferPool.back());
    m_inputBufferPool.pop_back();
    return buffer;
}

} // namespace Rollback
