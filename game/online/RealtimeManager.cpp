#include "game/online/RealtimeManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/objects/Instantiate.h"
#include "engine/time/Clock.h"
#include "game/match/RIROSimulation.h"
#include "game/online/LatencyTracker.h"
#include "game/online/OnlineServices.h"
#include "game/online/RIROPlayerManager.h"
#include "game/utils/LogID.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/ARollbackNetwork.h"

namespace Game
{

using Core::Log;
using LogID::REALTIME;
using Realtime::ErrorCode;

void RealtimeManager::OnWake()
{
    BaseSingleton::OnWake();
    m_config = &Engine::Instantiate(*m_config);
    const auto* connectionConfig = Core::ConfigManager::Instance().GetConfig<Realtime::RealtimeConnectionConfig>();
    m_realtimeLayer = GetComponent<Realtime::IRealtimeLayer>();
    m_realtimeLayer->Initialize(*m_config, *connectionConfig, *this);
    m_realtimeLayer->InitialiseSimulator(*m_simulator);

    m_players->Follow(*this);
    Listen(
        m_simulator->OnSimulationSynchronised(),
        [this]
        {
            Log::Info(REALTIME, "Simulation Synchronised");
            m_players->GenerateAndSyncPlayerData();
        });
}

void RealtimeManager::OnUpdate()
{
    Rollback::RollbackSession& session = *m_simulator->Session();
    const SubFrame before = session.CurrentSubstepFrameNumber();
    try
    {
        m_simulator->Update();
    }
    catch (const std::exception& error)
    {
        m_onMatchFailed.Raise(error.what());
        throw; // For the log.
    }
    if (!HasHadMatch() && session.IsSynced() && session.CurrentSubstepFrameNumber() > before)
        m_visit.m_matchStart = Engine::Clock::Current().RealtimeSinceStartup();
    if (session.IsSynced())
        m_players->SimulationPlayersUpdated(m_simulator->State());
    m_latency->OnSimulationUpdate(session.Network().ServerRTT());
}

void RealtimeManager::OnPause(bool paused)
{
    if (!paused)
        m_backSince = Engine::Clock::Current().RealtimeSinceStartup();
}

// ---- Requests ------------------------------------------------------------------------------------------------------

Engine::Task<bool> RealtimeManager::Initialise()
{
    if (!m_localPlayer->IsSignedIn())
    {
        Log::Info(REALTIME, "Waiting for OnlineServiceManager to be ready");
        co_await Engine::Until([this] { return m_localPlayer->IsSignedIn(); });
    }
    Log::Info(REALTIME, "Connecting...");
    co_return co_await ConnectToServer();
}

Engine::Task<bool> RealtimeManager::ConnectToServer()
{
    if (!m_connecting || m_connecting->IsComplete())
        m_connecting = Connect();
    return *m_connecting;
}

Engine::Task<bool> RealtimeManager::Connect()
{
    if (!m_localPlayer->IsSignedIn())
        co_await Engine::Until([this] { return m_services->m_backEnd.IsReady(); });
    Log::Info(REALTIME, "Connecting as {0}...", m_localPlayer->Id());
    const auto connect = [this] { return m_realtimeLayer->Connect(m_localPlayer->Id()); };
    co_await m_connectionHandler.SendRequest("Connect To Server", connect);
    co_return m_realtimeLayer->IsConnected();
}

void RealtimeManager::Disconnect(ErrorCode error)
{
    Log::Info(REALTIME, "Disconnecting...");
    m_visit.m_isEnding = true;
    if (error == ErrorCode::ManualDisconnection)
        m_connectionHandler.GiveUp();
    m_realtimeLayer->Disconnect(error);
}

Engine::Task<bool> RealtimeManager::ReconnectAndJoin(bool tellsOfLostPlace)
{
    Log::Info(REALTIME, "ReconnectAndJoin...");
    const auto rejoin = [this] { return m_realtimeLayer->ReconnectAndRejoin(); };
    const bool joined = co_await m_connectionHandler.SendRequest(
        "Rejoining", rejoin, {.m_isReturn = true, .m_tellsOfRefusal = tellsOfLostPlace});
    Log::Info(REALTIME, "ReconnectAndJoin {0}", joined);
    co_return joined;
}

Engine::Task<bool> RealtimeManager::JoinPublicRoom(GameMode gameMode)
{
    Log::Info(REALTIME, "Joining public room...");
    const auto join = [this, gameMode] { return m_realtimeLayer->JoinRandomPublicRoom(gameMode); };
    return m_connectionHandler.SendRequest("Join Public Room", join, {.m_waitsForConnection = true});
}

Engine::Task<bool>
RealtimeManager::JoinPrivateRoom(std::string roomName, bool createIfMissing, GameMode mode, bool isReturn)
{
    Log::Info(REALTIME, "Joining room {0}...", Realtime::HideCode(roomName));
    if (!roomName.empty())
        m_realtimeLayer->SetTargetRegionFromRoomName(roomName);
    const auto join = [=, this] { return m_realtimeLayer->JoinPrivateRoom(roomName, createIfMissing, mode); };
    return m_connectionHandler.SendRequest(
        "Join Private Room " + Realtime::HideCode(roomName), join,
        {.m_waitsForConnection = true, .m_isReturn = isReturn});
}

Engine::Task<> RealtimeManager::LeaveRoom()
{
    Log::Info(REALTIME, "Leaving room...");
    return m_realtimeLayer->LeaveRoom();
}

void RealtimeManager::CopyRoomLinkToClipboard()
{
    const std::string link = m_realtimeLayer->GetRoom().RoomName();
    Engine::Device::Current().m_clipboard = link;
    Log::Info(REALTIME, "Link: {0}", Realtime::HideCode(link));
}

double RealtimeManager::TimeInMatch() const
{
    return HasHadMatch() ? Engine::Clock::Current().RealtimeSinceStartup() - *m_visit.m_matchStart : 0;
}

std::string RealtimeManager::CurrentRegion() const
{
    std::string region = m_realtimeLayer->CurrentRegionToken();
    std::ranges::transform(region, region.begin(), [](unsigned char c) { return char(std::toupper(c)); });
    return region;
}

// ---- Packets -------------------------------------------------------------------------------------------------------

void RealtimeManager::BroadcastPacket(PacketCodes code, std::string_view data, bool showLog)
{
    if (!m_realtimeLayer->HasJoinedRoom())
        return; // The place in it is lost, but the match's buttons are still there.
    if (showLog)
        Log::Info(REALTIME, "[BroadcastPacket] {0} = {1}", code, data);
    m_realtimeLayer->SendPacket(std::uint8_t(code), data, Realtime::IRealtimeLayer::ReceiverGroup::Others);
    ReceivedPacket(std::uint8_t(code), data, m_localPlayer->Id());
}

void RealtimeManager::ReceivedPacket(std::uint8_t code, std::optional<std::string_view> data, PlayerId sender)
{
    if (code < int(PacketCodes::Emote) || code >= int(PacketCodes::MAX))
        return;
    const std::string_view text = data.value_or("");
    if (sender != m_localPlayer->Id())
        Log::Info(REALTIME, "[ReceivedPacket] {0} = {1} from {2}", code, text, sender);
    const PlayerId host = m_realtimeLayer->GetHostPlayer().m_id;
    if (const std::optional<RIROPacket> packet = RIROPacket::Create(code, text, sender, host, *m_players))
        m_onPacketReceived.Raise(*packet);
}

// ---- Events of the layer -------------------------------------------------------------------------------------------

void RealtimeManager::OnConnected()
{
    Log::Info(REALTIME, "Connected");
}

void RealtimeManager::OnConnectedToMaster()
{
    Log::Info(REALTIME, "Connected to Master");
    m_visit = {};
    m_onPostConnected.Raise();
}

Engine::Task<bool> RealtimeManager::OnDisconnected(ErrorCode code)
{
    Log::Info(REALTIME, "Disconnected");
    // The layer reports a player who was thrown out like one who left. One who hadn't played yet may try another room.
    if (!m_visit.m_isEnding && code == ErrorCode::ManualDisconnection)
        code = HasHadMatch() ? ErrorCode::UserNotFoundInRoom : ErrorCode::Timeout;
    m_visit.m_end = code;
    m_onPostDisconnected.Raise(code);
    co_return false;
}

void RealtimeManager::OnJoinedRoom()
{
    Log::Info(REALTIME, "OnJoinedRoom");
    m_visit = {};
    m_onPostJoinedRoom.Raise();
}

// After an absence, this device hears only now that the room has dropped it meanwhile.
void RealtimeManager::OnLeftRoom()
{
    constexpr double Moment = 3; // Seconds.

    Log::Info(REALTIME, "OnLeftRoom");
    const double now = Engine::Clock::Current().RealtimeSinceStartup();
    const bool wasAway = m_backSince && now - *m_backSince < Moment;
    m_visit.m_wasSentAway = m_realtimeLayer->IsConnected() && !m_visit.m_isEnding && !wasAway;
    m_leftRoom.Raise();
}

// Players could send anybody's id, so only the one that the room knows counts.
bool RealtimeManager::IsUser(std::int32_t actorNumber, PlayerId id) const
{
    const std::vector<Realtime::RealtimePlayer> players = m_realtimeLayer->GetRoom().Players();
    const auto player = std::ranges::find(players, actorNumber, &Realtime::RealtimePlayer::m_actorNumber);
    return player != players.end() && player->m_id == id;
}

void RealtimeManager::OnPlayerDataChanged(
    Realtime::PlayerDataChange type, PlayerId id, const Realtime::PlayerEventData& data)
{
    Log::Info(REALTIME, "PlayerData event {0}", int(type));
    if (type != Realtime::PlayerDataChange::Left && !IsUser(data.m_actorNumber, id))
    {
        Log::Warning(REALTIME, "Invalid OnPlayerDataChanged for player {0}", id);
        return;
    }
    m_onPlayerDataUpdated.Raise({type, id, data});
}

} // namespace Game
