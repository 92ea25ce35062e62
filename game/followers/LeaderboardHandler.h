#pragma once

#include "game/followers/GameManager.h"
#include "game/followers/MatchServices.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class GameModeManager;
class LeaderboardManager;

// Enters the match's goals into the standings, and sorts these as the phase of play wants it. A late input can still
// undo a goal as long as the session may go back to before it, so a goal is entered only after that.
class LeaderboardHandler : public IRollbackTickHandler
{
public:
    // All have to outlive it.
    LeaderboardHandler(
        RIROSimulation& simulation, const GameManager& game, const GameModeManager& rules,
        LeaderboardManager& leaderboard, MatchServices services)
        : m_simulation(simulation),
          m_game(game),
          m_rules(rules),
          m_leaderboard(leaderboard),
          m_services(services)
    {
    }

    void OnSynchronised() override;
    void OnGameClosed() override;
    void OnPlayersChanged() override;
    void OnLevelChanged(bool courseChanged) override;
    void Tick() override;

private:
    // What the newest state says of a ball, which may still be undone.
    struct Goal
    {
        SubFrame m_subFrame;
        Frame m_seenAtFrame{0};
        bool m_isReported = false;
    };

    void GamePhaseChanged();
    void GameStageChanged();
    void CheckGoal(const Ball& ball);
    void Add(const PlayerState& player, SubFrame frameSunk);
    void AddGoals();
    void AddSpectatorsToLeaderboard();
    void AddNonPlacingPlayersToLeaderboard();
    void SortLeaderboards();
    void CheckForFinalCelebration();

    RIROSimulation& m_simulation;
    const GameManager& m_game;
    const GameModeManager& m_rules;
    LeaderboardManager& m_leaderboard;
    MatchServices m_services;
    std::array<Goal, Engine::PhysicsWorld::BallCount> m_goals{}; // By player slot.
    GamePhase m_gamePhase = GamePhase::Undefined;
    GameManager::Stage m_gameStage = GameManager::Stage::Unknown;
};

} // namespace Game
