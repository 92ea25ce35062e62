#pragma once

#include "packages/core/keyvaluesave/KVSChunk.h"
#include "packages/rollback/replay/IReplayStream.h"

#include <filesystem>

namespace Rollback
{

// A replay file, read whole.
class FileReplayStreamReader : public IReplayStreamReader
{
public:
    // Fails with a std::runtime_error for a file that is missing or damaged, with the cause nested in it.
    explicit FileReplayStreamReader(const std::filesystem::path& filePath);

    const ReplayConfig& Config() const override { return m_config; }
    const Core::KVSDictionary* Metadata() const override { return &m_metadata.Data(); }
    Frame FirstFrameNumber() const override { return m_firstFrameNumber; }
    Frame LastFrameNumber() const override { return m_lastFrameNumber; }
    std::vector<ReplayLookup> GetLookupTable() const override { return m_lookupTable; }

    int ReadPosition() const override { return m_position; }
    void Seek(int offset) override { m_position = offset; }
    bool HasMoreToRead() const override { return m_position < m_end; }
    std::size_t ReadBytes(std::span<std::uint8_t> bytes) override;

private:
    void ReadHeader();
    void ReadTrailer();

    std::vector<std::uint8_t> m_bytes;
    ReplayConfig m_config;
    Core::KVSChunk m_metadata;
    Frame m_firstFrameNumber;
    Frame m_lastFrameNumber;
    std::vector<ReplayLookup> m_lookupTable;
    int m_position = 0;
    int m_end = 0; // Of the frame records.
};

} // namespace Rollback
