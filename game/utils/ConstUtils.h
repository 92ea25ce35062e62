#pragma once

#include "game/utils/Enumerations.h"

namespace Game::ConstUtils
{

inline constexpr auto BoostTypeStrings = EnumNames(BoostType());

// The boost's text for screens and reports. Only for real boosts and None.
constexpr std::string_view GetString(BoostType type)
{
    return BoostTypeStrings.at(std::size_t(type)).first;
}

} // namespace Game::ConstUtils
