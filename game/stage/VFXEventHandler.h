#pragma once

#include "game/effects/PoolableVFX.h"
#include "game/match/EffectEvents.h"
#include "packages/audio/AudioEventGuid.h"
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

// Shows and plays what the match asks for, and takes it back where a late input has changed what happened.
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
    void OnAudioTriggered(int eventId, const PlayAudioEvent& event);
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

    std::unordered_map<AudioType, Sounds::AudioEventGuid> m_audioReferences;
    std::unordered_map<int, Engine::Sound> m_sounds; // By the event, as long as that may be taken back.
};

} // namespace Game
