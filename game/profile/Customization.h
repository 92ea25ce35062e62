#pragma once

#include "game/utils/Enumerations.h"

#include <compare>

namespace Game
{

// One cosmetic item.
struct Customization
{
    static constexpr std::int32_t DEFAULT_ID = -1; // The default item of its kind.

    CustomizationType m_type = CustomizationType::Balls;
    std::int32_t m_id = DEFAULT_ID;

    auto operator<=>(const Customization&) const = default;
};

} // namespace Game
