#pragma once

#include "game/match/EffectEvents.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class RealtimeManager;

// Lets the room follow the match: who may come, who keeps their place, and when it ends. Only the host changes the
// room, and may go away just then, so that the next one does so again.
class RoomEventHandler : public IRollbackTickHandler
{
public:
    RoomEventHandler(RIROSimulation& simulation, RealtimeManager& realtime)
        : m_simulation(simulation),
          m_realtime(realtime)
    {
    }

    void OnSynchronised() override;
    void OnGameClosed() override { m_events.clear(); }
    void Tick() override;

private:
    void Apply(RoomEvent event) const;
    void HoldPlaces() const;
    void FollowNewPlayer();

    RIROSimulation& m_simulation;
    RealtimeManager& m_realtime;
    Engine::HandlerId m_listener;
    std::vector<RoomEvent> m_events; // The session can't lose its room while it simulates.
    std::optional<RoomEvent> m_lastEvent{};
    bool m_wasHost = false;
    GamePhase m_cachedPhase = GamePhase::Undefined;
};

} // namespace Game
