#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Realtime
{

// A WebSocket to a server, with a thread of its own that does the waiting. The caller's thread never blocks and takes
// no locks: messages pass in both directions as buffers of one pool, each of which belongs to one side at a time.
class WebSocketClient
{
public:
    static constexpr std::size_t BufferSize = 65536; // And the longest message.

    struct MessageBuffer
    {
        bool m_isText = false; // UTF-8.
        std::size_t m_count = 0;
        std::vector<std::uint8_t> m_buffer{};
    };

    enum class State
    {
        Opening,
        Open,
        Closed // For good.
    };

    // Begins to connect.
    WebSocketClient(std::string host, std::uint16_t port);
    ~WebSocketClient();

    State GetState() const;

    // A free one of the full size.
    MessageBuffer GetBuffer();
    // False when the socket isn't open or too much is waiting already; the message is lost then.
    bool Send(MessageBuffer message);

    // The next message, if one has arrived. Hand its buffer back when done.
    std::optional<MessageBuffer> Receive();
    void Release(MessageBuffer message);

private:
    class Connection;
    std::unique_ptr<Connection> m_connection;
};

} // namespace Realtime
