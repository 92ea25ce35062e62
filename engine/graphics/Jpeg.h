#pragma once

#include "engine/graphics/Image.h"

namespace Engine
{

// Small files for photographs. Pictures lose some detail and all transparency.
std::string WriteJpeg(const Image& image);
// None for what is no whole picture.
std::optional<Image> ReadJpeg(std::string_view file);

} // namespace Engine
