#pragma once

#include "engine/async/Task.h"
#include "game/match/GameState.h"

namespace Game
{

class Ball;

// What following a match asks of the rest of the game. Whoever provides one of these sets it here. By default scenes
// are loaded and nothing else happens, so that matches run without screens.
struct MatchServices
{
    static MatchServices& Current(); // The application's own.

    static constexpr auto Nothing = [](const auto&...) {};
    static constexpr auto NoTask = [](auto...) -> Engine::Task<> { co_return; };

    // Levels and environments as they are seen. Each is a scene, beside the others.
    std::function<Engine::Task<>(std::string)> m_loadScene = LoadScene;
    std::function<Engine::Task<>(std::string)> m_unloadScene = UnloadScene;
    // One node of the loaded level, in the environment's shape for it.
    std::function<void(const LevelOverrideData&)> m_showNode = ShowNode;

    std::function<Engine::Task<>(bool animated)> m_showLoadingScreen = NoTask;
    std::function<Engine::Task<>()> m_hideLoadingScreen = NoTask;

    std::function<void(std::string_view placementId)> m_cacheInterstitial = Nothing;
    // Ends when the player has closed it.
    std::function<Engine::Task<>(std::string_view adPurpose, std::string_view placementId)> m_playInterstitial = NoTask;

    // The armed boost has changed.
    std::function<void(const Ball&)> m_showBoost = Nothing;
    std::function<void(int placement)> m_playFinalCelebration = Nothing;

    // For analytics.
    std::function<void(const GameState&, std::string_view level, double milliseconds)> m_reportLevelLoad = Nothing;
    std::function<void(BoostType, int used, int newBalance, std::string_view levelId)> m_reportBoostConsumed = Nothing;

private:
    static Engine::Task<> LoadScene(std::string name);
    static Engine::Task<> UnloadScene(std::string name);
    static void ShowNode(const LevelOverrideData& level);
};

} // namespace Game
