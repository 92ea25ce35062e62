#pragma once

#include "packages/core/keyvaluesave/KVSDictionary.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Core
{

// The bytes of save data: MessagePack, compressed with LZ4 where that pays.
//
// What one version writes, all later ones have to read. Reading raises a KVSSerializerException for anything that is
// no such data; it never trusts a length that the bytes name.
class KVSSerializer
{
public:
    KVSSerializer() = delete;

    static std::vector<std::uint8_t> Serialize(const KVSDictionary& dictionary);
    static KVSDictionary Deserialize(std::span<const std::uint8_t> bytes);

    // Dictionaries and lists inside one another, the outermost included. More is refused in both directions.
    static constexpr std::size_t MaximumDepth = 64;
};

} // namespace Core
