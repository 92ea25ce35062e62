#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Tools
{

// A line for each, with its file and field.
struct ContentFindings
{
    std::vector<std::string> m_faults;
    std::vector<std::string> m_notes; // What the game does without: texts that nobody has translated yet.
};

// Reads the game's content as the game does, with the sprites that were made of its drawings, and looks whether all
// that it refers to is there.
ContentFindings CheckContent(const std::filesystem::path& folder, const std::filesystem::path& pictures);

} // namespace Tools
