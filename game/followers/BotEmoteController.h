#pragma once

#include "game/match/IRollbackTickHandler.h"
#include "game/utils/PlayerId.h"

#include <map>
#include <vector>

namespace Game
{

class RealtimeManager;
class RIROSimulation;
class VisualDataManager;

// Lets bots send emotes while they have nothing else to do. The host speaks for them.
class BotEmoteController : public IRollbackTickHandler
{
public:
    BotEmoteController(RIROSimulation& simulation, RealtimeManager& realtime, const VisualDataManager& visuals)
        : m_simulation(simulation),
          m_realtime(realtime),
          m_visuals(visuals)
    {
    }

    void Tick() override;

private:
    std::vector<PlayerId> FindIdleBots(double now) const;
    void ShowRandomEmote(double now);

    RIROSimulation& m_simulation;
    RealtimeManager& m_realtime;
    const VisualDataManager& m_visuals;
    double m_nextEmote = 0;                   // In seconds of the game's time, as are the others.
    std::map<PlayerId, double> m_silentUntil; // By the bots' ids.
};

} // namespace Game
