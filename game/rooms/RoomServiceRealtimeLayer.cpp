#include "game/rooms/RoomServiceRealtimeLayer.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/objects/Values.h"
#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "game/rooms/ErrorConversions.h"
#include "game/rooms/IRealtimeLayerCallbacks.h"
#include "game/rooms/RealtimeConfig.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/ISimInitHandler.h"
#include "packages/rollback/LogID.h"
#include "services/rooms/transport/TcpLink.h"

namespace Realtime
{

using Core::Log;
using Engine::Task;
using Game::GameMode;
using Game::PlayerId;
using Rollback::LogID::ROOMSERVICE;

namespace
{

const Engine::RegisteredType<RoomServiceRealtimeLayer> s_type;

constexpr float TIME_SYNC_INTERVAL = 60;

// The back-end id that the player has told, or else the actor number.
PlayerId GetPlayerId(const Rooms::Player& player)
{
    if (!player.m_properties.contains(PlayerProperty::Id.m_key))
        return PlayerId(player.m_actorNumber);
    return PlayerId(PlayerProperty::Id.In(player.m_properties).value_or(0));
}

void Report(
    IRealtimeLayerCallbacks& callbacks, PlayerDataChange change, const Rooms::Player& player,
    const Rooms::Properties* changedProperties = nullptr)
{
    callbacks.OnPlayerDataChanged(
        change, GetPlayerId(player), {player.m_actorNumber, player.m_properties, changedProperties});
}

} // namespace

void RoomServiceRealtimeLayer::RoomServer::Visit(Engine::Archive& archive)
{
    archive.Field("m_region", m_region);
    archive.Field("m_address", m_address);
}

void RoomServiceRealtimeLayer::Describe(Engine::TypeBuilder<RoomServiceRealtimeLayer>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RoomServiceRealtimeLayer::m_applicationId, &RoomServiceRealtimeLayer::m_servers>();
}

void RoomServiceRealtimeLayer::Initialize(
    const RealtimeConfig& config, const RealtimeConnectionConfig& connectionConfig, IRealtimeLayerCallbacks& callbacks)
{
    m_config = &config;
    m_callbacks = &callbacks;
    m_connectionSettings = {m_applicationId, connectionConfig.m_appVersion, {}};
    for (const RoomServer& server : m_servers)
        m_connectionSettings.m_regions.push_back({server.m_region, server.m_address});

    m_clock = Engine::Clock::Current().Source();
    m_roomClient = std::make_unique<Rooms::Client>(m_connector ? m_connector : Rooms::OpenTcpLink, *m_clock);
    m_lobby.emplace(*m_roomClient);
    m_roomClient->SetDisconnectTimeout(std::chrono::seconds(2));
    m_realtimeRoom = std::make_unique<RoomServiceRoomInfo>(*m_roomClient);
    m_roomClient->AddReceiver(*this);
    m_network = std::make_unique<Rollback::RoomServiceRollbackNetwork>(*m_roomClient, config);
}

void RoomServiceRealtimeLayer::InitialiseSimulator(Rollback::ISimInitHandler& sim)
{
    sim.Initialise(*m_network, m_config->m_maxPlayers);
}

void RoomServiceRealtimeLayer::OnUpdate()
{
    m_roomClient->Service();
    if (const Rooms::Room* room = m_roomClient->CurrentRoom())
        m_lastRoom.m_takesStrangers = room->m_isVisible && room->m_isOpen;
    if (!IsConnected())
        return;

    // A quicker answer than ever before tells the time better.
    m_nextTimeSyncDelta -= Engine::Clock::Current().UnscaledDeltaTime();
    const std::chrono::milliseconds roundTrip = m_roomClient->RoundTripTime();
    if (roundTrip >= m_lastBestRTT && m_nextTimeSyncDelta > 0)
        return;
    m_roomClient->FetchServerTime();
    m_lastBestRTT = std::min(m_lastBestRTT, roundTrip);
    m_nextTimeSyncDelta = TIME_SYNC_INTERVAL;
}

void RoomServiceRealtimeLayer::OnPause(bool paused)
{
    Log::Info(ROOMSERVICE, "OnApplicationPause {0}", paused);
    if (paused && m_config->m_disconnectWhenApplicationPaused)
        Disconnect(ErrorCode::Timeout);
}

void RoomServiceRealtimeLayer::OnQuit()
{
    Log::Info(ROOMSERVICE, "OnApplicationQuit...");
    if (m_config->m_disconnectWhenApplicationPaused)
        Disconnect(ErrorCode::ManualDisconnection);
}

// Connecting

Task<RequestResult> RoomServiceRealtimeLayer::Connect(PlayerId player)
{
    Log::Info(ROOMSERVICE, "Connecting as {0} to region {1}...", player, m_connectionSettings.m_fixedRegion);
    m_roomClient->SetUserId(player.IsNone() ? "" : ToText(player));
    if (m_userSecret)
        m_connectionSettings.m_userSecret = m_userSecret();
    RequestResult result{false, ErrorCode::NoConnection, "Could not connect. Do you have wifi turned on?"};
    if (m_roomClient->Connect(m_connectionSettings))
    {
        const ErrorCode code = co_await WaitForMaster();
        result = {IsConnected(), code, {}};
    }
    Log::Info(ROOMSERVICE, "Connected successfully: {0} {1}", IsConnected(), result.m_errorMessage);
    co_return result;
}

// A disconnection without a cause only makes way for another connection. One that is lost at once counts as none.
Task<ErrorCode> RoomServiceRealtimeLayer::WaitForMaster()
{
    for (Task<ErrorCode> news = m_onConnected.GetTask();;)
    {
        const ErrorCode code = co_await news;
        news = m_onConnected.GetTask();
        co_await Engine::NextFrame();
        if (code != ErrorCode::None || IsConnected())
            co_return code;
    }
}

void RoomServiceRealtimeLayer::ConnectToRegion(std::string_view region)
{
    Log::Info(ROOMSERVICE, "ConnectToRegion {0}", region);
    if (!m_roomClient->ConnectToRegionMaster(region))
        Log::Info(ROOMSERVICE, "Connect to region {0} failed", region);
}

Task<RequestResult> RoomServiceRealtimeLayer::ConnectToRegionAsync(std::string regionToken)
{
    Log::Info(ROOMSERVICE, "ConnectToRegionAsync {0}", regionToken);
    RequestResult result{false, ErrorCode::InvalidOperation, "The room service does not allow this region switch"};
    if (m_roomClient->ConnectToRegionMaster(regionToken))
    {
        Log::Info(ROOMSERVICE, "Waiting for connection");
        const ErrorCode code = co_await WaitForMaster();
        Log::Info(ROOMSERVICE, "Finished Waiting: IsConnected = {0}, errorCode = {1}", IsConnected(), code);
        result = {IsConnected() && CurrentRegionToken() == regionToken, code, {}};
    }
    Log::Info(
        ROOMSERVICE, "Connected to region {0} successfully {1} {2} {3}", regionToken, result.m_successful,
        result.m_errorCode, result.m_errorMessage);
    co_return result;
}

void RoomServiceRealtimeLayer::SetRegionTokenOverride(std::string token)
{
    m_regionTokenOverride = std::move(token);
    m_connectionSettings.m_fixedRegion = m_regionTokenOverride;
    Log::Info(ROOMSERVICE, "Set target region override {0}", m_regionTokenOverride);
}

void RoomServiceRealtimeLayer::SetTargetRegionFromRoomName(std::string_view roomName)
{
    m_connectionSettings.m_fixedRegion = GetRegionTokenFromRoomName(roomName);
    Log::Info(
        ROOMSERVICE, "Set target region {0} from room {1}", m_connectionSettings.m_fixedRegion, HideCode(roomName));
}

void RoomServiceRealtimeLayer::Disconnect(ErrorCode errorCode)
{
    Log::Info(ROOMSERVICE, "Disconnecting... {0}", errorCode);
    if (errorCode == ErrorCode::ManualDisconnection)
        m_roomClient->LeaveRoom();
    m_roomClient->Disconnect(Rooms::DisconnectCause(ErrorCodeToDisconnectCause(errorCode)));
}

void RoomServiceRealtimeLayer::OnRegionListReceived()
{
    Log::Info(ROOMSERVICE, "OnRegionListReceived {0}", m_roomClient->RegionPingSummary());
}

void RoomServiceRealtimeLayer::OnConnected()
{
    Log::Info(ROOMSERVICE, "Connected");
    m_callbacks->OnConnected();
}

void RoomServiceRealtimeLayer::OnConnectedToMaster()
{
    Log::Info(ROOMSERVICE, "Connected to Master {0}", CurrentRegionToken());
    std::exchange(m_onConnected, {}).SetResult(ErrorCode::None);
    m_callbacks->OnConnectedToMaster();
}

void RoomServiceRealtimeLayer::OnDisconnected(Rooms::DisconnectCause serviceCause)
{
    m_connectionSettings.m_fixedRegion = m_regionTokenOverride;
    Log::Info(ROOMSERVICE, "Set target region {0}", m_regionTokenOverride);
    const auto cause = RIRODisconnectCause(serviceCause);
    const ErrorCode code = DisconnectCauseToErrorCode(cause);
    Log::Info(ROOMSERVICE, "Disconnected {0}({1})", code, cause);
    // Whoever asks for something may try again when the server has closed the connection.
    const ErrorCode requestCode = code == ErrorCode::Exception ? ErrorCode::ServerIssue : code;
    std::exchange(m_onConnected, {}).SetResult(requestCode);
    const ErrorCode joinCode = code == ErrorCode::None ? ErrorCode::FailedToJoinRoom : requestCode;
    std::exchange(m_onJoined, {}).SetResult(RequestResult{false, joinCode, "Disconnected"});
    m_callbacks->OnDisconnected(code).Forget();
}

void RoomServiceRealtimeLayer::OnErrorInfo(std::string_view text)
{
    Log::Error(ROOMSERVICE, "OnErrorInfo {0}", text);
}

// Rooms and their regions

std::string RoomServiceRealtimeLayer::GetRegionTokenFromRoomName(std::string_view roomName) const
{
    const RealtimeConfig::RegionData* region =
        m_config->GetRegionDataFromPrefix(roomName.substr(0, RegionPrefixLength));
    return region ? region->m_token : std::string();
}

std::string RoomServiceRealtimeLayer::CreateUniqueRoomName() const
{
    const RealtimeConfig::RegionData* region = m_config->GetRegionDataFromToken(CurrentRegionToken());
    if (!region)
        Log::Error(ROOMSERVICE, "Unknown region from token '{0}'", CurrentRegionToken());
    std::string name = region ? region->m_roomPrefix : "XX";
    const std::string& characters = m_config->m_roomCharacters;
    while (int(name.size()) < m_config->m_roomNameMaxCharacters)
        name += characters.at(std::size_t(Engine::Random::Current().Range(0, int(characters.size()))));
    return name;
}

Task<RequestResult> RoomServiceRealtimeLayer::JoinRegionFromRoomName(std::string name)
{
    const std::string token = GetRegionTokenFromRoomName(name);
    if (token == CurrentRegionToken())
        co_return RequestResult();
    if (token.empty())
        co_return RequestResult{
            false, ErrorCode::InvalidRegion,
            Engine::Format("Unknown region token '{0}' from room '{1}'", token, HideCode(name))};
    co_return co_await ConnectToRegionAsync(token);
}

// Joining and leaving

Task<RequestResult> RoomServiceRealtimeLayer::JoinRandomPublicRoom(GameMode gameMode)
{
    return JoinRoomInternal({.m_gameMode = gameMode, .m_isPublic = true, .m_canJoinRandom = true});
}

Task<RequestResult>
RoomServiceRealtimeLayer::JoinPrivateRoom(std::string roomName, bool createIfMissing, GameMode gameMode)
{
    JoinRequest request{
        .m_name = roomName, .m_gameMode = gameMode, .m_createIfMissing = createIfMissing, .m_canRejoin = true};
    RequestResult result = co_await JoinRoomInternal(request);
    if (result.m_errorCode == ErrorCode::RoomAlreadyJoined) // Now it is the last room, to rejoin.
        co_return co_await JoinRoomInternal(request);

    const bool isRoomGone = result.m_errorCode == ErrorCode::RoomNotFound;
    const bool isPlaceGone = result.m_errorCode == ErrorCode::UserNotFoundInRoom;
    if (isRoomGone || isPlaceGone)
        m_lastRoom = {};
    request.m_canRejoin = false;
    if (isPlaceGone || (isRoomGone && createIfMissing))
        result = co_await JoinRoomInternal(request);
    co_return result;
}

Task<RequestResult> RoomServiceRealtimeLayer::ReconnectAndRejoin()
{
    JoinRequest request{
        .m_name = m_lastRoom.m_name,
        .m_gameMode = m_lastRoom.m_gameMode,
        .m_isPublic = m_lastRoom.m_takesStrangers, // Friends' matches stay closed.
        .m_createIfMissing = true,
        .m_canRejoin = true};
    RequestResult result = co_await JoinRoomInternal(request);
    request.m_canRejoin = false;
    if (result.m_errorCode == ErrorCode::RoomNotFound || result.m_errorCode == ErrorCode::UserNotFoundInRoom)
        result = co_await JoinRoomInternal(request);
    co_return result;
}

Task<RequestResult> RoomServiceRealtimeLayer::JoinRoomInternal(JoinRequest request)
{
    Log::Info(
        ROOMSERVICE, "Joining room {0} public: {1} creatingIfMissing: {2} rejoining: {3} oldRoom: {4}",
        HideCode(request.m_name), request.m_isPublic, request.m_createIfMissing, request.m_canRejoin,
        HideCode(m_lastRoom.m_name));
    if (!request.m_name.empty())
    {
        RequestResult region = co_await JoinRegionFromRoomName(request.m_name);
        if (!region.m_successful)
            co_return region;
    }

    const std::string roomName = request.m_name.empty() ? CreateUniqueRoomName() : request.m_name;
    RequestResult result{
        false, ErrorCode::FailedToJoinRoom, "The room service didn't let you join a room. Do you have wifi on?"};
    if (RequestRoom(request, roomName))
    {
        result = co_await m_onJoined.GetTask();
        co_await Engine::NextFrame();
    }
    if (request.m_name.empty() && result.m_errorCode == ErrorCode::RoomAlreadyExists) // Another name may be free.
        co_return co_await JoinRoomInternal(request);
    if (result.m_errorCode == ErrorCode::RoomAlreadyJoined)
        m_lastRoom = {roomName, request.m_gameMode, request.m_isPublic};
    Log::Info(
        ROOMSERVICE, "Join Room {0} {1} {2} {3}", HideCode(roomName), result.m_successful ? "Successfully" : "Failed",
        result.m_errorCode, result.m_errorMessage);
    co_return result;
}

bool RoomServiceRealtimeLayer::RequestRoom(const JoinRequest& request, const std::string& roomName)
{
    if (request.m_canRejoin && !request.m_name.empty() && request.m_name == m_lastRoom.m_name)
    {
        Log::Info(ROOMSERVICE, "Rejoining room {0}", HideCode(roomName));
        return IsConnected() ? m_roomClient->RejoinRoom(roomName) : m_roomClient->ReconnectAndRejoin();
    }

    const Rooms::Properties properties = {
        RoomProperty::Version.Of(m_config->m_version), RoomProperty::GameMode.Of(std::int32_t(request.m_gameMode)),
        RoomProperty::MatchRules.Of(m_config->m_matchRules)};
    const Rooms::RoomOptions options{
        .m_isVisible = request.m_isPublic,
        .m_maxPlayers = std::uint8_t(m_config->m_maxPlayers),
        .m_playerTimeToLive = std::chrono::seconds(m_config->m_reservePlayerSlotSeconds),
        .m_emptyRoomTimeToLive = std::chrono::seconds(m_config->m_reserveRoomSeconds),
        .m_properties = properties,
        .m_listedProperties = {
            std::string(RoomProperty::Version.m_key), std::string(RoomProperty::GameMode.m_key),
            std::string(RoomProperty::MatchRules.m_key)}};
    if (request.m_isPublic && request.m_canJoinRandom)
    {
        Log::Info(ROOMSERVICE, "Joining random public room");
        return m_roomClient->JoinRandomOrCreateRoom(properties, roomName, options, m_avoidedRooms);
    }
    Log::Info(ROOMSERVICE, "Joining private room {0}", HideCode(roomName));
    if (request.m_name.empty() && request.m_createIfMissing) // A room of the same random name is somebody else's.
        return m_roomClient->CreateRoom(roomName, options);
    return request.m_createIfMissing ? m_roomClient->JoinOrCreateRoom(roomName, options)
                                     : m_roomClient->JoinRoom(roomName);
}

// The network disconnects once the room is left, and the game hears of that before this ends.
Task<> RoomServiceRealtimeLayer::LeaveRoom()
{
    Log::Info(ROOMSERVICE, "Leaving Room...");
    if (HasJoinedRoom())
    {
        m_network->LeaveRoom();
        co_await m_onLeftRoom.GetTask();
        co_await Engine::NextFrame();
    }
    Log::Error(ROOMSERVICE, "Left Room");
}

void RoomServiceRealtimeLayer::AvoidLastRoom()
{
    Log::Info(ROOMSERVICE, "Avoiding room {0}", HideCode(m_lastRoom.m_name));
    if (m_avoidedRooms.size() == Rooms::MaxEntries)
        m_avoidedRooms.erase(m_avoidedRooms.begin());
    m_avoidedRooms.push_back(m_lastRoom.m_name);
}

void RoomServiceRealtimeLayer::OnCreatedRoom()
{
    Log::Info(ROOMSERVICE, "OnCreatedRoom");
}

void RoomServiceRealtimeLayer::OnCreateRoomFailed(Rooms::ReturnCode code, std::string_view message)
{
    FailJoin("OnCreateRoomFailed", code, message);
}

void RoomServiceRealtimeLayer::OnJoinRoomFailed(Rooms::ReturnCode code, std::string_view message)
{
    FailJoin("OnJoinRoomFailed", code, message);
}

void RoomServiceRealtimeLayer::OnJoinRandomFailed(Rooms::ReturnCode code, std::string_view message)
{
    FailJoin("OnJoinRandomFailed", code, message);
}

void RoomServiceRealtimeLayer::FailJoin(
    std::string_view notification, Rooms::ReturnCode returnCode, std::string_view message)
{
    const auto number = std::int16_t(returnCode);
    const ErrorCode code = RoomServiceErrorCodeToErrorCode(number);
    Log::Info(ROOMSERVICE, "{0} {1}({2})\n{3}", notification, number, code, message);
    Engine::CrashReporter::Current().Exception(std::make_exception_ptr(std::runtime_error(
        Engine::Format("{0}: {1} - ({2}-{3}) - {4}", notification, number, int(code), code, message))));
    std::exchange(m_onJoined, {}).SetResult(RequestResult{false, code, std::string(message)});
}

void RoomServiceRealtimeLayer::OnJoinedRoom()
{
    const Rooms::Room& room = *m_roomClient->CurrentRoom();
    const auto gameMode = GameMode(RoomProperty::GameMode.In(room.m_properties).value_or(0));
    m_lastRoom = {room.m_name, gameMode};
    Log::Info(ROOMSERVICE, "OnJoinedRoom {0} {1}", HideCode(room.m_name), Realtime::Describe(room.m_properties));
    if (m_roomClient->IsMasterClient())
        SetCreationTimestampIfMissing();
    std::exchange(m_onJoined, {}).SetResult(RequestResult());
    m_callbacks->OnJoinedRoom();
    for (const auto& [actorNumber, player] : room.m_players)
        Report(*m_callbacks, PlayerDataChange::Joined, player);
}

void RoomServiceRealtimeLayer::OnLeftRoom()
{
    Log::Info(ROOMSERVICE, "OnLeftRoom");
    std::exchange(m_onLeftRoom, {}).SetResult();
    m_callbacks->OnLeftRoom();
}

// In a room

void RoomServiceRealtimeLayer::CreatePlayerData(std::string json, PlayerId id)
{
    Log::Info(ROOMSERVICE, "CreatePlayerData {0} {1}", json, id);
    const Rooms::Properties properties = {
        PlayerProperty::Profile.Of(json), PlayerProperty::Id.Of(std::int64_t(id)),
        PlayerProperty::Version.Of(m_config->m_version)};
    if (!m_roomClient->SetPlayerProperties(properties))
        Log::Error(ROOMSERVICE, "Failed to set properties! '{0}'", json);
}

void RoomServiceRealtimeLayer::KickPlayer(std::int32_t actorNumber, ErrorCode errorCode)
{
    m_network->KickPlayer(actorNumber, ErrorCodeToDisconnectCause(errorCode));
}

void RoomServiceRealtimeLayer::SendPacket(std::uint8_t code, std::string_view data, ReceiverGroup receivers)
{
    if (!m_roomClient->RaiseEvent(code, data, {Rooms::ReceiverGroup(receivers)}))
        Log::Error(ROOMSERVICE, "Failed to send {0} with data {1}.", code, data);
}

void RoomServiceRealtimeLayer::SetRoomProperty(Rooms::Properties::value_type property)
{
    Log::Info(ROOMSERVICE, "SetRoomProperty {0} {1}", property.first, Realtime::Describe(property.second));
    m_roomClient->SetRoomProperties({std::move(property)});
}

const Rooms::Properties* RoomServiceRealtimeLayer::RoomProperties() const
{
    const Rooms::Room* room = m_roomClient->CurrentRoom();
    if (!room)
        Log::Error(ROOMSERVICE, "There is no room to read the properties of");
    return room ? &room->m_properties : nullptr;
}

void RoomServiceRealtimeLayer::SetCreationTimestampIfMissing()
{
    using Engine::DateTime;
    const std::int64_t now = Engine::Clock::Current().UtcNow().Ticks() - DateTime::UnixEpochTicks;
    if (GetRoomProperty(RoomProperty::Created).value_or(0) == 0)
        SetRoomProperty(RoomProperty::Created.Of(now / DateTime::TicksPerSecond));
}

void RoomServiceRealtimeLayer::OnPlayerEnteredRoom(const Rooms::Player& player)
{
    Report(*m_callbacks, PlayerDataChange::Joined, player);
}

void RoomServiceRealtimeLayer::OnPlayerLeftRoom(const Rooms::Player& player)
{
    Report(*m_callbacks, PlayerDataChange::Left, player);
}

void RoomServiceRealtimeLayer::OnPlayerPropertiesUpdate(const Rooms::Player& player, const Rooms::Properties& changes)
{
    Report(*m_callbacks, PlayerDataChange::PropertyUpdate, player, &changes);
}

void RoomServiceRealtimeLayer::OnMasterClientSwitched(const Rooms::Player&)
{
    SetCreationTimestampIfMissing();
}

void RoomServiceRealtimeLayer::OnRoomPropertiesUpdate(const Rooms::Properties& changes)
{
    Log::Info(ROOMSERVICE, "OnRoomPropertiesUpdate {0}", Realtime::Describe(changes));
}

void RoomServiceRealtimeLayer::OnEvent(const Rooms::RoomEvent& event)
{
    const Rooms::Player* sender = m_roomClient->CurrentRoom()->FindPlayer(event.m_sender);
    if (!sender)
        return Log::Error(ROOMSERVICE, "Unknown sender!");
    const std::optional<PlayerId> id = PlayerId::Parse(sender->m_userId);
    if (!id)
        return Log::Error(ROOMSERVICE, "Bad USERID. It's not a long!");
    const auto* text = std::get_if<std::string_view>(&event.m_content);
    if (text && !m_network->AdmitsPacket(event))
        return;
    m_callbacks->ReceivedPacket(event.m_code, text ? std::optional(*text) : std::nullopt, *id);
}

} // namespace Realtime
