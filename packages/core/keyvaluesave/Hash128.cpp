/*
 * Computes MD5 digests and converts them between bytes, two 64-bit halves and text. Both
 * conversions go byte by byte in digest order, so ParseHash128 reads back exactly what ToText
 * wrote, on a machine of either byte order.
 */
#include "packages/core/keyvaluesave/Hash128.h"

#include <array>
#include <charconv>
#include <stdexcept>

#include <openssl/evp.h>

namespace Core
{

namespace
{
constexpr std::size_t ByteCount = 16;
constexpr std::size_t TextLength = 2 * ByteCount;
} // namespace

Hash128 GenerateHash(std::span<const std::uint8_t> data)
{
    std::array<std::uint8_t, ByteCount> digest;
    if (!EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_md5(), nullptr))
        throw std::runtime_error("MD5 is not available");
    return ByteArrayToHash128(digest);
}

Hash128 ByteArrayToHash128(std::span<const std::uint8_t, ByteCount> bytes)
{
    Hash128 hash;
    for (unsigned i = 0; i < 8; ++i)
    {
        // Widened before the shift, as an int could not hold byte 7 moved up by 56 bits. Bytes 01
        // 02 followed by zeros give 0x0201.
        hash.m_first |= std::uint64_t(bytes[i]) << 8 * i;
        hash.m_second |= std::uint64_t(bytes[i + 8]) << 8 * i;
    }
    return hash;
}

std::string ToText(const Hash128& hash)
{
    std::string text;
    text.reserve(TextLength);
    for (const std::uint64_t half : {hash.m_first, hash.m_second})
        for (unsigned i = 0; i < 8; ++i)
        {
            // The high digit of a byte comes first: 0x2f gives "2", then "f".
            text += "0123456789abcdef"[half >> (8 * i + 4) & 15];
            text += "0123456789abcdef"[half >> 8 * i & 15];
        }
    return text;
}

std::optional<Hash128> ParseHash128(std::string_view text)
{
    if (text.size() != TextLength)
        return std::nullopt;
    std::array<std::uint8_t, ByteCount> bytes;
    for (std::size_t i = 0; i < ByteCount; ++i)
    {
        const char* end = text.data() + 2 * i + 2;
        // Parsing stops at the first character that is no hexadecimal digit, so both must be
        // consumed: "1g" stops one short and is refused. Capital digits are accepted too.
        if (std::from_chars(end - 2, end, bytes[i], 16).ptr != end)
            return std::nullopt;
    }
    return ByteArrayToHash128(bytes);
}

} // namespace Core
