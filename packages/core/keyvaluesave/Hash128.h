#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Core
{

struct Hash128
{
    std::uint64_t m_first = 0;
    std::uint64_t m_second = 0;

    bool operator==(const Hash128&) const = default;
};

// The MD5 digest of the data: it finds damage, not forgery.
Hash128 GenerateHash(std::span<const std::uint8_t> data);
// Both halves little-endian.
Hash128 ByteArrayToHash128(std::span<const std::uint8_t, 16> bytes);

// 32 hexadecimal digits, in the order of the digest's bytes.
std::string ToText(const Hash128& hash);
std::optional<Hash128> ParseHash128(std::string_view text);

} // namespace Core
