#pragma once

#include "packages/rollback/ByteFormat.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <vector>

namespace Rollback
{

// Reads values in the byte format from bytes that somebody else keeps. Reading more than there is fails with a
// std::overflow_error, before anything is allocated for it.
class ByteReader
{
public:
    explicit ByteReader(std::span<const std::uint8_t> bytes) : m_bytes(bytes) {}

    template<ByteValue T>
    T Read()
    {
        if constexpr (std::same_as<T, bool>)
            return Read<std::uint8_t>() != 0;
        else
        {
            T value;
            std::memcpy(&value, ReadBytes(sizeof(T)).data(), sizeof(T));
            return value;
        }
    }

    // A view of the next bytes.
    std::span<const std::uint8_t> ReadBytes(std::size_t count);

    // These reuse what the text or the array holds already.
    void ReadText(std::string& text, TextForm form);
    template<ByteValue T>
    void ReadArray(std::vector<T>& items)
    {
        const auto count = Read<std::int32_t>();
        const auto bytes = ReadBytes(count < 0 ? SIZE_MAX : std::size_t(count) * sizeof(T));
        items.resize(std::size_t(count));
        std::ranges::copy(bytes, reinterpret_cast<std::uint8_t*>(items.data()));
    }

    std::string ReadText(TextForm form)
    {
        std::string text;
        ReadText(text, form);
        return text;
    }

    bool CanRead(std::size_t count) const { return count <= m_bytes.size() - m_position; }
    std::size_t Position() const { return m_position; }
    std::span<const std::uint8_t> Remaining() const { return m_bytes.subspan(m_position); }

private:
    std::span<const std::uint8_t> m_bytes;
    std::size_t m_position = 0;
};

} // namespace Rollback
