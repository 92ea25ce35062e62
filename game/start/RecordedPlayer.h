#pragma once

#include "game/match/RIROSimulation.h"

namespace Game
{

// Plays for a person as bots do, from recordings, with shots that reach the others over the network like any player's.
class RecordedPlayer
{
public:
    // Both have to outlive it.
    RecordedPlayer(RIROSimulation& simulation, IBotInputs& recordings)
        : m_simulation(simulation),
          m_recordings(recordings)
    {
    }

    // Before each frame of the device.
    void Update();

private:
    RIROSimulation& m_simulation;
    IBotInputs& m_recordings;
};

} // namespace Game
