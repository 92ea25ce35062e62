#pragma once

#include "game/effects/PoolableVFX.h"
#include "game/match/EffectEvents.h"
#include "packages/rollback/RollbackTime.h"
#include "packages/rollback/SimulationEventHandler.h"

#include <unordered_map>

namespace Core
{
class ObjectPoolManager;
} // namespace Core

namespace Game
{

class RIROPlayerManager;

// Shows what the match asks to be shown, and takes it back where a late input has changed what happened.
class VFXEventHandler : public Engine::Component, private IVFXOwner
{
public:
    struct Match
    {
        const Rollback::RollbackTime& m_time;
        Rollback::SimulationEventHandler& m_events;
        std::function<bool()> m_isStalled;
    };
    // Once. All have to outlive it.
    void Initialise(Match match, const RIROPlayerManager& players, Core::ObjectPoolManager& pools);

    // While the match stalls, effects stand still.
    void SetPlaymode(bool isPlaying);
    // Brings all effects to the match's time.
    void RefreshVFXTime();

    void OnUpdate() override;

private:
    void OnGoalVFXTriggered(int eventId, Rollback::SubFrame subFrame, const PlayGoalVFXEvent& event);
    void OnVFXTriggered(int eventId, Rollback::SubFrame subFrame, const PlayVFXEvent& event);
    void OnEventCancelled(int eventId);
    void Spawn(
        PoolableVFX& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, int eventId,
        Rollback::SubFrame subFrame);
    void OnVFXEnded(PoolableVFX& effect) override;
    void OnVFXDespawned(PoolableVFX& effect) override;

    std::optional<Match> m_match;
    const RIROPlayerManager* m_players = nullptr;
    Core::ObjectPoolManager* m_pools = nullptr;
    std::unordered_map<VFXType, PoolableVFX*> m_vfxPrefabs;
    std::unordered_map<int, PoolableVFX*> m_spawnedVFX; // By the event that spawned them.
    bool m_isPlaying = true;
};

} // namespace Game
