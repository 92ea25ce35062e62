#pragma once

#include "engine/objects/Component.h"
#include "game/rooms/IRealtimeLayer.h"
#include "game/rooms/LobbyHandler.h"
#include "game/rooms/RIRODisconnectCause.h"
#include "game/rooms/RoomServiceRollbackNetwork.h"
#include "game/rooms/RoomServiceRoomInfo.h"
#include "services/rooms/client/Client.h"

namespace Realtime
{

// The realtime layer over the room service. It services the client at the start of each frame, so all of the game's
// callbacks come from there.
class RoomServiceRealtimeLayer : public Engine::Component, public IRealtimeLayer, private Rooms::Receiver
{
public:
    // What has arrived comes before the match goes on.
    static constexpr int ExecutionOrder = -1000;

    struct RoomServer
    {
        std::string m_region;  // Its token.
        std::string m_address; // "host:port"

        void Visit(Engine::Archive& archive);
    };

    // Where the rooms are; both come with the scene.
    std::string m_applicationId;
    std::vector<RoomServer> m_servers;

    // The secret proves that held places are this player's. Without it, places are lost with the process.
    std::function<std::string()> m_userSecret;

    // Reaches the servers in another way than over TCP; set before Initialize.
    void SetConnector(Rooms::Connector connector) { m_connector = std::move(connector); }
    Rooms::Client& RoomClient() { return *m_roomClient; }
    LobbyHandler& Lobby() { return *m_lobby; }

    bool IsConnected() const override { return m_roomClient->IsConnected(); }
    bool HasJoinedRoom() const override { return m_roomClient->CurrentRoom(); }
    IRealtimeRoom& GetRoom() override { return *m_realtimeRoom; }
    const std::string& UserName() const override { return m_roomClient->LocalPlayer().m_userId; }
    const std::string& CurrentRegionToken() const override { return m_roomClient->CurrentRegion(); }
    const std::string& BestRegionToken() const override { return m_roomClient->BestRegion(); }
    const std::string& RegionTokenOverride() const override { return m_regionTokenOverride; }
    void SetRegionTokenOverride(std::string token) override;
    RealtimePlayer GetLocalPlayer() const override { return m_realtimeRoom->LocalPlayer(); }
    RealtimePlayer GetHostPlayer() const override { return m_realtimeRoom->HostPlayer(); }

    void Initialize(
        const RealtimeConfig& config, const RealtimeConnectionConfig& connectionConfig,
        IRealtimeLayerCallbacks& callbacks) override;
    void InitialiseSimulator(Rollback::ISimInitHandler& sim) override;

    Engine::Task<RequestResult> Connect(Game::PlayerId player) override;
    void ConnectToRegion(std::string_view region) override;
    void SetTargetRegionFromRoomName(std::string_view roomName) override;
    void Disconnect(ErrorCode errorCode) override;

    Engine::Task<RequestResult> JoinRandomPublicRoom(Game::GameMode gameMode) override;
    Engine::Task<RequestResult>
    JoinPrivateRoom(std::string roomName, bool createIfMissing, Game::GameMode gameMode) override;
    Engine::Task<RequestResult> ReconnectAndRejoin() override;
    Engine::Task<> LeaveRoom() override;
    void AvoidLastRoom() override;

    void CreatePlayerData(std::string json, Game::PlayerId id) override;
    void KickPlayer(std::int32_t actorNumber, ErrorCode errorCode) override;
    void SendPacket(std::uint8_t code, std::string_view data, ReceiverGroup receivers) override;
    void SetRoomProperty(Rooms::Properties::value_type property) override;
    const Rooms::Properties* RoomProperties() const override;

    static void Describe(Engine::TypeBuilder<RoomServiceRealtimeLayer>& type);

private:
    struct JoinRequest
    {
        std::string m_name{}; // Empty for a new one.
        Game::GameMode m_gameMode{};
        bool m_isPublic = false;
        bool m_createIfMissing = false;
        bool m_canRejoin = false;
        bool m_canJoinRandom = false;
    };

    // Where ReconnectAndRejoin leads.
    struct LastRoom
    {
        std::string m_name{}; // Empty when there is none.
        Game::GameMode m_gameMode{};
        bool m_takesStrangers = false; // As far as this device has heard.
    };

    void OnUpdate() override;
    void OnPause(bool paused) override;
    void OnQuit() override;

    Engine::Task<ErrorCode> WaitForMaster();
    Engine::Task<RequestResult> ConnectToRegionAsync(std::string regionToken);
    Engine::Task<RequestResult> JoinRegionFromRoomName(std::string name);
    Engine::Task<RequestResult> JoinRoomInternal(JoinRequest request);
    bool RequestRoom(const JoinRequest& request, const std::string& roomName);
    std::string GetRegionTokenFromRoomName(std::string_view roomName) const;
    std::string CreateUniqueRoomName() const;

    void OnRegionListReceived() override;
    void OnConnected() override;
    void OnConnectedToMaster() override;
    void OnDisconnected(Rooms::DisconnectCause cause) override;
    void OnErrorInfo(std::string_view text) override;

    void OnCreatedRoom() override;
    void OnCreateRoomFailed(Rooms::ReturnCode code, std::string_view message) override;
    void OnJoinRoomFailed(Rooms::ReturnCode code, std::string_view message) override;
    void OnJoinRandomFailed(Rooms::ReturnCode code, std::string_view message) override;
    void FailJoin(std::string_view notification, Rooms::ReturnCode returnCode, std::string_view message);
    void OnJoinedRoom() override;
    void OnLeftRoom() override;

    void OnPlayerEnteredRoom(const Rooms::Player& player) override;
    void OnPlayerLeftRoom(const Rooms::Player& player) override;
    void OnMasterClientSwitched(const Rooms::Player& player) override;
    void OnPlayerPropertiesUpdate(const Rooms::Player& player, const Rooms::Properties& changes) override;
    void OnRoomPropertiesUpdate(const Rooms::Properties& changes) override;
    void OnEvent(const Rooms::RoomEvent& event) override;
    void SetCreationTimestampIfMissing();

    Rooms::Connector m_connector;
    Rooms::ConnectionSettings m_connectionSettings;

    const RealtimeConfig* m_config = nullptr;
    IRealtimeLayerCallbacks* m_callbacks = nullptr;
    std::shared_ptr<const Engine::ClockSource> m_clock;
    std::unique_ptr<Rooms::Client> m_roomClient;
    std::optional<LobbyHandler> m_lobby;
    std::unique_ptr<Rollback::RoomServiceRollbackNetwork> m_network;
    std::unique_ptr<RoomServiceRoomInfo> m_realtimeRoom;

    std::chrono::milliseconds m_lastBestRTT = std::chrono::milliseconds::max();
    float m_nextTimeSyncDelta = 0; // Seconds until the server is asked for its time again.

    // Whoever waits for news holds the task of the next; each is replaced when it completes.
    Engine::Completion<ErrorCode> m_onConnected; // To the master server, or not any more.
    Engine::Completion<RequestResult> m_onJoined;
    Engine::Completion<> m_onLeftRoom;

    LastRoom m_lastRoom;
    std::vector<std::string> m_avoidedRooms;
    std::string m_regionTokenOverride;
};

} // namespace Realtime
