#include "packages/core/keyvaluesave/MessagePack.h"

#include "packages/core/keyvaluesave/KVSSerializer.h"

namespace Core
{

namespace
{

// Walks over the data without keeping any of it, so that the parser then makes room only for what is really there.
class Inspector : public msgpack::null_visitor
{
public:
    bool start_array(std::uint32_t) { return ++m_depth <= MaximumDepth; }
    bool end_array() { return m_depth-- > 0; }
    bool start_map(std::uint32_t) { return ++m_depth <= MaximumDepth; }
    bool end_map() { return m_depth-- > 0; }

private:
    // A dictionary in another takes three levels, and a value in the innermost two.
    static constexpr std::size_t MaximumDepth = 3 * KVSSerializer::MaximumDepth + 1;
    std::size_t m_depth = 0;
};

} // namespace

msgpack::object_handle ParseMessagePack(std::span<const std::uint8_t> bytes, std::size_t& offset)
{
    const char* data = reinterpret_cast<const char*>(bytes.data());
    std::size_t end = offset;
    Inspector inspector;
    if (!msgpack::parse(data, bytes.size(), end, inspector))
        throw KVSSerializerException("Invalid MessagePack data");
    return msgpack::unpack(data, bytes.size(), offset, [](auto...) { return true; });
}

msgpack::object_handle ParseMessagePack(std::span<const std::uint8_t> bytes)
{
    std::size_t offset = 0;
    return ParseMessagePack(bytes, offset);
}

} // namespace Core
