#pragma once

#include "game/match/RIROSimulation.h"

// Plays for a person as bots do, from recordings, with shots that reach the others over the network like any player's.
class RecordedPlayer
{
public:
    // Both have to outlive it.
    RecordedPlayer(Game::RIROSimulation& simulation, Game::IBotInputs& recordings)
        : m_simulation(simulation),
          m_recordings(recordings)
    {
    }

    // Before each frame of the device.
    void Update();

private:
    Game::RIROSimulation& m_simulation;
    Game::IBotInputs& m_recordings;
};
