#pragma once

#include "services/rooms/transport/Link.h"

#include <chrono>

namespace Engine
{
class ClockSource;
} // namespace Engine

namespace Rooms
{

// A network to try things out on. May change at any time.
struct LinkConditions
{
    std::chrono::milliseconds m_delay{};  // Each way.
    std::chrono::milliseconds m_jitter{}; // On top, at random up to this. Messages still keep their order.
    int m_losses = 0;                     // Percent of messages, which are sent once more.
    bool m_isDown = false;                // Nothing passes or opens; what was sent waits.
};

// Puts these conditions on every link that the connector opens. The conditions and the clock have to outlive the links.
Connector WithConditions(
    Connector connector, const LinkConditions& conditions, const Engine::ClockSource& clock, std::uint32_t seed);

} // namespace Rooms
