#pragma once

#include "game/data/RewardBalancingData.h"

#include <functional>

namespace Tools
{

// Whoever has bought an offer keeps its items, however the offer changes: they stand in its reward still, or in the one
// for its former items. Gives a line for each offer of which earlier rows have items that later ones have in neither.
std::vector<std::string> FindLostItems(
    std::span<const Game::RewardDefinition> earlier, std::span<const Game::RewardDefinition> later,
    const std::function<bool(const std::string& rewardID)>& isSold);

} // namespace Tools
