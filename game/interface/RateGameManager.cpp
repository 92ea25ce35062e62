/*
 * Two saved values hold the rating popup back: a flag that blocks it, and the level-end count from
 * which it is due. Showing it changes neither, so the answer has to go to BlockFuturePrompts or
 * DelayNextPrompt, or the next check passes again.
 */
#include "game/interface/RateGameManager.h"

#include "game/data/BalancingManager.h"
#include "game/interface/RIROFlowManager.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/tutorial/view/TutorialViewController.h"

namespace Game
{

bool RateGameManager::CanShowRateGame() const
{
    return !RIROSave::RateGameBlocked.Get() && NUFManager::GetNUFCompleted() && !m_tutorial.AnyVisible() &&
           m_analytics.GetLevelEndCount() >= RIROSave::RateGamePlayCount.Get();
}

void RateGameManager::ShowRateGamePopup(RIROFlowManager& flow) const
{
    if (CanShowRateGame())
        flow.Popups().Add({"RateGamePopup"});
}

void RateGameManager::BlockFuturePrompts()
{
    RIROSave::RateGameBlocked.Set(true);
}

void RateGameManager::DelayNextPrompt() const
{
    const std::vector<std::int32_t>& delays = m_balancing.GetSettings<MiscSettings>().m_rateGameDelays;
    if (delays.empty())
        return BlockFuturePrompts(); // Nobody says when to ask again.
    // Past the end of the list the last delay repeats: with three delays, a saved index of 3
    // becomes 2, and 3 is saved again.
    const int index = std::clamp(RIROSave::RateGameDelayIndex.Get(), 0, int(delays.size()) - 1);
    // With 12 levels ended and a delay of 5, CanShowRateGame stays false until the count is 17.
    const int playCount = m_analytics.GetLevelEndCount() + delays[std::size_t(index)];
    RIROSave::RateGamePlayCount.Set(playCount);
    RIROSave::RateGameDelayIndex.Set(index + 1);
    Core::Log::Info(LogID::UI, "Rate Game Popup delayed until {0} games played", playCount);
}

} // namespace Game
