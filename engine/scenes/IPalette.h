#pragma once

#include "engine/maths/Vector.h"

#include <string_view>

namespace Engine
{

// An asset whose colours the content's files may name.
class IPalette
{
public:
    static constexpr std::string_view Path = "Resources/Palette";

    virtual ~IPalette() = default;

    // None for an unknown name.
    virtual const Colour* FindColour(std::string_view name) const = 0;
};

} // namespace Engine
