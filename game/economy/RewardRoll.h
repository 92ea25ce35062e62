#pragma once

#include "game/economy/RewardInstance.h"

#include <string_view>

namespace Game
{

class BalancingManager;
struct PrizeDefinition;
struct RewardDefinition;

// Whether the application has such a prize. Newer ones have more cosmetic items.
bool Exists(const PrizeDefinition& prize);

// Prizes drawn from a reward's lines. The same seed gives the same prizes to players who have the same items.
//
// Each of the first chests that a player buys holds enough copies to unlock an item, of another kind each time.
RewardInstance RollReward(const RewardDefinition& reward, std::int32_t seed, const BalancingManager& balancing);

} // namespace Game
