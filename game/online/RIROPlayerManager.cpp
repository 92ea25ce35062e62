#include "game/online/RIROPlayerManager.h"

#include "game/match/RIROSimulation.h"
#include "game/online/PlayerCosmetics.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::PLAYER_MANAGER;

namespace
{

std::int32_t GetSlot(const GameState& state, PlayerId id)
{
    for (const PlayerState& player : state.m_players.PlayerStates())
        if (player.m_orvaneId == id && player.IsActive() && !player.HasLeft())
            return player.m_slotIndex;
    return RIROPlayer::NoSlot;
}

} // namespace

void RIROPlayerManager::Follow(RealtimeManager& realtime)
{
    m_realtime = &realtime;
    Listen(realtime.OnPostConnected(), [this] { GenerateAndSyncPlayerData(); });
    Listen(realtime.OnPlayerDataUpdated(), [this](const RIROPlayerEvent& news) { ProcessPlayerDataEvent(news); });
}

std::int32_t RIROPlayerManager::MaxAliasLength() const
{
    return m_realtime->Simulation().GetMatch().Content().m_misc.m_maxPlayerNameCharacters;
}

void RIROPlayerManager::LoadCosmetics(const std::shared_ptr<RIROPlayer>& player) const
{
    if (m_visuals)
        LoadAndCacheCosmetics(player, *m_visuals).Forget();
}

RIROPlayer* RIROPlayerManager::GetPlayerByID(PlayerId id) const
{
    const auto found = std::ranges::find(m_players, id, [](const auto& player) { return player->m_orvaneId; });
    return found == m_players.end() ? nullptr : found->get();
}

RIROPlayer* RIROPlayerManager::GetPlayerByPlayerIndex(std::int32_t slot) const
{
    const auto found = std::ranges::find(m_players, slot, [](const auto& player) { return player->m_playerSlot; });
    return found == m_players.end() ? nullptr : found->get();
}

RIROPlayer RIROPlayerManager::CreateLocalPlayer() const
{
    const LocalPlayer& local = *m_realtime->m_localPlayer;
    RIROPlayer player;
    player.m_orvaneId = local.Id();
    player.m_alias = local.Name(); // Each device fits names to its own screens.
    player.m_flagId = RIROSave::CustomizationFlagID.Get();
    player.m_ballId = RIROSave::CustomizationBallID.Get();
    player.m_ballTrailId = RIROSave::CustomizationBallTrailID.Get();
    player.m_goalVfxId = RIROSave::CustomizationGoalID.Get();
    player.m_isLocal = true;
    return player;
}

void RIROPlayerManager::GenerateAndSyncPlayerData() const
{
    const RIROPlayer player = CreateLocalPlayer();
    Log::Info(PLAYER_MANAGER, "OrvaneManager: {0}", player.m_orvaneId);
    m_realtime->Layer().CreatePlayerData(DataSerialisation::SerialiseToJSON(player), player.m_orvaneId);
}

void RIROPlayerManager::ProcessPlayerDataEvent(const RIROPlayerEvent& playerEvent)
{
    using PlayerEvent = RIROPlayerEvent::PlayerEvent;
    const PlayerId id = playerEvent.m_playerId;
    const std::string json = Realtime::PlayerProperty::Profile.In(playerEvent.m_data.m_playerData).value_or("");
    switch (playerEvent.m_eventType)
    {
    case PlayerEvent::Joined:
        Log::Info(PLAYER_MANAGER, "Player Joined: {0}", id);
        AddNewPlayer(id, json);
        break;
    case PlayerEvent::Left:
        Log::Info(PLAYER_MANAGER, "Player Left: {0}", id);
        RemovePlayer(id);
        break;
    case PlayerEvent::PropertyUpdate:
        Log::Info(PLAYER_MANAGER, "Player PropertyUpdated: {0}", id);
        UpdatePlayer(id, json);
        break;
    }
}

std::shared_ptr<RIROPlayer>& RIROPlayerManager::GetOrAdd(PlayerId id)
{
    const auto found = std::ranges::find(m_players, id, [](const auto& player) { return player->m_orvaneId; });
    if (found != m_players.end())
        return *found;
    m_players.push_back(std::make_shared<RIROPlayer>());
    m_players.back()->m_orvaneId = id;
    m_players.back()->m_isLocal = id == m_realtime->m_localPlayer->Id();
    return m_players.back();
}

void RIROPlayerManager::AddNewPlayer(PlayerId id, std::string_view json)
{
    if (json.empty())
    {
        Log::Warning(PLAYER_MANAGER, "Add player event received without RIROPlayer entry");
        return;
    }
    const std::shared_ptr<RIROPlayer>& player = GetOrAdd(id);
    player->Import(json, MaxAliasLength());
    LoadCosmetics(player);
    Log::Info(PLAYER_MANAGER, "Added player with id: {0}. Total players {1}", id, m_players.size());
}

void RIROPlayerManager::UpdatePlayer(PlayerId id, std::string_view json)
{
    RIROPlayer* player = GetPlayerByID(id);
    if (!player)
        Log::Exception(PLAYER_MANAGER, Engine::Format("Cannot update player -- no player with id {0}", id));
    else if (json.empty())
        Log::Exception(PLAYER_MANAGER, Engine::Format("Cannot update player -- no provided json for id {0}", id));
    else
        player->Import(json, MaxAliasLength());
}

void RIROPlayerManager::RemovePlayer(PlayerId id)
{
    if (RIROPlayer* player = GetPlayerByID(id))
        player->m_playerSlot = RIROPlayer::NoSlot;
    else
        Log::Warning(PLAYER_MANAGER, "Could not remove player. No entry for id {0}", id);
}

void RIROPlayerManager::SimulationPlayersUpdated(const GameState& state)
{
    for (const PlayerState& bot : state.m_players.Bots())
    {
        if (!bot.IsActive())
            continue;
        const RIROPlayer* known = GetPlayerByID(bot.m_orvaneId);
        const bool playsForSomebody = bot.m_orvaneId != PlayerId(bot.m_slotIndex); // Under a leaver's name.
        if (!known || (!playsForSomebody && known->m_alias != bot.m_botPersonae.m_name))
            AddNewBotPlayer(bot.m_orvaneId, bot.m_botPersonae.m_name, state.m_botNameShuffleSeed);
    }
    for (const auto& player : m_players)
        player->m_playerSlot = GetSlot(state, player->m_orvaneId);
}

void RIROPlayerManager::RecordedPlayersUpdated(const GameState& state)
{
    for (const PlayerState& player : state.m_players.Humans())
    {
        const RIROPlayer* known = GetPlayerByID(player.m_orvaneId);
        if (!player.IsActive() || (known && known->m_alias == player.m_botPersonae.m_name))
            continue;
        if (player.m_orvaneId == m_realtime->m_localPlayer->Id())
        {
            const std::shared_ptr<RIROPlayer>& own = GetOrAdd(player.m_orvaneId);
            *own = CreateLocalPlayer();
            own->m_alias = player.m_botPersonae.m_name;
            LoadCosmetics(own);
        }
        else
            AddNewBotPlayer(player.m_orvaneId, player.m_botPersonae.m_name, state.m_botNameShuffleSeed);
    }
    SimulationPlayersUpdated(state);
}

void RIROPlayerManager::AddNewBotPlayer(PlayerId id, const std::string& botName, std::uint32_t shuffleSeed)
{
    const auto bot = std::make_shared<RIROPlayer>();
    bot->m_orvaneId = id;
    bot->m_alias = botName;
    if (m_visuals)
        PickBotCosmetics(*bot, *m_visuals, shuffleSeed);
    GetOrAdd(id) = bot;
    LoadCosmetics(bot);
}

} // namespace Game
