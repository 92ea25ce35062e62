#pragma once

#include "engine/json/JSON.h"

#include <stdexcept>

// Reads any bytes. What comes of them must be stable: written and read again, it is the same text from then on, with
// characters escaped or not. Throws a std::logic_error when it isn't.
inline void CheckJsonRoundTrip(std::string_view bytes)
{
    using Engine::JSON;
    std::string text;
    std::string unescaped;
    try
    {
        const Engine::JsonValue value = JSON::Deserialise(bytes);
        text = JSON::Serialise(value);
        unescaped = JSON::Serialise(value, {.m_disableCharacterReEncoding = true});
    }
    catch (const std::invalid_argument&)
    {
        return; // A bad escape, or half of a surrogate pair.
    }
    const Engine::JsonValue again = JSON::Deserialise(text);
    if (again != JSON::Deserialise(unescaped) || JSON::Deserialise(JSON::Serialise(again)) != again)
        throw std::logic_error("Not stable: " + text);
}
