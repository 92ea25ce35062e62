#pragma once

#include "engine/events/Event.h"

#include <string>

namespace Engine
{

// Addresses that the application hands to the phone, for the browser or another application. Whoever stands for the
// phone listens.
struct OutboundLinks
{
    static OutboundLinks& Current();

    Event<const std::string&> Opened;
};

} // namespace Engine
