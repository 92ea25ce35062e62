#pragma once

#include <string>
#include <string_view>

namespace Backend
{

// A new one that nobody can guess.
std::string MakeId();

// Stands for a text of any length; only who knows the text can tell which.
std::string Digest(std::string_view text);

// What only who has the key can make of a text.
std::string Sign(std::string_view key, std::string_view text);

} // namespace Backend
