#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Core
{

// MessagePack data inside a MessagePack envelope of LZ4 blocks. Small data is left as it is.
std::vector<std::uint8_t> CompressBlocks(std::vector<std::uint8_t> data);

// Takes either form. Raises a KVSSerializerException for a damaged one.
std::vector<std::uint8_t> DecompressBlocks(std::span<const std::uint8_t> data);

} // namespace Core
