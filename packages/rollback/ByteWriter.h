#pragma once

#include "packages/rollback/ByteFormat.h"

#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>

namespace Rollback
{

// Says which part of a record starts at an offset, so that a difference between two records can be named.
struct ByteField
{
    std::size_t m_offset;
    const char* m_name;
    int m_index; // -1 for a field that there is one of.
};

// Writes values in the byte format. A write that doesn't fit fails with a std::overflow_error and writes nothing.
class ByteWriter
{
public:
    // Into a buffer of its own, which grows up to the larger of the two sizes.
    explicit ByteWriter(std::size_t initialSize, std::size_t maxSize = 0);

    // Straight into the caller's bytes.
    explicit ByteWriter(std::span<std::uint8_t> bytes, std::vector<ByteField>* fields = nullptr);

    ByteWriter(const ByteWriter&) = delete;
    ByteWriter& operator=(const ByteWriter&) = delete;

    template<ByteValue T>
    void Write(T value)
    {
        std::memcpy(Take(sizeof(T)), &value, sizeof(T));
    }
    void WriteBytes(std::span<const std::uint8_t> bytes);
    void WriteText(std::string_view text, TextForm form);

    // An int32 count and the items.
    template<ByteValue T>
    void WriteArray(std::span<const T> items)
    {
        Write(std::int32_t(items.size()));
        WriteBytes({reinterpret_cast<const std::uint8_t*>(items.data()), items.size_bytes()});
    }

    // Names what is written next, for whoever asked for field names; costs nothing otherwise.
    void Field(const char* name, int index = -1)
    {
        if (m_fields)
            m_fields->push_back({m_position, name, index});
    }

    // Makes room for so many more bytes, if it can have them.
    bool TryReserve(std::size_t count) { return count <= m_bytes.size() - m_position || Grow(count); }

    std::size_t Position() const { return m_position; }
    void Seek(std::size_t position);
    void Clear();

    // Everything written, also what lies behind the position after a Seek.
    std::span<const std::uint8_t> Written() const { return m_bytes.first(std::max(m_position, m_length)); }

private:
    std::uint8_t* Take(std::size_t count);
    bool Grow(std::size_t count);

    std::vector<std::uint8_t> m_own;
    std::span<std::uint8_t> m_bytes;
    std::size_t m_position = 0;
    std::size_t m_length = 0;
    std::size_t m_maxCapacity;
    std::vector<ByteField>* m_fields = nullptr;
};

} // namespace Rollback
