#pragma once

#include "game/economy/ChestInfo.h"
#include "game/economy/EconomyServices.h"
#include "game/player/IWallet.h"

#include <optional>

namespace Game
{

class BalancingManager;
class BoostManager;
class CurrencyManager;
class PlayerLevelManager;
struct RewardDefinition;

// Gives the player what they have won or bought:
//
//     rewards.TryGiveRewards("store_coins_1", {.m_source = "IAP~coins_1", .m_showsPopup = true});
//
// All of a reward is in the profile when a call returns.
class RewardManager : public IWallet
{
public:
    // All have to outlive it.
    RewardManager(
        const BalancingManager& balancing, CurrencyManager& currency, BoostManager& boosts, PlayerLevelManager& levels,
        EconomyServices services)
        : m_balancing(balancing),
          m_currency(currency),
          m_boosts(boosts),
          m_levels(levels),
          m_services(services)
    {
    }

    struct Occasion
    {
        std::string_view m_source = {}; // For analytics, which learn nothing without one.
        bool m_showsPopup = false;
        ChestInfo m_chest = {};
    };

    // Whether it is known, with all that is in it.
    bool CanGive(std::string_view rewardID) const;
    // Rolls and gives a reward. None, with an error in the log, for an unknown id.
    std::optional<RewardInstance> TryGiveRewards(std::string_view rewardID, const Occasion& occasion);
    // Only the cosmetic items of a reward, which the player keeps for good: for what was bought on another device.
    std::optional<RewardInstance> TryRestoreRewards(std::string_view rewardID, const Occasion& occasion);

    // Its cosmetic items that the player doesn't have.
    void GiveMissingItems(std::string_view rewardID);

    // Only rolls it.
    std::optional<RewardInstance> TryCreateRewardInstance(std::string_view rewardID) const;
    // Copies that the player has no use for become coins.
    void GiveRewards(const RewardInstance& reward, const Occasion& occasion);

    std::int64_t Coins() const override;
    void GiveCoins(std::int32_t count, std::string_view source) override;

private:
    RewardInstance Create(const RewardDefinition& reward) const;
    RewardInstance ReplaceExcessDuplicates(const RewardInstance& reward) const;
    std::int32_t AddPrizeToProfile(const PrizeInstance& prize);

    const BalancingManager& m_balancing;
    CurrencyManager& m_currency;
    BoostManager& m_boosts;
    PlayerLevelManager& m_levels;
    EconomyServices m_services;
};

} // namespace Game
