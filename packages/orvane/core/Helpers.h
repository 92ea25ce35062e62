#pragma once

#include "engine/json/JsonValue.h"

#include <vector>

// Beside JsonDictionary's own typed look-ups, which read the back-end's replies.
namespace Orvane::Helpers
{

// The objects of a list, without whatever else it holds. Without a list there are none.
std::vector<const Engine::JsonDictionary*> ObjectsIn(const Engine::JsonList* list);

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

// What the back-end sent or gets, in one line of JSON. Whatever could sign somebody in is hidden.
std::string ToLogText(const Engine::JsonValue& data);

// Logs everything that a reply holds, a line for each value, with the same things hidden.
void LogResponse(const Engine::JsonDictionary& responseData);

} // namespace Orvane::Helpers
