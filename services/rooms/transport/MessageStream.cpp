/*
 * Puts each message behind its size, in the machine's own byte order, and cuts it out again once
 * all its bytes have arrived.
 */
#include "services/rooms/transport/MessageStream.h"

#include <cstring>

namespace Rooms
{

using Size = std::uint32_t;

void AppendMessage(ByteQueue& stream, std::span<const std::byte> message)
{
    const Size size(message.size());
    stream.Append(std::as_bytes(std::span(&size, 1)));
    stream.Append(message);
}

std::optional<std::span<const std::byte>> MessageStream::Next()
{
    const std::span<const std::byte> rest = m_bytes.Content();
    Size size = 0;
    if (m_isBroken || rest.size() < sizeof(size))
        return std::nullopt;
    std::memcpy(&size, rest.data(), sizeof(size));
    // Judged by the size alone, before the message is here. Once broken, later calls give nothing.
    m_isBroken = size > m_maxMessageSize;
    if (m_isBroken || rest.size() - sizeof(size) < size)
        return std::nullopt;
    m_bytes.Take(sizeof(size) + size);
    return rest.subspan(sizeof(size), size);
}

} // namespace Rooms
