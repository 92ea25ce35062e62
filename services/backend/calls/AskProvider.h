#pragma once

#include "engine/json/JsonValue.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Backend
{

// Who a provider of identities says that a client is, by the type and payload which it shows. Nothing unless the
// provider itself has signed them.
using AskProvider =
    std::function<std::optional<std::string>(std::string_view type, const Engine::JsonDictionary& payload)>;

} // namespace Backend
