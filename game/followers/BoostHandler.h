#pragma once

#include "game/followers/MatchServices.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class BoostManager;

// Shows which boosts are armed, and takes what the local player has used from what they own.
class BoostHandler : public IRollbackTickHandler
{
public:
    BoostHandler(RIROSimulation& simulation, BoostManager& boosts, MatchServices services)
        : m_simulation(simulation),
          m_boosts(boosts),
          m_services(services)
    {
    }

    void OnSynchronised() override { m_activeBoosts = {}; }
    void OnLevelChanged(bool /*courseChanged*/) override {}
    void Tick() override;

private:
    void ShowBoost(const Ball& ball);
    void UpdateLocalBoostCount(const Ball& ball);

    RIROSimulation& m_simulation;
    BoostManager& m_boosts;
    MatchServices m_services;
    std::array<BoostType, Engine::PhysicsWorld::BallCount> m_activeBoosts{}; // As shown.
};

} // namespace Game
