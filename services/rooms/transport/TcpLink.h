#pragma once

#include "services/rooms/transport/Link.h"

namespace Rooms
{

// Opens a link over TCP to "host:port". Never blocks.
std::unique_ptr<Link> OpenTcpLink(const std::string& address);

} // namespace Rooms
