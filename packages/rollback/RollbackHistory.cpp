#include "packages/rollback/RollbackHistory.h"

#include <limits>
#include <stdexcept>

namespace Rollback
{

RollbackHistory::RollbackHistory(const RollbackConfig& config)
    : m_substeps(config.m_substeps),
      m_validInputMask((std::uint32_t(1) << config.m_maxPlayerSlots) - 1)
{
    for (int i = 0; i < config.m_maxPredictionFrames; ++i)
        m_frames.emplace_back(config);
}

RollbackFrame* RollbackHistory::TryAddNewFrame()
{
    return IsFull() ? nullptr : &(*this)[m_end++];
}

int RollbackHistory::PruneConfirmedFrames()
{
    // Inputs arrive in order, so each one also confirms the player's earlier ones.
    const int oldStart = m_start;
    std::uint32_t confirmed = 0;
    for (int i = m_end - 1; i >= oldStart; --i)
    {
        confirmed |= (*this)[i].GetConfirmedPlayerInputFlag();
        if (confirmed != m_validInputMask)
            continue;
        m_start = std::min(i + 1, m_end - 1);
        break;
    }
    return oldStart;
}

bool RollbackHistory::IsGapless() const
{
    Frame expected = m_substeps.ToFrames(m_currentSubstepFrame) - Frame(m_end - m_start);
    return std::all_of(begin(), end(), [&](const RollbackFrame& frame) { return frame.m_frameNumber == ++expected; });
}

void RollbackHistory::Serialise(Rollback::ByteWriter& writer) const
{
    writer.Write(std::int32_t(m_currentSubstepFrame));
    (*this)[m_start].SerialiseFullFrameData(writer);
    writer.Write(std::uint8_t(m_end - m_start - 1));
    for (int i = m_start + 1; i < m_end; ++i)
        (*this)[i].SerialiseChanges(writer);
}

void RollbackHistory::Deserialise(Rollback::ByteReader& reader)
{
    m_currentSubstepFrame = reader.Read<SubFrame>();
    m_frames[0].DeserialiseFullFrameData(reader);
    m_start = 0;
    m_end = 1 + reader.Read<std::uint8_t>();
    const Frame oldest = m_frames[0].m_frameNumber;
    constexpr SubFrame Limit(std::numeric_limits<int>::max() / 2); // Leaves room to go on.
    if (m_end > Capacity() || oldest.IsNone() || m_currentSubstepFrame.IsNone() || m_currentSubstepFrame > Limit ||
        m_substeps.ToFrames(m_currentSubstepFrame) - oldest != Frame(m_end - 1))
        throw std::out_of_range("The frames don't fit the session");

    for (int i = 1; i < m_end; ++i)
    {
        m_frames[std::size_t(i)].m_frameNumber = oldest + Frame(i);
        m_frames[std::size_t(i)].DeserialiseChanges(reader);
    }
}

} // namespace Rollback
