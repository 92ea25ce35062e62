#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Tools
{

// Reads the game's content as the game does, with the sprites that were made of its drawings, and looks whether all
// that it refers to is there. Gives a line for each fault, with its file and field.
std::vector<std::string> CheckContent(const std::filesystem::path& folder, const std::filesystem::path& pictures);

} // namespace Tools
