#include "game/economy/PlayerLevelManager.h"

#include "game/data/BalancingManager.h"
#include "game/economy/RewardManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

// Levels bring neither levels nor experience: the last one comes over and over, and could go on for ever.
RewardInstance WithoutProgress(const RewardInstance& reward)
{
    std::vector<PrizeInstance> prizes;
    std::ranges::copy_if(
        reward.GetPrizes(), std::back_inserter(prizes),
        [](const PrizeInstance& prize)
        { return prize.m_type != PrizeType::PlayerLevel && prize.m_type != PrizeType::PlayerXP; });
    return RewardInstance(prizes);
}

} // namespace

Engine::Task<bool> PlayerLevelManager::Initialise(BalancingManager& /*balancing*/)
{
    m_unseenRewards = {};
    co_return true;
}

int PlayerLevelManager::PlayerLevel()
{
    return RIROSave::GetPlayerLevel();
}

int PlayerLevelManager::PlayerXP()
{
    return RIROSave::GetPlayerStars();
}

int PlayerLevelManager::XPToNextLevel() const
{
    const PlayerLevelData* next = m_balancing.Get<PlayerLevelBalancingData>().GetPlayerLevelData(PlayerLevel() + 1);
    return next ? std::max(next->m_xpRequired - PlayerXP(), 0) : 0;
}

int PlayerLevelManager::AddXP(int amount)
{
    if (amount <= 0)
        return PlayerXP();
    const auto& levels = m_balancing.Get<PlayerLevelBalancingData>();
    int level = PlayerLevel();
    int xp = PlayerXP() + amount;
    for (const PlayerLevelData* next = levels.GetPlayerLevelData(level + 1); next && xp >= next->m_xpRequired;
         next = levels.GetPlayerLevelData(level + 1))
    {
        const bool isEndless = next->SortKey() <= level; // The last level, over and over.
        if (isEndless && next->m_xpRequired <= 0)
            break;
        xp -= std::max(next->m_xpRequired, 0);
        ++level;
    }
    SetLevel(level, xp);
    Core::Log::Info(
        LogID::GAME, "Player {0} XP increased: {1}-{2}", PlayerProfile::GetLong(RIROSave::ACCOUNT_ID_KEY, 0), level,
        xp);
    m_onXPGained.Raise(amount);
    return PlayerXP();
}

int PlayerLevelManager::AddLevels(int count)
{
    if (count > 0)
        SetLevel(PlayerLevel() + count, PlayerXP());
    return PlayerLevel();
}

void PlayerLevelManager::SetLevel(int level, int xp)
{
    const auto& levels = m_balancing.Get<PlayerLevelBalancingData>();
    const int former = PlayerLevel();
    RIROSave::SaveLevelUp(level, xp);
    for (int reached = former + 1; reached <= level; ++reached)
    {
        m_services.m_reports.PlayerLevelUp(reached);
        const PlayerLevelData* data = levels.GetPlayerLevelData(reached);
        const std::optional<RewardInstance> rolled =
            data && !data->m_rewardID.empty() ? m_rewards.TryCreateRewardInstance(data->m_rewardID) : std::nullopt;
        if (!rolled)
            continue;
        const RewardInstance reward = WithoutProgress(*rolled);
        m_rewards.GiveRewards(reward, {.m_source = "LevelUp"});
        for (const PrizeInstance& prize : reward.GetPrizes())
            if (prize.m_type == PrizeType::Customisation)
                m_services.m_reports.CustomisationUnlocked(reached, prize.m_analyticsText);
        m_unseenRewards += reward;
    }
}

void PlayerLevelManager::ShowPopup()
{
    if (HasUnseenRewards() && m_services.m_popups.AreReady())
        m_services.m_popups.Open("LevelUpPopup", std::exchange(m_unseenRewards, {}));
}

} // namespace Game
