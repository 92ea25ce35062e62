#include "services/rooms/server/Outbox.h"

#include "services/rooms/transport/MessageStream.h"

#include <algorithm>

namespace Rooms
{

Outbox::Message::Message(std::span<const std::byte> content) : m_content(content)
{
    constexpr std::size_t Long = 1024; // Shorter ones are copied sooner than shared.

    if (content.size() >= Long)
        m_shared = Share();
}

Outbox::SharedBytes Outbox::Message::Share() const
{
    if (m_shared)
        return m_shared;
    const auto bytes = std::make_shared<ByteQueue>();
    AppendMessage(*bytes, m_content);
    return bytes;
}

void Outbox::Append(const Message& message)
{
    if (m_rest.empty() && !message.m_shared)
        return AppendMessage(m_short, message.m_content);
    m_rest.push_back(message.Share());
    m_restSize += m_rest.back()->Content().size();
}

std::vector<boost::asio::const_buffer> Outbox::Content() const
{
    constexpr std::size_t MostParts = 64;

    std::vector<boost::asio::const_buffer> parts;
    const auto add = [&parts](std::span<const std::byte> bytes) { parts.emplace_back(bytes.data(), bytes.size()); };
    if (!m_short.IsEmpty())
        add(m_short.Content());
    for (std::size_t i = 0; i < m_rest.size() && parts.size() < MostParts; ++i)
        add(m_rest[i]->Content().subspan(i == 0 ? m_taken : 0));
    return parts;
}

void Outbox::Take(std::size_t size)
{
    const std::size_t ofShort = std::min(size, m_short.Content().size());
    m_short.Take(ofShort);
    m_taken += size - ofShort;
    m_restSize -= size - ofShort;
    for (; !m_rest.empty() && m_taken >= m_rest.front()->Content().size(); m_rest.pop_front())
        m_taken -= m_rest.front()->Content().size();
}

} // namespace Rooms
