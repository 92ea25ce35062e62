#pragma once

#include "game/liveservices/RIROAnalytics.h"
#include "game/profile/Customization.h"

namespace Game
{

// The player wears an item from now on, and has seen it. Everybody who shows what the player wears hears of it.
void Equip(Customization item, RIROAnalytics::EquipFrom from, RIROAnalytics& analytics);

// How texts name a type of item.
std::string_view WordFor(CustomizationType type);

} // namespace Game
