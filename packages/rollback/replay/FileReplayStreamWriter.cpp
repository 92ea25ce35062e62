#include "packages/rollback/replay/FileReplayStreamWriter.h"

#include "engine/diagnostics/Console.h"

namespace Rollback
{

FileReplayStreamWriter::~FileReplayStreamWriter()
{
    try
    {
        OnSessionEnded();
    }
    catch (...)
    {
        Engine::Console::Current().Exception(std::current_exception());
    }
}

void FileReplayStreamWriter::OnSessionStarted(Frame frameNumber)
{
    OnSessionEnded();
    m_lastFrameNumber = frameNumber;
    m_lookupTable.clear();
    m_file.exceptions(std::ios::badbit | std::ios::failbit);
    m_file.open(m_filePath, std::ios::binary | std::ios::trunc);

    m_metadata.Data().SetInt(ReplayConfig::FullStateIntervalKey, int(m_fullStateInterval));
    const std::vector<std::uint8_t>& metadata = m_metadata.ToBytes(false);
    Rollback::ByteWriter header(16);
    header.Write(m_config.m_maxPlayerSlots);
    header.Write(m_config.m_maxGameStateBufferCapacity);
    header.Write(m_config.m_maxInputStateBufferCapacity);
    header.Write(std::int32_t(metadata.size()));
    Write(header.Written());
    Write(metadata);
}

void FileReplayStreamWriter::OnSessionEnded()
{
    if (!m_file.is_open())
        return;
    Rollback::ByteWriter trailer(12 + m_lookupTable.size() * sizeof(ReplayLookup));
    trailer.Write(m_lastFrameNumber);
    trailer.Write(std::int32_t(m_lookupTable.size()));
    for (const ReplayLookup& lookup : m_lookupTable)
    {
        trailer.Write(lookup.m_frameNumber);
        trailer.Write(lookup.m_offset);
    }
    trailer.Write(std::int32_t(trailer.Position()));
    Write(trailer.Written());
    m_file.close();
}

void FileReplayStreamWriter::WriteFrame(Frame frameNumber, bool isFullState, std::span<const std::uint8_t> record)
{
    m_lastFrameNumber = frameNumber;
    if (isFullState)
        m_lookupTable.push_back({frameNumber, std::int32_t(m_file.tellp())});
    Write(record);
}

void FileReplayStreamWriter::Write(std::span<const std::uint8_t> bytes)
{
    m_file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}

} // namespace Rollback
