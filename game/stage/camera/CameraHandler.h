#pragma once

#include "game/match/RIROSimulation.h"

namespace Engine
{
class Transform;
} // namespace Engine

namespace Game
{

class BallsView;
class CameraDolly;

// Decides what the match's camera follows: the player's own ball, another one while they watch, or the goal.
class CameraHandler : public IRollbackTickHandler
{
public:
    // All have to outlive it.
    CameraHandler(RIROSimulation& simulation, const BallsView& balls, CameraDolly& dolly);

    // Introduces a level that has just come up: first its hole, then the player's ball as the round begins.
    void ShowLevel(const Level& level, const Engine::Transform& goal);

    // For a player who watches: the next ball, or after the last one the goal.
    void SpectateNext();

    void OnSynchronised() override;
    void OnLevelChanged(bool courseChanged) override;
    void Tick() override;
    bool FollowsReplays() const override { return true; }

private:
    enum class State
    {
        Unknown,
        FollowingLocalPlayer,
        FollowingPlayer,
        Goal
    };
    void GamePhaseChanged();
    void SetState(State state);
    void FindState();
    void ChaseBall(const Ball& ball);
    void ChaseGoal();
    bool IsIntroducing() const;
    void TrackShots();
    void LookAhead();
    bool IsLocalPlayerPlaying() const;
    std::vector<const Ball*> ActiveBalls() const;

    RIROSimulation& m_simulation;
    const BallsView& m_balls;
    CameraDolly& m_dolly;
    State m_state = State::Unknown;
    GamePhase m_gamePhase = GamePhase::Undefined;
    const Ball* m_targetBall = nullptr;
    bool m_localBallIsMoving = false;
    const Level::CameraZone* m_zone = nullptr; // In which the player's ball is.
};

} // namespace Game
