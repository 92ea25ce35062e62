#pragma once

#include "packages/core/keyvaluesave/KVSException.h"

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <span>
#include <vector>

#include <msgpack.hpp>

// What the sources that encode save data share. Heavy: for source files only.
namespace Core
{

// Where a msgpack::packer writes to.
struct MessagePackOutput
{
    std::vector<std::uint8_t> m_bytes;

    void write(const char* data, std::size_t size)
    {
        m_bytes.resize(m_bytes.size() + size);
        std::copy_n(data, size, m_bytes.end() - std::ptrdiff_t(size));
    }

    // For the forms that the packer would shorten to others.
    void WriteBigEndian(std::unsigned_integral auto value)
    {
        for (int shift = 8 * (sizeof(value) - 1); shift >= 0; shift -= 8)
            m_bytes.push_back(std::uint8_t(value >> shift));
    }
};

template<std::unsigned_integral T>
T ReadBigEndian(const char* bytes)
{
    T value = 0;
    for (std::size_t i = 0; i < sizeof(T); ++i)
        value = T(value << 8 | std::uint8_t(bytes[i]));
    return value;
}

// Parses one item and moves the offset behind it. Its texts and blobs refer to the bytes.
msgpack::object_handle ParseMessagePack(std::span<const std::uint8_t> bytes, std::size_t& offset);
msgpack::object_handle ParseMessagePack(std::span<const std::uint8_t> bytes);

} // namespace Core
