#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Tools
{

// Reads the game's content as the game does, and looks whether all that it refers to is there. Gives a line for each
// fault, with its file and field.
std::vector<std::string> CheckContent(const std::filesystem::path& folder);

} // namespace Tools
