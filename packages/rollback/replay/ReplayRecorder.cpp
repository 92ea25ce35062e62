#include "packages/rollback/replay/ReplayRecorder.h"

#include "packages/rollback/RollbackHistory.h"

#include <stdexcept>

namespace Rollback
{

ReplayRecorder::ReplayRecorder(const RollbackConfig& config, IReplayStreamWriter& replayWriter)
    : m_replayWriter(replayWriter),
      m_record(config.m_maxGameStateBufferCapacity, std::size_t(1) << 20)
{
    if (config.m_maxPlayerSlots > ReplayConfig::MaxSupportedPlayerSlots)
        throw std::invalid_argument("More than 16 player slots! This is not supported for replay!");
    for (int i = 0; i < config.m_maxPlayerSlots; ++i)
        m_prevFrameInputData.emplace_back(config.m_maxInputStateBufferCapacity);
    m_replayWriter.SetReplayConfig(
        {config.m_maxPlayerSlots, config.m_maxGameStateBufferCapacity, config.m_maxInputStateBufferCapacity});
}

void ReplayRecorder::OnSessionStarted(Frame oldestFrameNumber)
{
    m_nextFullStateFrameNumber = oldestFrameNumber;
    m_replayWriter.OnSessionStarted(oldestFrameNumber);
}

void ReplayRecorder::RecordFrames(const RollbackHistory& history, int start, int end)
{
    for (int i = start; i < end; ++i)
    {
        const RollbackFrame& frame = history[i];
        const bool isFullState = frame.m_frameNumber == m_nextFullStateFrameNumber;
        m_record.Clear();
        if (isFullState)
        {
            m_nextFullStateFrameNumber += m_replayWriter.FullStateInterval();
            WriteFullRecord(frame);
        }
        else
            WriteChanges(frame);
        m_replayWriter.WriteFrame(frame.m_frameNumber, isFullState, m_record.Written());
        for (std::size_t slot = 0; slot < m_prevFrameInputData.size(); ++slot)
            m_prevFrameInputData[slot].Assign(frame.m_playerInputData[slot].m_data.Bytes());
    }
}

void ReplayRecorder::WriteFullRecord(const RollbackFrame& frame)
{
    m_record.Write(frame.m_frameNumber);
    m_record.Write(ChunkToken::FullState);
    WriteFullFrameState(m_record, frame);
}

void ReplayRecorder::WriteChanges(const RollbackFrame& frame)
{
    std::uint32_t changed = 0;
    for (std::size_t slot = 0; slot < m_prevFrameInputData.size(); ++slot)
        changed |= std::uint32_t(frame.m_playerInputData[slot].m_data != m_prevFrameInputData[slot]) << slot;
    if (frame.m_playerEvents.empty() && changed == 0)
        return;

    m_record.Write(frame.m_frameNumber);
    if (!frame.m_playerEvents.empty())
    {
        m_record.Write(ChunkToken::PlayerEvents);
        WritePlayerEvents(m_record, frame);
    }
    if (changed != 0)
    {
        m_record.Write(ChunkToken::InputEvents);
        WriteInputEvents(m_record, changed, frame);
    }
    m_record.Write(ChunkToken::End);
}

} // namespace Rollback
