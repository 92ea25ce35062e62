#include "packages/rollback/replay/FileReplayStreamReader.h"

#include "engine/text/Format.h"

#include <fstream>
#include <stdexcept>

namespace Rollback
{

namespace
{

// Sub-steps are counted in 32 bits too.
Frame ReadFrameNumber(Rollback::ByteReader& reader)
{
    const auto frameNumber = reader.Read<Frame>();
    if (frameNumber.IsNone() || frameNumber > Frame(std::numeric_limits<std::int32_t>::max() / 256))
        throw std::out_of_range("Not a frame number");
    return frameNumber;
}

} // namespace

FileReplayStreamReader::FileReplayStreamReader(const std::filesystem::path& filePath)
{
    try
    {
        std::ifstream file;
        file.exceptions(std::ios::badbit | std::ios::failbit);
        file.open(filePath, std::ios::binary);
        m_bytes.resize(std::filesystem::file_size(filePath));
        file.read(reinterpret_cast<char*>(m_bytes.data()), std::streamsize(m_bytes.size()));
        ReadHeader();
        ReadTrailer();
    }
    catch (...)
    {
        std::throw_with_nested(std::runtime_error("Unable to load replay file! File is corrupted!"));
    }
}

void FileReplayStreamReader::ReadHeader()
{
    Rollback::ByteReader reader(m_bytes);
    m_config.m_maxPlayerSlots = reader.Read<std::uint8_t>();
    if (m_config.m_maxPlayerSlots > ReplayConfig::MaxSupportedPlayerSlots)
        throw std::out_of_range(
            Engine::Format("Unexpected maxPlayerSlots of more than 16! {0}", m_config.m_maxPlayerSlots));
    if (m_config.m_maxPlayerSlots < 1)
        throw std::out_of_range("A replay without player slots");
    m_config.m_maxGameStateBufferCapacity = reader.Read<std::uint16_t>();
    m_config.m_maxInputStateBufferCapacity = reader.Read<std::uint16_t>();
    m_metadata.Load(reader.ReadBytes(reader.Read<std::uint32_t>()));
    m_position = int(reader.Position());
    m_firstFrameNumber = ReadFrameNumber(reader);
}

void FileReplayStreamReader::ReadTrailer()
{
    const auto records = std::span<const std::uint8_t>(m_bytes).subspan(std::size_t(m_position));
    Rollback::ByteReader lengthReader(records.last(sizeof(std::uint32_t)));
    const auto length = lengthReader.Read<std::uint32_t>();
    if (length > records.size() - sizeof(length))
        throw std::out_of_range("The trailer is longer than the file");
    m_end = int(m_bytes.size() - sizeof(length) - length);

    Rollback::ByteReader reader(records.last(length + sizeof(length)).first(length));
    m_lastFrameNumber = ReadFrameNumber(reader);
    const auto count = reader.Read<std::uint32_t>();
    if (!reader.CanRead(count * sizeof(ReplayLookup)))
        throw std::out_of_range("The lookup table is longer than the trailer");
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const Frame frameNumber = ReadFrameNumber(reader);
        const auto offset = reader.Read<std::int32_t>();
        if (offset < m_position || offset >= m_end)
            throw std::out_of_range("A full state outside the records");
        m_lookupTable.push_back({frameNumber, offset});
    }

    // Full states come at equal distances, up to the end.
    const int interval = m_metadata.Data().GetInt(ReplayConfig::FullStateIntervalKey, 0);
    if (interval <= 0 || interval > int(ReplayConfig::LongestFullStateInterval) ||
        int(m_lastFrameNumber - m_firstFrameNumber) / interval + 1 != int(count))
        throw std::out_of_range("A last frame that was never recorded");
}

std::size_t FileReplayStreamReader::ReadBytes(std::span<std::uint8_t> bytes)
{
    const std::size_t count = std::min(bytes.size(), std::size_t(m_end - m_position));
    std::copy_n(m_bytes.begin() + m_position, count, bytes.begin());
    m_position += int(count);
    return count;
}

} // namespace Rollback
