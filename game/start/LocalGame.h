#pragma once

#include "game/followers/MatchServices.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class Economy;
class LevelLoaderHandler;
class RealtimeManager;

// The game on this device, as matches meet it, with everything that follows a match from outside:
//
//     LocalGame localGame(player, services);
//     RIROSimulation simulation(content, rules, bots, localGame, config);
//     localGame.Follow(simulation, realtime, economy);
class LocalGame : public ILocalGame
{
public:
    LocalGame(const LocalPlayer& player, MatchServices services) : m_player(player), m_services(services) {}

    // Once, before the simulation's first match.
    void Follow(RIROSimulation& simulation, RealtimeManager& realtime, Economy& economy);

    const LocalPlayer& GetLocalPlayer() const override { return m_player; }
    Rollback::PlayerData GetPlayerData() const override;
    bool IsOwedFor(const GameState& match) const override;
    MatchOptions GetMatchOptions() const override;
    Engine::Task<LevelOverrideData> LoadLevel(const LevelOverrideData& level, Engine::CancellationToken token) override;

private:
    const LocalPlayer& m_player;
    MatchServices m_services;
    LevelLoaderHandler* m_levelLoader = nullptr; // The simulation's.
};

} // namespace Game
