#pragma once

#include "engine/events/Event.h"
#include "game/economy/EconomyServices.h"
#include "game/economy/RewardInstance.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Game
{

class BalancingManager;
class RewardManager;

// The player's level, and the experience within it. Each level brings a reward, which the player has at once and sees
// when the screens have shown how the level rose.
class PlayerLevelManager : public Core::ISingletonInitialiser<BalancingManager>
{
public:
    // All have to outlive it.
    PlayerLevelManager(const BalancingManager& balancing, RewardManager& rewards, EconomyServices services)
        : m_balancing(balancing),
          m_rewards(rewards),
          m_services(services)
    {
    }

    // Of another profile, rewards that were to be seen mean nothing.
    Engine::Task<bool> Initialise(BalancingManager& balancing) override;

    static int PlayerLevel();
    static int PlayerXP();
    // What is still missing to the next level.
    int XPToNextLevel() const;

    // The new experience, after the levels that it was enough for.
    int AddXP(int amount);
    // The new level. The experience within it stays.
    int AddLevels(int count);

    // Opens the popup with what the last levels brought, if the player hasn't seen that and the screens are ready.
    void ShowPopup();
    bool HasUnseenRewards() const { return m_unseenRewards.IsNotEmpty(); }

    // With the experience that the player has gained.
    Engine::Event<int>& OnXPGained() { return m_onXPGained; }

private:
    void SetLevel(int level, int xp);

    const BalancingManager& m_balancing;
    RewardManager& m_rewards;
    EconomyServices m_services;
    RewardInstance m_unseenRewards;
    Engine::Event<int> m_onXPGained;
};

} // namespace Game
