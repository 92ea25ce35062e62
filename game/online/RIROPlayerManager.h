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

// Holds all players of the room, people and bots, and sends the local player's data to the room.
class RIROPlayerManager : public Core::Singleton<RIROPlayerManager>
{
public:
    // In the order in which they joined. Those who have left stay here until the next room, without a slot.
    std::span<const std::shared_ptr<RIROPlayer>> Players() const { return m_players; }
    void ClearPlayers() { m_players.clear(); }

    // Null when there is none.
    RIROPlayer* GetPlayerByID(PlayerId id) const;
    RIROPlayer* GetPlayerByPlayerIndex(std::int32_t slot) const;

    // The player of this device, with the items chosen in the profile. Their pictures and models aren't loaded yet.
    RIROPlayer CreateLocalPlayer() const;
    // Sends the local player's name and items to the room service, which hands them to everybody in the room. It is due
    // after each connection, and whenever the simulation has joined a match.
    void GenerateAndSyncPlayerData() const;

    // Gives players their slots, and adds the match's bots. Called in every frame, since a rollback can replace a bot
    // by another one.
    void SimulationPlayersUpdated(const GameState& state);
    // The same for a replay. Its players are in no room that could send their items, so all but the local player get
    // others.
    void RecordedPlayersUpdated(const GameState& state);

    // Called once, by the realtime manager: its OnPlayerDataUpdated then adds and removes players.
    void Follow(RealtimeManager& realtime);
    const VisualDataManager* m_visuals = nullptr; // Without it, all have the default items.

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
