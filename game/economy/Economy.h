#pragma once

#include "game/economy/ChestManager.h"
#include "game/economy/CurrencyManager.h"
#include "game/economy/PlayerLevelManager.h"
#include "game/economy/RewardManager.h"

namespace Game
{

// What a player earns, wins and buys. Every change is in the profile when a call returns, and on the disk as a whole or
// not at all: the profile is saved between two frames.
class Economy
{
public:
    // All have to outlive it.
    Economy(const BalancingManager& balancing, BoostManager& boosts, EconomyServices services)
        : m_currency(balancing),
          m_rewards(balancing, m_currency, boosts, m_levels, services),
          m_levels(balancing, m_rewards, services),
          m_chests(balancing, m_rewards, services)
    {
    }

    // For a finished match, with the experience for that place.
    void RewardMatch(int placement, int xp, bool isFirst);

    CurrencyManager m_currency;
    RewardManager m_rewards;
    PlayerLevelManager m_levels;
    ChestManager m_chests;
};

} // namespace Game
