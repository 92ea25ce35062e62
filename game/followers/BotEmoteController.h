#pragma once

#include "game/match/IRollbackTickHandler.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

namespace Game
{

class RIROSimulation;

// Lets bots send emotes while they have nothing else to do. The host speaks for them.
class BotEmoteController : public IRollbackTickHandler
{
public:
    explicit BotEmoteController(RIROSimulation& simulation) : m_simulation(simulation) {}

    void OnLevelChanged(bool /*courseChanged*/) override {}
    void Tick() override;

private:
    std::vector<std::int64_t> FindIdleBots(double now) const;
    void ShowRandomEmote(double now);

    RIROSimulation& m_simulation;
    double m_nextEmote = 0;                                 // In seconds of the game's time, as are the others.
    std::unordered_map<std::int64_t, double> m_silentUntil; // By the bots' ids.
};

} // namespace Game
