#pragma once

#include "packages/core/keyvaluesave/KVSChunk.h"
#include "packages/rollback/replay/IReplayStream.h"

#include <filesystem>
#include <fstream>

namespace Rollback
{

// Writes a replay file: configuration and metadata, the frame records, and a trailer that says where the full states
// are. A file without the trailer can't be played. Failing to write raises an exception.
class FileReplayStreamWriter : public IReplayStreamWriter
{
public:
    explicit FileReplayStreamWriter(Frame fullStateInterval)
        : m_fullStateInterval(std::min(fullStateInterval, ReplayConfig::LongestFullStateInterval))
    {
    }
    ~FileReplayStreamWriter() override;

    // Changes to these two take effect with the next recording.
    std::filesystem::path m_filePath;
    Core::KVSDictionary& MetaData() { return m_metadata.Data(); }

    Frame FullStateInterval() const override { return m_fullStateInterval; }
    void SetReplayConfig(const ReplayConfig& config) override { m_config = config; }
    void OnSessionStarted(Frame frameNumber) override;
    void OnSessionEnded() override;
    void WriteFrame(Frame frameNumber, bool isFullState, std::span<const std::uint8_t> record) override;

private:
    void Write(std::span<const std::uint8_t> bytes);

    Frame m_fullStateInterval;
    ReplayConfig m_config;
    Core::KVSChunk m_metadata;
    std::ofstream m_file;
    std::vector<ReplayLookup> m_lookupTable;
    Frame m_lastFrameNumber;
};

} // namespace Rollback
