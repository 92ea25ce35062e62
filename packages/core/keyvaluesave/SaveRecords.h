#pragma once

#include "packages/core/keyvaluesave/Hash128.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Core
{

// A saved chunk as it stands in a stream of records: its id, the hash of its data, and the data.
struct SaveRecord
{
    std::uint32_t m_chunkId = 0;
    std::optional<Hash128> m_hash; // None if the record is damaged before its data.
    std::span<const std::uint8_t> m_data;

    // Whether the data is what was written. The id has no such protection.
    bool IsSound() const { return m_hash && *m_hash == GenerateHash(m_data); }
};

// No save comes near it: what is larger is something else, or damaged.
constexpr std::size_t MaximumSaveSize = 16 << 20;

// Reads records from bytes in memory; their data refers to the reader's copy.
class KeyValueSaveReader
{
public:
    explicit KeyValueSaveReader(std::vector<std::uint8_t> stream) : m_stream(std::move(stream)) {}

    // The next record, damaged or not. None at the end.
    std::optional<SaveRecord> ReadChunk();

    // The next record with this id.
    std::optional<SaveRecord> PeekChunk(std::uint32_t chunkId);

    // After a damaged record, whose length can't be trusted: goes to the next sound one. It ends the stream when that
    // takes too much time, since bytes may look like the beginnings of many long records.
    void SkipDamage();

private:
    std::vector<std::uint8_t> m_stream;
    std::size_t m_lastRecord = 0;
    std::size_t m_position = 0;
    std::size_t m_searched = 0; // Bytes of what could have been records.
};

class KeyValueSaveWriter
{
public:
    void WriteChunk(std::uint32_t chunkId, std::span<const std::uint8_t> data);
    const std::vector<std::uint8_t>& Stream() const { return m_stream; }

private:
    std::vector<std::uint8_t> m_stream;
};

} // namespace Core
