#pragma once

#include "engine/maths/Vector.h"

#include <optional>
#include <string_view>

namespace Engine
{

// A colour as web pages write it: "#F80", "#FF8800", both also with an opacity behind, or one of the common names.
std::optional<Colour> ParseHtmlColour(std::string_view text);

} // namespace Engine
