#include "services/rooms/transport/MessageStream.h"

#include <cstring>

namespace Rooms
{

using Size = std::uint32_t;

void AppendMessage(Bytes& stream, std::span<const std::byte> message)
{
    const Size size(message.size());
    const std::span<const std::byte> header = std::as_bytes(std::span(&size, 1));
    stream.insert(stream.end(), header.begin(), header.end());
    stream.insert(stream.end(), message.begin(), message.end());
}

void MessageStream::Append(std::span<const std::byte> bytes)
{
    m_bytes.erase(m_bytes.begin(), m_bytes.begin() + std::ptrdiff_t(m_taken));
    m_taken = 0;
    m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end());
}

std::optional<std::span<const std::byte>> MessageStream::Next()
{
    const std::span<const std::byte> rest = std::span<const std::byte>(m_bytes).subspan(m_taken);
    Size size = 0;
    if (m_isBroken || rest.size() < sizeof(size))
        return std::nullopt;
    std::memcpy(&size, rest.data(), sizeof(size));
    m_isBroken = size > m_maxMessageSize;
    if (m_isBroken || rest.size() - sizeof(size) < size)
        return std::nullopt;
    m_taken += sizeof(size) + size;
    return rest.subspan(sizeof(size), size);
}

} // namespace Rooms
