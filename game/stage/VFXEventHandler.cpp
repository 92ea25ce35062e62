#include "game/stage/VFXEventHandler.h"

#include "engine/scenes/Assets.h"
#include "game/online/RIROPlayerManager.h"
#include "game/utils/LogID.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Rollback::SubFrame;

namespace
{
const Engine::RegisteredType<VFXEventHandler> s_handler;

constexpr auto Sounds = Engine::NamesBetween<AudioType::HitWall, AudioType::DirtSurface>();

std::string PathOf(std::string_view sound)
{
    return (sound.starts_with("Countdown") ? "event:/SFX/Timers/" : "event:/SFX/") + std::string(sound);
}
} // namespace

void VFXEventHandler::Initialise(Match match, const RIROPlayerManager& players, Core::ObjectPoolManager& pools)
{
    m_match.emplace(std::move(match));
    m_players = &players;
    m_pools = &pools;
    m_vfxPrefabs = {
        {VFXType::HitFX, Engine::LoadResource<PoolableVFX>("Effects/Hit")},
        {VFXType::WaterSplash, Engine::LoadResource<PoolableVFX>("Effects/WaterSplash")}};

    for (const auto& [name, type] : Sounds)
        m_audioReferences.emplace(type, PathOf(name));

    Rollback::SimulationEventHandler& events = m_match->m_events;
    Listen(events.EventTriggered<PlayGoalVFXEvent>(), [this](auto... event) { OnGoalVFXTriggered(event...); });
    Listen(events.EventTriggered<PlayVFXEvent>(), [this](auto... event) { OnVFXTriggered(event...); });
    Listen(
        events.EventTriggered<PlayAudioEvent>(),
        [this](int eventId, SubFrame, const PlayAudioEvent& event) { OnAudioTriggered(eventId, event); });
    Listen(events.EventCancelled(), [this](int eventId) { OnEventCancelled(eventId); });
    Listen(events.EventConfirmed(), [this](int eventId) { m_sounds.erase(eventId); });
}

void VFXEventHandler::OnGoalVFXTriggered(int eventId, SubFrame subFrame, const PlayGoalVFXEvent& event)
{
    const RIROPlayer* player = m_players->GetPlayerByID(event.m_playerId);
    const Engine::GameObject* prefab = player ? player->m_goalVfx.m_resource.Get() : nullptr;
    if (auto* effect = prefab ? prefab->GetComponent<PoolableGoalVFX>() : nullptr)
        Spawn(*effect, event.m_position, {}, eventId, subFrame);
    else
        Core::Log::Warning(LogID::SIMULATION, "Goal VFX Prefab for {0} is NULL!", event.m_playerId);
}

void VFXEventHandler::OnVFXTriggered(int eventId, SubFrame subFrame, const PlayVFXEvent& event)
{
    const auto prefab = m_vfxPrefabs.find(event.m_type);
    if (prefab != m_vfxPrefabs.end() && prefab->second)
        Spawn(*prefab->second, event.m_position, Engine::LookRotation(event.m_direction), eventId, subFrame);
}

void VFXEventHandler::Spawn(
    PoolableVFX& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, int eventId,
    SubFrame subFrame)
{
    PoolableVFX* effect = m_pools->SpawnPoolable(prefab, position, rotation);
    if (!effect)
        return;
    const double time = m_match->m_time.SubStepFrameNumberToTimeInSeconds(subFrame);
    effect->Initialise(eventId, *this, GetGameObject().m_layer, time, m_isPlaying);
    m_spawnedVFX[eventId] = effect;
}

void VFXEventHandler::OnAudioTriggered(int eventId, const PlayAudioEvent& event)
{
    const auto sound = m_audioReferences.find(event.m_type);
    if (sound != m_audioReferences.end())
        m_sounds[eventId] = sound->second.PlayOneShot(event.m_position.value_or(Engine::Vector3()));
}

void VFXEventHandler::OnEventCancelled(int eventId)
{
    if (auto sound = m_sounds.extract(eventId))
        sound.mapped().Stop();
    if (const auto effect = m_spawnedVFX.find(eventId); effect != m_spawnedVFX.end())
        m_pools->DespawnPoolable(*effect->second);
}

void VFXEventHandler::OnVFXEnded(PoolableVFX& effect)
{
    m_pools->DespawnPoolable(effect);
}

void VFXEventHandler::OnVFXDespawned(PoolableVFX& effect)
{
    m_spawnedVFX.erase(effect.EventId());
}

// ---- Time ----------------------------------------------------------------------------------------------------------

void VFXEventHandler::OnUpdate()
{
    if (m_match)
        SetPlaymode(!m_match->m_isStalled());
}

void VFXEventHandler::SetPlaymode(bool isPlaying)
{
    if (std::exchange(m_isPlaying, isPlaying) == isPlaying)
        return;
    for (const auto& [eventId, effect] : m_spawnedVFX)
        isPlaying ? effect->Play() : effect->Pause();
}

void VFXEventHandler::RefreshVFXTime()
{
    const double time = m_match->m_time.SimTimeInSeconds();
    for (const auto& [eventId, effect] : std::unordered_map(m_spawnedVFX)) // Some may end.
        effect->UpdateTime(time);
}

} // namespace Game
