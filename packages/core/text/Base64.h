#pragma once

#include <string>
#include <string_view>

namespace Core
{

std::string ToBase64(std::string_view bytes);
// Anything else is a std::invalid_argument.
std::string FromBase64(std::string_view text);

} // namespace Core
