#include "packages/rollback/replay/InstantReplayStream.h"

namespace Rollback
{

void InstantReplayStream::OnSessionStarted(Frame frameNumber)
{
    m_stream.Reset();
    m_lookupTable.clear();
    m_firstFrameNumber = frameNumber;
    m_lastFrameNumber = frameNumber;
}

void InstantReplayStream::WriteFrame(Frame frameNumber, bool isFullState, std::span<const std::uint8_t> record)
{
    m_lastFrameNumber = frameNumber;
    if (isFullState)
        m_lookupTable.push_back({frameNumber, m_stream.BufferEnd()});
    m_stream.Write(record);

    while (!m_lookupTable.empty() && m_lookupTable.front().m_offset < m_stream.BufferStart())
        m_lookupTable.pop_front();
    if (!m_lookupTable.empty())
        m_firstFrameNumber = m_lookupTable.front().m_frameNumber;
}

} // namespace Rollback
