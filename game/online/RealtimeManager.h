#pragma once

#include "engine/events/Event.h"
#include "game/online/RIROPacket.h"
#include "game/online/RIROPlayer.h"
#include "game/online/RealtimeConnectionHandler.h"
#include "game/rooms/IRealtimeLayer.h"
#include "game/rooms/IRealtimeLayerCallbacks.h"
#include "game/rooms/RealtimeConfig.h"
#include "game/utils/LocalPlayer.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

class LatencyTracker;
class RIROPlayerManager;
class RIROSimulation;
struct OnlineServices;

// The game's connection to other players: it joins and leaves rooms, sends and receives packets, and runs the match.
//
// It belongs on the same object as a realtime layer, and its fields have to be set before it wakes:
//
//     GameObject& object = GameObject::CreateDetached("Realtime");
//     object.AddComponent<RoomServiceRealtimeLayer>();
//     auto& manager = object.AddComponent<RealtimeManager>();
//     manager.m_config = config;
//     manager.m_simulator = &simulation;
//     manager.m_localPlayer = &player;
//     ...
//     object.Place(SceneList::Current().Active());
//
// The connection is opened by the first request for a room, if not before by Initialise. Requests end with whether they
// succeeded; the player has seen a message about a failure by then.
class RealtimeManager
    : public Core::BaseSingleton<
          RealtimeManager, Core::CreationFlags::AllowFindObjects | Core::CreationFlags::DontDestroyOnLoad>,
      public Realtime::IRealtimeLayerCallbacks
{
public:
    // After the layer, which raises the events, and before all that shows the match.
    static constexpr int ExecutionOrder = -900;

    Engine::Ref<Realtime::RealtimeConfig> m_config; // Replaced by a copy on waking.
    // All have to outlive this. The simulation is updated from here in each frame.
    RIROSimulation* m_simulator = nullptr;
    const LocalPlayer* m_localPlayer = nullptr;
    const OnlineServices* m_services = nullptr;
    RIROPlayerManager* m_players = nullptr;
    LatencyTracker* m_latency = nullptr;

    RIROSimulation& Simulation() const { return *m_simulator; }
    const Realtime::RealtimeConfig& RealtimeConfig() const { return *m_config; }
    Realtime::IRealtimeLayer& Layer() const { return *m_realtimeLayer; } // Has the room.
    std::string CurrentRegion() const;                                   // In upper case.

    Engine::Task<bool> Initialise(); // Connects as soon as somebody is signed in.
    Engine::Task<bool> ConnectToServer();
    void Disconnect(Realtime::ErrorCode error); // OnPostDisconnected hears the code.
    // Returns to the last room. `tellsOfLostPlace` is whether the player sees a message if their place there is lost.
    Engine::Task<bool> ReconnectAndJoin(bool tellsOfLostPlace = true);
    Engine::Task<bool> JoinPublicRoom(GameMode gameMode);
    Engine::Task<bool>
    JoinPrivateRoom(std::string roomName, bool createIfMissing, GameMode mode, bool isReturn = false);
    Engine::Task<> LeaveRoom();
    void CopyRoomLinkToClipboard();

    // About the current connection, or the last one.
    bool HasHadMatch() const { return m_visit.m_matchStart.has_value(); } // It has gone on while this device was there.
    double TimeInMatch() const;                                           // Seconds since then.
    // The room ended the stay, though the player was there and connected.
    bool WasSentAway() const { return m_visit.m_wasSentAway; }
    Realtime::ErrorCode LastDisconnection() const { return m_visit.m_end; }

    // To everybody in the room. OnPacketReceived is raised here too, within the call.
    void BroadcastPacket(PacketCodes code, std::string_view data, bool showLog);

    Engine::Event<>& LeftRoom() { return m_leftRoom; }
    Engine::Event<Realtime::ErrorCode>& OnPostDisconnected() { return m_onPostDisconnected; }
    // The match can't continue on this device, for the reason given.
    Engine::Event<const std::string&>& OnMatchFailed() { return m_onMatchFailed; }
    Engine::Event<>& OnPostConnected() { return m_onPostConnected; }
    Engine::Event<>& OnPostJoinedRoom() { return m_onPostJoinedRoom; }
    Engine::Event<const RIROPlayerEvent&>& OnPlayerDataUpdated() { return m_onPlayerDataUpdated; }
    Engine::Event<const RIROPacket&>& OnPacketReceived() { return m_onPacketReceived; }

    void OnWake() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;

private:
    // From one connection or room to the next.
    struct Visit
    {
        std::optional<double> m_matchStart; // When, in seconds.
        bool m_isEnding = false;            // On the game's own request.
        bool m_wasSentAway = false;
        Realtime::ErrorCode m_end = Realtime::ErrorCode::None;
    };

    void OnConnected() override;
    void OnConnectedToMaster() override;
    Engine::Task<bool> OnDisconnected(Realtime::ErrorCode code) override;
    void OnJoinedRoom() override;
    void OnLeftRoom() override;
    void
    OnPlayerDataChanged(Realtime::PlayerDataChange type, PlayerId id, const Realtime::PlayerEventData& data) override;
    void ReceivedPacket(std::uint8_t code, std::optional<std::string_view> data, PlayerId sender) override;

    Engine::Task<bool> Connect();
    bool IsUser(std::int32_t actorNumber, PlayerId id) const;

    Realtime::IRealtimeLayer* m_realtimeLayer = nullptr;
    RealtimeConnectionHandler m_connectionHandler{*this};
    Visit m_visit;
    std::optional<double> m_backSince;              // From another application, in seconds.
    std::optional<Engine::Task<bool>> m_connecting; // Shared by all requests that need it.

    Engine::Event<> m_leftRoom;
    Engine::Event<Realtime::ErrorCode> m_onPostDisconnected;
    Engine::Event<const std::string&> m_onMatchFailed;
    Engine::Event<> m_onPostConnected;
    Engine::Event<> m_onPostJoinedRoom;
    Engine::Event<const RIROPlayerEvent&> m_onPlayerDataUpdated;
    Engine::Event<const RIROPacket&> m_onPacketReceived;
};

} // namespace Game
