#pragma once

#include "engine/graphics/Image.h"

#include <vector>

namespace Tools
{

// Pictures side by side in one.
struct Atlas
{
    struct Place
    {
        int m_left;
        int m_bottom;
    };

    explicit Atlas(const std::vector<Engine::Image>& pictures);

    Engine::Image m_image;
    std::vector<Place> m_places; // By picture.
};

} // namespace Tools
