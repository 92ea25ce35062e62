#pragma once

#include "engine/async/Task.h"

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

    // Signs in with what the profile holds now, and leads back to the start. A failure is reported, and leaves the
    // player where they are.
    Engine::Task<> ResetFlowCloudSave();

private:
    Engine::Task<> Reset();
    Engine::Task<> ResetOrvane();

    RiroGame& m_game;
    RIROFlowManager& m_flow;
};

} // namespace Game
