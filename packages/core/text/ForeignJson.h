#pragma once

#include "engine/json/JsonValue.h"

#include <string_view>

namespace Core
{

// What others have sent, or what was stored of it. They may have written anything, so that every text reads as some
// value: null where Engine::JSON::Deserialise gives up.
Engine::JsonValue ReadForeignJson(std::string_view text);

} // namespace Core
