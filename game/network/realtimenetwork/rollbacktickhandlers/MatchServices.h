#pragma once

#include "engine/async/Task.h"
#include "game/network/realtimenetwork/simulation/state/GameState.h"

namespace Game
{

class Ball;

// What following a match asks of the rest of the game. Whoever provides one of these sets it here. By default nothing
// happens, so that matches run without screens.
struct MatchServices
{
    static MatchServices& Current(); // The application's own.

    static constexpr auto Nothing = [](const auto&...) {};
    static constexpr auto NoTask = [](auto...) -> Engine::Task<> { co_return; };

    // Levels and environments as they are seen. Each is a scene, beside the others.
    std::function<Engine::Task<>(std::string)> m_loadScene = NoTask;
    std::function<Engine::Task<>(std::string)> m_unloadScene = NoTask;
    // One node of the loaded level, beginning with its goal.
    std::function<void(const LevelOverrideData&)> m_showNode = Nothing;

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
};

} // namespace Game
