#pragma once

#include "game/followers/MatchServices.h"
#include "game/match/IRollbackTickHandler.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

class BoostManager;

// Shows which boosts are armed, takes what the local player has used from what they own, and lets the match know what
// they got meanwhile.
class BoostHandler : public IRollbackTickHandler
{
public:
    BoostHandler(RIROSimulation& simulation, BoostManager& boosts, MatchServices services)
        : m_simulation(simulation),
          m_boosts(boosts),
          m_services(services)
    {
    }

    void OnSynchronised() override;
    void OnGameClosed() override { m_taken = {}; }
    void Tick() override;
    bool ChangesProfile() const override { return true; }

private:
    bool HasJoined() const;
    void ShowBoost(const Ball& ball);
    void UpdateLocalBoosts(const PlayerState& player);
    void TakeUsed(BoostType type, int used);
    void GiveNew();

    RIROSimulation& m_simulation;
    BoostManager& m_boosts;
    MatchServices m_services;
    std::array<BoostType, Engine::PhysicsWorld::BallCount> m_activeBoosts{}; // As the stage shows them, in any match.

    // The local player's boosts, since the match was synchronised.
    struct OwnBoosts
    {
        std::optional<BoostCounts> m_inMatch; // As the match had them last.
        BoostCounts m_onTheirWay;             // There.
    } m_own;
    BoostCounts m_taken; // For those that were used in this match.
};

} // namespace Game
