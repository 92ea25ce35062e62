#include "game/economy/Economy.h"

#include "game/player/NUFManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::REWARDS;

void Economy::RewardMatch(int placement, int xp, bool isFirst)
{
    m_levels.AddXP(NUFManager::ShouldGiveFreeLevel() ? m_levels.XPToNextLevel() : xp);

    constexpr int LastWithChest = 2;
    Log::Warning(REWARDS, "Checking for chest, placement = {0}", placement);
    if (isFirst || (placement >= 1 && placement <= LastWithChest))
        m_chests.TryGiveEarnedChest();
    else
        Log::Warning(REWARDS, "Player did not place high enoug to earn chest, placement = {0}", placement);
}

} // namespace Game
