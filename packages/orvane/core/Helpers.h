#pragma once

#include "engine/text/Format.h"

namespace Engine
{
class JsonDictionary;
} // namespace Engine

// For log lines about the back-end. Its replies are read by JsonDictionary's own typed look-ups.
namespace Orvane::Helpers
{

// "[0: first, 1: second, ]"
template<class List>
std::string ListToString(const List& list)
{
    std::string text = "[";
    int index = 0;
    for (const auto& item : list)
        Engine::AppendFormat(text, "{0}: {1}, ", index++, item);
    return text + ']';
}

// Logs everything that a reply holds, a line for each value.
void LogResponse(const Engine::JsonDictionary& responseData);

} // namespace Orvane::Helpers
