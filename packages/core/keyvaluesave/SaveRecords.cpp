/*
 * Reads and writes a save as a row of records, each with a hash by which damage is noticed. The
 * reader moves through its bytes with m_position and remembers in m_lastRecord where the latest
 * record began, which is where SkipDamage starts its search. The writer only appends.
 */
#include "packages/core/keyvaluesave/SaveRecords.h"

#include <algorithm>

namespace Core
{

// A record: id, length of the hash's text, that text, length of the data, data. Integers are little-endian.
namespace
{

constexpr std::size_t HashLengthOffset = 4;
constexpr std::size_t HashOffset = 5;
constexpr std::size_t HashLength = 32;
constexpr std::size_t DataLengthOffset = HashOffset + HashLength;
// 4 + 1 + 32 + 4 = 41 bytes stand before the data.
constexpr std::size_t HeaderSize = DataLengthOffset + 4;
constexpr std::size_t MaximumSearch = 4 * MaximumSaveSize;

std::uint32_t ReadInteger(std::span<const std::uint8_t> bytes)
{
    return bytes[0] | std::uint32_t(bytes[1]) << 8 | std::uint32_t(bytes[2]) << 16 | std::uint32_t(bytes[3]) << 24;
}

// Lowest byte first, as ReadInteger expects: 0x01020304 becomes 04 03 02 01.
void AppendInteger(std::vector<std::uint8_t>& bytes, std::uint32_t value)
{
    for (unsigned shift = 0; shift < 32; shift += 8)
        bytes.push_back(std::uint8_t(value >> shift));
}

} // namespace

std::optional<SaveRecord> KeyValueSaveReader::ReadChunk()
{
    const auto rest = std::span<const std::uint8_t>(m_stream).subspan(m_position);
    if (rest.empty())
        return std::nullopt;
    m_lastRecord = m_position;
    // Until the header proves usable, the record counts as taking all the rest, so a damaged one
    // ends the reading unless SkipDamage moves the position back.
    m_position = m_stream.size();

    SaveRecord record;
    if (rest.size() >= HashLengthOffset)
        record.m_chunkId = ReadInteger(rest);
    if (rest.size() < HeaderSize || rest[HashLengthOffset] != HashLength)
        return record;
    const std::uint32_t length = ReadInteger(rest.subspan(DataLengthOffset));
    if (length > MaximumSaveSize)
        return record;

    record.m_hash = ParseHash128({reinterpret_cast<const char*>(&rest[HashOffset]), HashLength});
    // Data that is cut short is returned as far as it goes; its hash then shows the damage.
    record.m_data = rest.subspan(HeaderSize, std::min<std::size_t>(length, rest.size() - HeaderSize));
    m_position = m_lastRecord + HeaderSize + record.m_data.size();
    return record;
}

// Moves past the records it skips and past the one it returns, so a later call doesn't find them
// again.
std::optional<SaveRecord> KeyValueSaveReader::PeekChunk(std::uint32_t chunkId)
{
    std::optional<SaveRecord> record = ReadChunk();
    while (record && record->m_chunkId != chunkId)
        record = ReadChunk();
    return record;
}

void KeyValueSaveReader::SkipDamage()
{
    std::size_t start = m_lastRecord;
    std::optional<SaveRecord> record;
    do
    {
        // Tries each byte after the damaged record's start as a possible beginning.
        m_position = ++start;
        record = ReadChunk();
        if (record && record->m_hash)
            m_searched += record->m_data.size();
    } while (record && m_searched <= MaximumSearch && !record->IsSound());
    // Back to the start of the record found, so that the next ReadChunk returns it. m_searched
    // isn't reset, so the limit holds for all calls together.
    m_position = m_searched <= MaximumSearch ? start : m_stream.size();
}

void KeyValueSaveWriter::WriteChunk(std::uint32_t chunkId, std::span<const std::uint8_t> data)
{
    // Checked before anything is appended, so a throw leaves the stream as it was.
    if (data.size() > MaximumSaveSize)
        throw std::length_error("Too much data for one chunk");
    const std::string hash = ToText(GenerateHash(data));
    AppendInteger(m_stream, chunkId);
    m_stream.push_back(HashLength);
    m_stream.insert(m_stream.end(), hash.begin(), hash.end());
    AppendInteger(m_stream, std::uint32_t(data.size()));
    m_stream.insert(m_stream.end(), data.begin(), data.end());
}

} // namespace Core
