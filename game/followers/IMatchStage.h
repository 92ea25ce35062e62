#pragma once

#include "engine/async/Task.h"
#include "game/match/GameState.h"
#include "game/remoteconfig/SeasonConfig.h"

#include <string>

namespace Game
{

class Ball;

// Where this device shows the match that it plays.
class IMatchStage
{
public:
    virtual ~IMatchStage() = default;

    // Levels and environments as they are seen. Each is a scene, beside the others.
    virtual Engine::Task<> LoadScene(std::string name) = 0;
    virtual Engine::Task<> UnloadScene(std::string name) = 0;
    // One node of the loaded level, in the environment's shape for it, decorated for the season.
    virtual void ShowNode(const LevelOverrideData& level, SeasonConfig::Season season) = 0;

    virtual Engine::Task<> ShowLoadingScreen(bool animated) = 0;
    virtual Engine::Task<> HideLoadingScreen() = 0;

    virtual void ShowBalls(bool isShown) = 0;      // Somebody else may use the course: those who wait in the lobby.
    virtual void ShowBoost(const Ball& ball) = 0;  // The armed one has changed.
    virtual void PlaySunkSound(int placement) = 0; // The local player's ball is in the goal, as nothing can change.
    virtual void PlayFinalCelebration(int placement) = 0;
};

// The levels' scenes alone, without screens around them.
class SceneStage : public IMatchStage
{
public:
    Engine::Task<> LoadScene(std::string name) override;
    Engine::Task<> UnloadScene(std::string name) override;
    void ShowNode(const LevelOverrideData& level, SeasonConfig::Season season) override;
    Engine::Task<> ShowLoadingScreen(bool /*animated*/) override { co_return; }
    Engine::Task<> HideLoadingScreen() override { co_return; }
    void ShowBalls(bool /*isShown*/) override {}
    void ShowBoost(const Ball& /*ball*/) override {}
    void PlaySunkSound(int /*placement*/) override {}
    void PlayFinalCelebration(int /*placement*/) override {}
};

} // namespace Game
