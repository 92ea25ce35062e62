#pragma once

#include "engine/async/FrameLoop.h"
#include "game/rooms/IRealtimeLayer.h"
#include "game/rooms/IRealtimeLayerCallbacks.h"
#include "tests/packages/rollback/support/TestRoom.h"

#include <deque>

namespace Game
{

// A realtime layer that does what a test says, and writes down what it was asked.
class TestLayer : public Engine::Component, public Realtime::IRealtimeLayer, private Realtime::IRealtimeRoom
{
public:
    // What becomes of the next requests; from then on they succeed.
    std::deque<Realtime::ErrorCode> m_failures;
    std::vector<std::string> m_requests;

    // The local one first.
    std::vector<Realtime::RealtimePlayer> m_players = {
        {.m_id = PlayerId(100), .m_actorNumber = 1, .m_isLocal = true, .m_isHost = true},
        {.m_id = PlayerId(200), .m_actorNumber = 2},
        {.m_id = PlayerId(300), .m_actorNumber = 3}};
    std::string m_roomName;
    std::string m_region = "eu";
    bool m_isConnected = false;
    bool m_hasMatches = false; // Rooms are empty without.
    Rooms::Properties m_roomProperties;
    Realtime::IRealtimeLayerCallbacks* m_callbacks = nullptr;
    PlayerId m_publishedId;
    std::string m_publishedData;

    std::vector<std::string> TakeRequests() { return std::exchange(m_requests, {}); }

    bool IsConnected() const override { return m_isConnected; }
    bool HasJoinedRoom() const override { return !m_roomName.empty(); }
    Realtime::IRealtimeRoom& GetRoom() override { return *this; }
    const std::string& UserName() const override { return m_userName; }
    const std::string& CurrentRegionToken() const override { return m_region; }
    const std::string& BestRegionToken() const override { return m_region; }
    const std::string& RegionTokenOverride() const override { return m_region; }
    void SetRegionTokenOverride(std::string token) override { m_region = std::move(token); }
    Realtime::RealtimePlayer GetLocalPlayer() const override { return LocalPlayer(); }
    Realtime::RealtimePlayer GetHostPlayer() const override { return HostPlayer(); }

    void Initialize(
        const Realtime::RealtimeConfig&, const Realtime::RealtimeConnectionConfig&,
        Realtime::IRealtimeLayerCallbacks& callbacks) override
    {
        m_callbacks = &callbacks;
    }
    void InitialiseSimulator(Rollback::ISimInitHandler& sim) override { sim.Initialise(m_network, 8); }

    Engine::Task<Realtime::RequestResult> Connect(PlayerId player) override
    {
        return Answer("connect " + ToText(player), [this] { m_isConnected = true; });
    }
    void ConnectToRegion(std::string_view region) override { m_region = region; }
    void SetTargetRegionFromRoomName(std::string_view roomName) override { m_region = roomName.substr(0, 2); }
    void Disconnect(Realtime::ErrorCode errorCode) override { Drop(errorCode); }
    Engine::Task<Realtime::RequestResult> JoinRandomPublicRoom(GameMode) override
    {
        return Answer("join", [this] { Enter("EUPUBLIC"); });
    }
    Engine::Task<Realtime::RequestResult> JoinPrivateRoom(std::string roomName, bool createIfMissing, GameMode) override
    {
        return Answer((createIfMissing ? "create " : "join ") + roomName, [this, roomName] { Enter(roomName); });
    }
    Engine::Task<Realtime::RequestResult> ReconnectAndRejoin() override
    {
        return Answer(
            "rejoin",
            [this]
            {
                m_isConnected = true;
                Enter(m_roomName);
            });
    }
    Engine::Task<> LeaveRoom() override
    {
        m_requests.push_back("leave");
        co_await Engine::NextFrame();
        m_roomName.clear();
        m_callbacks->OnLeftRoom();
        m_callbacks->OnDisconnected(Realtime::ErrorCode::None).Forget();
    }

    void AvoidLastRoom() override { m_requests.push_back("avoid"); }

    void CreatePlayerData(std::string json, PlayerId id) override
    {
        m_publishedData = std::move(json);
        m_publishedId = id;
    }
    void KickPlayer(std::int32_t, Realtime::ErrorCode) override {}
    void SendPacket(std::uint8_t code, std::string_view data, ReceiverGroup) override
    {
        m_requests.push_back("send " + std::to_string(code) + " " + std::string(data));
    }
    void SetRoomProperty(Rooms::Properties::value_type property) override
    {
        m_roomProperties.insert_or_assign(property.first, std::move(property.second));
    }
    const Rooms::Properties* RoomProperties() const override { return &m_roomProperties; }

    // The connection is gone, as the service reports it.
    void Drop(Realtime::ErrorCode errorCode)
    {
        m_isConnected = false;
        m_network.Disconnect();
        m_callbacks->OnDisconnected(errorCode).Forget();
    }

    void AdvanceMatch(int milliseconds)
    {
        m_room.Advance(milliseconds);
        m_network.Service();
    }

private:
    void Enter(const std::string& roomName)
    {
        m_roomName = roomName;
        m_callbacks->OnJoinedRoom();
        m_network.Disconnect();
        if (m_hasMatches)
            m_room.Join(m_network);
    }
    Engine::Task<Realtime::RequestResult> Answer(std::string request, std::function<void()> succeed)
    {
        m_requests.push_back(std::move(request));
        co_await Engine::NextFrame();
        if (m_failures.empty())
        {
            succeed();
            co_return Realtime::RequestResult();
        }
        const Realtime::ErrorCode error = m_failures.front();
        m_failures.pop_front();
        co_return Realtime::RequestResult{false, error, "why"};
    }

    bool InRoom() const override { return !m_roomName.empty(); }
    std::string RoomName() const override { return m_roomName; }
    bool IsVisible() const override { return true; }
    bool IsOpen() const override { return true; }
    int PlayerCount() const override { return int(m_players.size()); }
    int MaxPlayers() const override { return 8; }
    std::vector<Realtime::RealtimePlayer> Players() const override { return m_players; }
    Realtime::RealtimePlayer LocalPlayer() const override { return m_players.front(); }
    Realtime::RealtimePlayer HostPlayer() const override
    {
        return *std::ranges::find(m_players, true, &Realtime::RealtimePlayer::m_isHost);
    }
    void SetRoomTTL(int) override {}
    void SetPlayerTTL(int) override {}
    void SetRoomVisibility(bool) override {}
    void SetRoomOpen(bool) override {}

    std::string m_userName = "Ann";
    Rollback::TestRoom m_room{1};
    Rollback::TestNetwork m_network{m_room, "100"};
};

} // namespace Game
