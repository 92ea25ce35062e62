#pragma once

#include "engine/async/Task.h"

#include <optional>

namespace Game
{

class RIROFlowManager;
class RiroGame;

// Starts the game anew within the same run, after another save has taken the profile's place.
class RiroFlowResetManager
{
public:
    // Both have to outlive it.
    RiroFlowResetManager(RiroGame& game, RIROFlowManager& flow) : m_game(game), m_flow(flow) {}

    // From any screen, as soon as the profile is another one: leaves the match, closes all, signs in with what the
    // profile holds now, and leads to where that player belongs. While it does so, asking again changes nothing.
    Engine::Task<> ResetFlowCloudSave();

private:
    Engine::Task<> Reset();
    Engine::Task<> CloseScreens();
    void ResetOrvane();

    RiroGame& m_game;
    RIROFlowManager& m_flow;
    std::optional<Engine::Task<>> m_resetting;
};

} // namespace Game
