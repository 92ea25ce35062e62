#pragma once

#include "game/followers/GameManager.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class Economy;
class GameModeManager;
class LeaderboardManager;

// Gives the local player the experience and the chest that they have earned: in an endless match after each of their
// goals, in others when the final results are there. It waits until no late input can undo that goal or those results.
// Who leaves a match that is over before that gets what they have earned as they go.
// The profile remembers the round, so that leaving and coming back earns nothing twice.
class InGameRewardsHandler : public IRollbackTickHandler
{
public:
    // All have to outlive it.
    InGameRewardsHandler(
        RIROSimulation& simulation, const GameManager& game, const GameModeManager& rules,
        const LeaderboardManager& leaderboard, Economy& economy)
        : m_simulation(simulation),
          m_game(game),
          m_rules(rules),
          m_leaderboard(leaderboard),
          m_economy(economy)
    {
    }

    static bool HasRewarded(const GameState& state); // The present round.

    void OnSynchronised() override { m_isRoundRewarded = m_isOwed = false; }
    void OnLevelChanged(bool /*courseChanged*/) override { m_isRoundRewarded = false; }
    void OnLeaving() override;
    void Tick() override;
    bool ChangesProfile() const override { return true; }

private:
    bool HasFinalGoal() const;
    bool HasFinalResults() const;
    bool AreStandingsComplete() const;
    bool BeginRewards();
    void RewardGoal();
    void RewardGame();
    int FindPlace() const;

    RIROSimulation& m_simulation;
    const GameManager& m_game;
    const GameModeManager& m_rules;
    const LeaderboardManager& m_leaderboard;
    Economy& m_economy;
    bool m_isRoundRewarded = false;
    bool m_isOwed = false; // The match is over, and not rewarded yet.
};

} // namespace Game
