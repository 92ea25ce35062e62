#pragma once

#include "game/data/PrizeInstance.h"
#include "game/profile/Customization.h"

namespace Game
{

struct AVisualDefinition;

// Whether the prize is a cosmetic item, parts of one, or the coins in place of one.
bool HasCustomization(const PrizeInstance& prize);

Customization GetCustomization(const PrizeInstance& prize);
Customization GetCustomization(const AVisualDefinition& definition);

// Null for an item that the game doesn't know.
const AVisualDefinition* GetDefinition(Customization customization);

// The text that players read as its name: "custom.name_ice_cream". Items of the same name share it.
std::string GetNameKey(const AVisualDefinition& definition);

} // namespace Game
