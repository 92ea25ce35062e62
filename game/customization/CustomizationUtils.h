#pragma once

#include "engine/events/Event.h"
#include "game/profile/Customization.h"

#include <map>
#include <string>
#include <vector>

// Which cosmetic items the player has, wears, and hasn't looked at yet. All of that is kept in the player's profile.
//
// The default items and the Common ones belong to everybody, and so do emotes, which are neither worn nor collected.
// What this application doesn't know isn't shown as the player's, but stays in the profile: their other phone may have
// a newer version.
namespace Game::CustomizationUtils
{

bool IsCustomizationUnlocked(Customization item);
// The item is new and unseen then, also when the player had it before.
void UnlockCustomization(Customization item);
void LockCustomization(Customization item);

std::int32_t UnlockedCustomizationsCount(CustomizationType type);
std::int32_t UnlockedCustomizationsCount();

// What is offered to players: what they don't have yet, and all items from Uncommon to Legendary. Every type and each
// of these rarities has its list, if only an empty one.
std::map<CustomizationType, std::vector<Customization>> GetAcquirableCustomizationsByType();
std::map<CustomizationRarity, std::vector<Customization>> GetAcquirableCustomizationsByRarity();

void EquipCustomization(Customization item);
bool IsCustomizationEquipped(Customization item);
std::int32_t EquippedCustomizationID(CustomizationType type);

// New items haven't been announced, and unseen ones not been looked at.
void NewCustomisation(Customization item);
std::vector<Customization> GetNewCustomizations();
void ClearNewCustomizations();
// For whoever tells of them.
std::vector<Customization> TakeNewCustomizations();
std::vector<Customization> GetAllUnseenCustomizations();
std::vector<std::int32_t> GetUnseenCustomizationForType(CustomizationType type);
bool IsCustomizationUnseen(Customization item);
// False when it wasn't unseen.
bool RemoveUnseenCustomization(Customization item);
void ClearUnseenCustomization();

// Spare copies, of which a number unlocks the item.
std::int32_t GetCurrentDuplicatesForCustomization(Customization item);
std::int32_t GetRequiredDuplicatesForCustomization(Customization item);
// Whether the item is unlocked by these. Copies beyond that are lost.
bool AddDuplicates(Customization item, std::int32_t count);
// Unlocks the items that have enough copies, after a change of the numbers. Nothing is new afterwards.
void VerifyDuplicateCounts();

// Raised when copies have unlocked an item, with its text for analytics and the number that the player had before.
Engine::Event<const std::string&, std::int32_t>& DuplicatesConsumed();

// "Customisation~Balls~Rare~Comet", or "Parts~..." for copies. Only for items that the game knows.
std::string GetANXString(Customization item, bool parts);

} // namespace Game::CustomizationUtils
