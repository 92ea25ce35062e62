#pragma once

#include "engine/events/Event.h"
#include "game/online/RIROPlayer.h"
#include "packages/core/singletons/Singleton.h"

#include <span>

namespace Game
{

struct GameState;
class RealtimeManager;
class VisualDataManager;

// Knows everybody in the room, people and bots, and tells the room about the local player.
class RIROPlayerManager : public Core::Singleton<RIROPlayerManager>
{
public:
    // As they came. Who leaves stays here without a slot, until the next room.
    std::span<const std::shared_ptr<RIROPlayer>> Players() const { return m_players; }
    void ClearPlayers() { m_players.clear(); }

    // Null when there is none.
    RIROPlayer* GetPlayerByID(PlayerId id) const;
    RIROPlayer* GetPlayerByPlayerIndex(std::int32_t slot) const;

    // Who plays on this device, with what they wear now. Nothing of it is loaded yet.
    RIROPlayer CreateLocalPlayer() const;
    // Whenever the room service may not know the local player yet.
    void GenerateAndSyncPlayerData() const;

    // Takes over the match's slots and bots. Once a frame: the match may think better of a bot.
    void SimulationPlayersUpdated(const GameState& state);

    // For the manager of the room's news, once.
    void Follow(RealtimeManager& realtime);
    const VisualDataManager* m_visuals = nullptr; // Without it, all wear the default items.

private:
    std::int32_t MaxAliasLength() const;
    void LoadCosmetics(const std::shared_ptr<RIROPlayer>& player) const;
    void ProcessPlayerDataEvent(const RIROPlayerEvent& playerEvent);
    std::shared_ptr<RIROPlayer>& GetOrAdd(PlayerId id);
    void AddNewPlayer(PlayerId id, std::string_view json);
    void UpdatePlayer(PlayerId id, std::string_view json);
    void RemovePlayer(PlayerId id);
    void AddNewBotPlayer(PlayerId id, const std::string& botName, std::uint32_t shuffleSeed);

    Engine::Ref<RealtimeManager> m_realtime;
    std::vector<std::shared_ptr<RIROPlayer>> m_players; // Shared with what loads their cosmetics.
};

} // namespace Game
