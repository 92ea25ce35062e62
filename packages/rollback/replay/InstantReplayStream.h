#pragma once

#include "packages/rollback/replay/CircularBufferStream.h"
#include "packages/rollback/replay/IReplayStream.h"

#include <deque>

namespace Rollback
{

// Keeps the latest part of a session in memory, to show it again while it goes on. The capacity, in bytes, has to hold
// a full state with all that follows until the next.
class InstantReplayStream : public IReplayStreamWriter, public IReplayStreamReader
{
public:
    InstantReplayStream(int bufferCapacity, Frame fullStateInterval)
        : m_stream(bufferCapacity),
          m_fullStateInterval(fullStateInterval)
    {
    }

    Frame FullStateInterval() const override { return m_fullStateInterval; }
    void SetReplayConfig(const ReplayConfig& config) override { m_config = config; }
    void OnSessionStarted(Frame frameNumber) override;
    void OnSessionEnded() override {}
    void WriteFrame(Frame frameNumber, bool isFullState, std::span<const std::uint8_t> record) override;

    const ReplayConfig& Config() const override { return m_config; }
    const Core::KVSDictionary* Metadata() const override { return nullptr; }
    Frame FirstFrameNumber() const override { return m_firstFrameNumber; }
    Frame LastFrameNumber() const override { return m_lastFrameNumber; }
    std::vector<ReplayLookup> GetLookupTable() const override { return {m_lookupTable.begin(), m_lookupTable.end()}; }
    int ReadPosition() const override { return m_stream.ReadPosition(); }
    void Seek(int offset) override { m_stream.Seek(offset); }
    bool HasMoreToRead() const override { return m_stream.ReadPosition() != m_stream.BufferEnd(); }
    std::size_t ReadBytes(std::span<std::uint8_t> bytes) override { return m_stream.Read(bytes); }

private:
    CircularBufferStream m_stream;
    Frame m_fullStateInterval;
    ReplayConfig m_config;
    Frame m_firstFrameNumber;
    Frame m_lastFrameNumber;
    std::deque<ReplayLookup> m_lookupTable; // Of the full states that are still there.
};

} // namespace Rollback
