#pragma once

#include "engine/objects/GameObject.h"
#include "game/followers/IMatchStage.h"

namespace Core
{
class ObjectPoolManager;
} // namespace Core

namespace Game
{

class BallsView;
class CameraDolly;
class CameraHandler;
class GameManager;
class GoalFlag;
class LeaderboardManager;
class RIROPlayerManager;
class RIROSimulation;
class VFXEventHandler;
class VisualDataManager;

// Shows the match: the course, its surroundings, the balls, and a camera that follows them. Fingers aim the player's
// ball and turn the camera, if there is an event system.
class MatchStage : public SceneStage
{
public:
    struct Managers
    {
        GameManager& m_game;
        LeaderboardManager& m_leaderboard;
        const RIROPlayerManager& m_players;
        const VisualDataManager& m_visualData;
        Core::ObjectPoolManager& m_pools;
    };
    // Once, before the first match. All have to outlive it.
    void Follow(RIROSimulation& simulation, const Managers& managers);

    void ShowNode(const LevelOverrideData& level, SeasonConfig::Season season) override;
    void ShowBalls(bool isShown) override;
    void ShowBoost(const Ball& ball) override;
    void PlaySunkSound(int placement) override;
    void PlayFinalCelebration(int placement) override;

private:
    // Of who got into the goal first: now, or in the level before. At the start that is nobody.
    void ShowWinnersFlag(bool playAnim);
    Engine::Task<> ShowDefaultFlag(Engine::Ref<GoalFlag> flag) const;
    void AddCamera(RIROSimulation& simulation, GameManager& game, const BallsView& balls);

    Engine::Ref<Engine::GameObject> m_stage;
    CameraHandler* m_camera = nullptr;
    VFXEventHandler* m_effects = nullptr;
    BallsView* m_balls = nullptr;
    Engine::GameObject* m_aim = nullptr; // What invites to pull the player's ball.
    const RIROPlayerManager* m_players = nullptr;
    const LeaderboardManager* m_leaderboard = nullptr;
    const VisualDataManager* m_visualData = nullptr;
    Engine::Ref<Engine::GameObject> m_course;
    Engine::Ref<Engine::GameObject> m_scenery;
};

} // namespace Game
