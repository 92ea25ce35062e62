#pragma once

#include "game/match/RIROSimulation.h"

namespace Game
{

// Plays for a person: the shots of a recording, which reach the others over the network like any player's, and once
// those are used up, shots towards the goal.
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
    std::optional<Engine::Vector3> FindRecordedShot(const Ball& ball, Frame frame) const;
    static Engine::Vector3 AimAtGoal(const Ball& ball);

    RIROSimulation& m_simulation;
    IBotInputs& m_recordings;
    Frame m_lastFrame{0}; // Up to which the recording was played.
    Frame m_restsSince{0};
};

} // namespace Game
