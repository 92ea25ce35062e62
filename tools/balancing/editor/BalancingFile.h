#pragma once

#include "engine/json/JsonValue.h"

#include <filesystem>
#include <string>

namespace Tools
{

std::string ReadText(const std::filesystem::path& path);

// A file of Resources/Balancing as a list of rows, each with its version and test group. The settings have one row for
// each test group.
Engine::JsonList ReadRows(const std::filesystem::path& path);

// The text of such a file. Comments of the old text stay above the rows and fields that they stood above.
std::string LayOutRows(const Engine::JsonList& rows, bool areSettings, std::string_view oldText);

} // namespace Tools
