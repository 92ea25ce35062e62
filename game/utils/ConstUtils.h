#pragma once

#include "game/utils/Enumerations.h"

namespace Game::ConstUtils
{

inline constexpr std::array<std::string_view, 4> BoostTypeStrings = {"None", "Speed", "Wings", "Bounce"};

// The boost's text for screens and reports. Only for real boosts and None.
constexpr std::string_view GetString(BoostType type)
{
    return BoostTypeStrings.at(std::size_t(type));
}

} // namespace Game::ConstUtils
