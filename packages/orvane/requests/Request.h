#pragma once

#include "engine/json/JsonValue.h"

#include <cstdint>
#include <string>

namespace Orvane
{

// One call to the back-end: a path and named arguments, which travel in the order in which they were set.
struct Request
{
    enum Options : std::uint32_t
    {
        None = 0,
        RequireAuth = 1,   // Only for a signed-in user.
        OneAtATime = 2,    // Refused, without an answer, while a request of the same path is on its way.
        NoVerification = 8 // Unsigned: for what anybody may read.
    };

    std::string m_path;
    std::uint32_t m_options = None;
    Engine::JsonDictionary m_arguments = {};
};

} // namespace Orvane
