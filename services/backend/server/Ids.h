#pragma once

#include <string>
#include <string_view>

namespace Backend
{

// A new one that nobody can guess.
std::string MakeId();

// Stands for a text of any length; only who knows the text can tell which.
std::string Digest(std::string_view text);

// A signature of the text, which only the owner of the key can make.
std::string Sign(std::string_view key, std::string_view text);

} // namespace Backend
