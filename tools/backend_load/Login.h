#pragma once

#include "engine/json/JsonValue.h"
#include "engine/text/Format.h"

#include <string>

// Signs a user in, once there was a reply to its making.
inline std::string LoginOf(const Engine::JsonDictionary& created)
{
    const auto* services = created.Find<Engine::JsonDictionary>("user")->Find<Engine::JsonList>("services");
    return Engine::Format(
        R"({{"login":{{"type":"guid","token":"{0}"}}}})",
        services->front().As<Engine::JsonDictionary>()->Get<std::string>("token"));
}
