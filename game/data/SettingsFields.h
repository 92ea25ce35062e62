#pragma once

#include "engine/objects/Values.h"

namespace Game
{

// The forms in which settings are stored where they differ from their fields.

// 1 or 0.
void FlagField(Engine::Archive& archive, std::string_view name, bool& value);

// A text, or a number in its place.
void TextField(Engine::Archive& archive, std::string_view name, std::string& value);

// "10/8/6". What is no number counts as 0.
void ListField(Engine::Archive& archive, std::string_view name, std::vector<std::int32_t>& value);

// A list for each of the names with 1, 2 and so on in place of {0}, up to the first that is missing.
void ListFields(
    Engine::Archive& archive, std::string_view nameFormat, std::vector<std::vector<std::int32_t>>& values,
    std::int32_t most);

} // namespace Game
