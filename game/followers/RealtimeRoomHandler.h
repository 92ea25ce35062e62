#pragma once

#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class RealtimeManager;

// Leaves a copy of the match in the room, from which a new host can go on when nobody else knows the match any more.
// Only the host does so: before each level, when the room has none yet, since it or its server is new, and when the
// last results are there: who comes back after all others have gone would play the last level again. A host who leaves
// just then may not have done so: the next one does.
class RealtimeRoomHandler : public IRollbackTickHandler
{
public:
    RealtimeRoomHandler(RIROSimulation& simulation, RealtimeManager& realtime)
        : m_simulation(simulation),
          m_realtime(realtime)
    {
    }

    void OnSynchronised() override;
    void Tick() override;

private:
    static constexpr std::size_t MaxSessionSize = 65535;

    void TickStateChange();
    void SaveSession();

    RIROSimulation& m_simulation;
    RealtimeManager& m_realtime;
    GamePhase m_currentPhase = GamePhase::Undefined;
    bool m_isSaveDue = false;
    std::vector<std::uint8_t> m_gameStateCache = std::vector<std::uint8_t>(MaxSessionSize);
};

} // namespace Game
