#pragma once

#include "services/rooms/protocol/Room.h"

#include <functional>
#include <memory>
#include <span>
#include <string>

namespace Rooms
{

enum class LinkState
{
    Opening,
    Open,
    Closed
};

// A client's end of a reliable connection that carries whole messages in order. Nothing runs behind its back: Receive
// does all its work. Destroying it closes the connection.
class Link
{
public:
    virtual ~Link() = default;

    // Only on an open link; on one that has closed meanwhile the message is lost.
    virtual void Send(std::span<const std::byte> message) = 0;

    // Takes the next message, if one has arrived. A link that closes gives its last messages first.
    virtual bool Receive(Bytes& message) = 0;

    // As of the last Receive.
    virtual LinkState State() const = 0;
};

// Begins to open a link to an address.
using Connector = std::function<std::unique_ptr<Link>(const std::string& address)>;

} // namespace Rooms
