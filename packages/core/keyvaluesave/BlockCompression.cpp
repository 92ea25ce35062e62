/*
 * Packs a chunk of MessagePack data into an LZ4 envelope and unpacks it again. Small chunks stay
 * as they are, and reading tells the two forms apart by the envelope's leading extension item.
 * Writing makes a single block, while reading joins as many as there are.
 */
#include "packages/core/keyvaluesave/BlockCompression.h"

#include "packages/core/keyvaluesave/MessagePack.h"

#include <lz4.h>

namespace Core
{

// The envelope is an array: an extension item with each block's plain length, then the blocks as binary items.
namespace
{

constexpr std::size_t SmallestCompressed = 64;
constexpr std::int8_t LengthsExtension = 98;
constexpr std::uint8_t Binary32 = 0xc6;

// No LZ4 data grows further than this.
constexpr std::uint64_t MaximumRatio = 255;

bool IsEnvelope(const msgpack::object& item)
{
    return item.type == msgpack::type::ARRAY && item.via.array.size > 0 &&
           item.via.array.ptr->type == msgpack::type::EXT && item.via.array.ptr->via.ext.type() == LengthsExtension;
}

// The stated length is checked before memory is reserved for it: a block of 10 bytes may claim
// 2550 at the most. Decompression must then give exactly that length, or the data is rejected.
void AppendBlock(std::vector<std::uint8_t>& data, const msgpack::object& block, std::uint64_t length)
{
    if (block.type != msgpack::type::BIN || length > block.via.bin.size * MaximumRatio || length > LZ4_MAX_INPUT_SIZE)
        throw KVSSerializerException("Invalid LZ4 block");
    const std::size_t start = data.size();
    data.resize(start + length);
    char* destination = reinterpret_cast<char*>(data.data() + start);
    if (LZ4_decompress_safe(block.via.bin.ptr, destination, int(block.via.bin.size), int(length)) != int(length))
        throw KVSSerializerException("Invalid LZ4 block");
}

} // namespace

std::vector<std::uint8_t> CompressBlocks(std::vector<std::uint8_t> data)
{
    if (data.size() < SmallestCompressed)
        return data;
    if (data.size() > LZ4_MAX_INPUT_SIZE)
        throw KVSSerializerException("Too much data for one chunk");

    const int length = int(data.size());
    // With room for the worst case, compression can't fail for want of space.
    std::vector<char> block(std::size_t(LZ4_compressBound(length)));
    const char* source = reinterpret_cast<const char*>(data.data());
    block.resize(std::size_t(LZ4_compress_default(source, block.data(), length, int(block.size()))));

    MessagePackOutput lengths;
    msgpack::packer(lengths).pack(length);

    MessagePackOutput envelope;
    // The 16 spare bytes cover all headers: 1 for the array, up to 3 and 5 for the extension and
    // its length, 5 for the binary item.
    envelope.m_bytes.reserve(block.size() + 16);
    msgpack::packer packer(envelope);
    packer.pack_array(2);
    packer.pack_ext(lengths.m_bytes.size(), LengthsExtension);
    packer.pack_ext_body(reinterpret_cast<const char*>(lengths.m_bytes.data()), std::uint32_t(lengths.m_bytes.size()));
    envelope.WriteBigEndian(Binary32);
    envelope.WriteBigEndian(std::uint32_t(block.size()));
    envelope.write(block.data(), block.size());
    return std::move(envelope.m_bytes);
}

std::vector<std::uint8_t> DecompressBlocks(std::span<const std::uint8_t> data)
{
    const msgpack::object_handle parsed = ParseMessagePack(data);
    // Data without an envelope is what CompressBlocks left alone, so it is returned unchanged.
    if (!IsEnvelope(*parsed))
        return {data.begin(), data.end()};

    const std::span items(parsed->via.array.ptr, parsed->via.array.size);
    const msgpack::object_ext& extension = items.front().via.ext;
    const std::span lengths(reinterpret_cast<const std::uint8_t*>(extension.data()), extension.size);
    std::size_t offset = 0;
    std::vector<std::uint8_t> plain;
    // The offset moves through the packed lengths, one for each block, so both have to be read in
    // the same order.
    for (const msgpack::object& block : items.subspan(1))
        AppendBlock(plain, block, ParseMessagePack(lengths, offset)->as<std::uint64_t>());
    return plain;
}

} // namespace Core
