#include "game/economy/RewardManager.h"

#include "engine/random/Random.h"
#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/data/BalancingManager.h"
#include "game/economy/CurrencyManager.h"
#include "game/economy/PlayerLevelManager.h"
#include "game/economy/RewardRoll.h"
#include "game/player/BoostManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::REWARDS;

// ---- Rolling --------------------------------------------------------------------------------------------------------

RewardInstance RewardManager::Create(const RewardDefinition& reward) const
{
    return RollReward(reward, std::int32_t(Engine::Random::Current().Next()), m_balancing);
}

bool RewardManager::CanGive(std::string_view rewardID) const
{
    const RewardDefinition* reward = m_balancing.Get<RewardBalancingData>().GetReward(rewardID);
    return reward && std::ranges::all_of(reward->m_prizes, Exists);
}

std::optional<RewardInstance> RewardManager::TryCreateRewardInstance(std::string_view rewardID) const
{
    if (const RewardDefinition* reward = m_balancing.Get<RewardBalancingData>().GetReward(rewardID))
        return Create(*reward);
    Log::Error(REWARDS, "Could not create reward instance -- No RewardDefinition matching rewardID {0}", rewardID);
    return std::nullopt;
}

std::optional<RewardInstance> RewardManager::TryGiveRewards(std::string_view rewardID, const Occasion& occasion)
{
    const std::optional<RewardInstance> reward = TryCreateRewardInstance(rewardID);
    if (reward)
        GiveRewards(*reward, occasion);
    return reward;
}

std::optional<RewardInstance> RewardManager::TryRestoreRewards(std::string_view rewardID, const Occasion& occasion)
{
    const RewardDefinition* definition = m_balancing.Get<RewardBalancingData>().GetReward(rewardID);
    if (!definition)
    {
        Log::Error(REWARDS, "Could not award reward -- no RewardDefinition matching rewardID {0}", rewardID);
        return std::nullopt;
    }
    const RewardInstance reward = Create(definition->GetNonConsumableRewards());
    GiveRewards(reward, occasion);
    return reward;
}

void RewardManager::GiveMissingItems(std::string_view rewardID)
{
    const RewardDefinition* definition = m_balancing.Get<RewardBalancingData>().GetReward(rewardID);
    if (!definition)
        return;
    RewardDefinition missing = definition->GetNonConsumableRewards();
    const auto isThere = [](const PrizeDefinition& prize) // Or was drawn by chance, once.
    {
        return prize.m_prizeData < 0 || prize.m_prizeSecondaryData < 0 ||
               CustomizationUtils::IsCustomizationUnlocked(
                   {CustomizationType(prize.m_prizeData), prize.m_prizeSecondaryData});
    };
    std::erase_if(missing.m_prizes, isThere);
    GiveRewards(Create(missing), {});
}

// ---- Giving ---------------------------------------------------------------------------------------------------------

void RewardManager::GiveRewards(const RewardInstance& rolled, const Occasion& occasion)
{
    const RewardInstance reward = ReplaceExcessDuplicates(rolled);
    std::vector<std::int32_t> balances;
    for (const PrizeInstance& prize : reward.GetPrizes())
        balances.push_back(AddPrizeToProfile(prize));
    if (!occasion.m_source.empty())
        m_services.m_reports.CurrencyGained(occasion.m_source, reward.GetPrizes(), balances);
    if (occasion.m_showsPopup)
        m_services.m_popups.Open("RewardPopup", RewardPopupContext{reward, occasion.m_chest});
}

std::int64_t RewardManager::Coins() const
{
    return m_currency.Coins();
}

void RewardManager::GiveCoins(std::int32_t count, std::string_view source)
{
    const PrizeInstance coins = Prizes::SoftCurrency(count);
    GiveRewards(RewardInstance({&coins, 1}), {.m_source = source});
}

RewardInstance RewardManager::ReplaceExcessDuplicates(const RewardInstance& reward) const
{
    const auto& settings = m_balancing.GetSettings<DuplicatesSettings>();
    std::vector<PrizeInstance> prizes;
    for (const PrizeInstance& prize : reward.GetPrizes())
    {
        const Customization item = GetCustomization(prize);
        const AVisualDefinition* definition = prize.m_type == PrizeType::Duplicate ? GetDefinition(item) : nullptr;
        if (!definition)
        {
            prizes.push_back(prize);
            continue;
        }
        const std::int32_t missing = CustomizationUtils::IsCustomizationUnlocked(item)
                                         ? 0
                                         : CustomizationUtils::GetRequiredDuplicatesForCustomization(item) -
                                               CustomizationUtils::GetCurrentDuplicatesForCustomization(item);
        const std::int32_t useful = std::clamp(missing, 0, prize.m_quantity);
        if (useful > 0)
            prizes.emplace_back(prize).m_quantity = useful;
        if (useful < prize.m_quantity)
            prizes.push_back(
                {PrizeType::SoftCurrency, prize.m_data, prize.m_secondaryData,
                 (prize.m_quantity - useful) * settings.GetCoinValue(definition->m_rarity),
                 "Excess" + prize.m_analyticsText});
    }
    return RewardInstance(prizes);
}

// The new balance.
std::int32_t RewardManager::AddPrizeToProfile(const PrizeInstance& prize)
{
    const Customization item = GetCustomization(prize);
    switch (prize.m_type)
    {
    case PrizeType::Customisation:
        CustomizationUtils::UnlockCustomization(item);
        return CustomizationUtils::UnlockedCustomizationsCount();
    case PrizeType::Duplicate:
        CustomizationUtils::AddDuplicates(item, prize.m_quantity);
        return CustomizationUtils::GetCurrentDuplicatesForCustomization(item);
    case PrizeType::Boost:
        return m_boosts.AddBoosts(BoostType(prize.m_data), prize.m_quantity);
    case PrizeType::SoftCurrency:
        m_currency.AddCoins(prize.m_quantity);
        return std::int32_t(m_currency.Coins());
    case PrizeType::PlayerLevel:
        return m_levels.AddLevels(prize.m_quantity);
    case PrizeType::PlayerXP:
        return m_levels.AddXP(prize.m_quantity);
    }
    throw std::out_of_range("There is no such type of prize");
}

} // namespace Game
