#pragma once

#include "engine/async/Task.h"
#include "engine/json/JsonValue.h"
#include "game/relay/IRoomEventHandler.h"
#include "game/relay/WebSocketClient.h"
#include "services/rooms/client/ServerClock.h"

#include <map>
#include <string_view>

namespace Realtime
{

// A client of a relay server, which passes binary messages on within rooms.
//
// Requests and answers are JSON texts: {"tid": 3, "action": "leave_group", "group_id": "R1"} is answered with the same
// "tid" and either "data" or "error". Joining ("join_group") answers with "client_id", "host_id" and all "clients", and
// "time" with the server's "time" in milliseconds. News of a room has no "tid": {"event": "client_joined", "group_id",
// "client_id"}, or "client_left" or "host_changed".
//
// A binary message begins with "g:ROOM:" for the whole room or "u:CLIENT:ROOM:" for one client. It arrives with its
// sender: "g:SENDER:ROOM:" or "u:SENDER:ROOM:".
class GenericWebSocket
{
public:
    // The handler has to outlive it.
    GenericWebSocket(std::string host, std::uint16_t port, IRoomEventHandler& handler);

    // Once a frame. All news comes from here.
    void Update();
    bool IsConnected() const { return m_client.GetState() == WebSocketClient::State::Open; }

    // False when the server refuses or the connection is lost.
    Engine::Task<bool> JoinRoom(std::string roomID);
    // True once the room is left. False for a room that wasn't joined, or when the server refuses.
    Engine::Task<bool> LeaveRoom(std::string roomID);

    // To the whole room, or to one client. False when it couldn't be sent.
    bool SendBinaryMessage(std::string_view roomID, std::string_view toClientID, std::span<const std::uint8_t> message);

    bool IsServerTimeReady() const { return GetServerTime() != 0; }
    std::int64_t GetServerTime() const; // In milliseconds.
    std::int64_t LastKnownRTT() const;

private:
    using Time = std::chrono::nanoseconds;

    // The answer; an empty one when the connection is lost.
    Engine::Task<Engine::JsonDictionary> Request(std::string_view action, std::string_view roomID = {});
    bool SendMessage(const Engine::JsonDictionary& message);
    void RemoveRoom(const std::string& roomID);
    void LoseConnection();
    Engine::Task<> SampleTime();

    void Receive(const WebSocketClient::MessageBuffer& message);
    void ReceiveText(std::span<const std::uint8_t> text);
    void ReceiveNews(const Engine::JsonDictionary& news);
    void ReceiveBinary(std::span<const std::uint8_t> message);

    IRoomEventHandler& m_handler;
    WebSocketClient m_client;
    std::map<std::string, Room, std::less<>> m_activeRooms;
    int m_nextTransactionID = 0;
    std::map<int, Engine::Completion<Engine::JsonDictionary>> m_requests; // By transaction.
    Rooms::ServerClock m_serverClock;
    Time m_roundTrip{};
    Time m_nextSample{};
};

} // namespace Realtime
