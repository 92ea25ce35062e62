/*
 * Turns a message socket into a client of rooms on a relay. Update drains the socket: a text with
 * a "tid" completes the request stored under that number, one without it changes a room in
 * m_activeRooms and then tells the handler, and a binary message goes to the handler with its
 * sender. JoinRoom, LeaveRoom and SampleTime are coroutines that wait on Request. Nothing here
 * takes a lock, so calls belong on the thread that runs Update.
 */
#include "game/relay/GenericWebSocket.h"

#include "engine/json/JSON.h"
#include "engine/time/Clock.h"
#include "packages/core/logging/EngineLog.h"
#include "packages/core/logging/Log.h"

#include <algorithm>

namespace Realtime
{

using Core::Log;
using Engine::JsonDictionary;

namespace
{

const int s_log = Core::EngineLog::CreateCategory("GenericWebSocket");

// Counted from when a sample is sent, not from its answer, so a slow answer doesn't delay the next
// sample.
constexpr auto SampleInterval = std::chrono::milliseconds(500);

// A view of the same bytes without a copy, good only as long as they are.
std::string_view AsText(std::span<const std::uint8_t> bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

void LogErrorResponse(const JsonDictionary& response)
{
    // The empty answer of a lost connection has no "error" and so logs nothing.
    if (const auto* error = response.Find<JsonDictionary>("error"))
        Log::Error(
            s_log, "Server responded with error:\n [{0}] {1}", error->Get<std::int64_t>("code"),
            error->Get<std::string>("message"));
}

} // namespace

// The handler is only stored here and isn't called, so it may still be under construction, as
// WebsocketRollbackNetwork is when it passes itself.
GenericWebSocket::GenericWebSocket(std::string host, std::uint16_t port, IRoomEventHandler& handler)
    : m_handler(handler),
      m_client(std::move(host), port)
{
}

void GenericWebSocket::Update()
{
    // Drained before the state is looked at, so that an answer already queued when the connection
    // closed still completes its request with its data.
    while (std::optional<WebSocketClient::MessageBuffer> message = m_client.Receive())
    {
        Receive(*message);
        // The handler's view of a binary message points into this buffer, so it ends here.
        m_client.Release(*std::move(message));
    }
    if (m_client.GetState() == WebSocketClient::State::Closed)
        LoseConnection();
    else if (IsConnected() && Engine::Clock::Current().Ticks() >= m_nextSample)
        SampleTime().Forget();
}

void GenericWebSocket::LoseConnection()
{
    // The map is emptied first, so that code resumed by a result can change m_requests without
    // upsetting this loop. Later frames in the closed state find nothing left to do.
    for (auto& [id, request] : std::exchange(m_requests, {}))
        request.SetResult(JsonDictionary());
    // Begins anew each time instead of iterating, because the handler may change the map while
    // RemoveRoom calls it.
    while (!m_activeRooms.empty())
        RemoveRoom(m_activeRooms.begin()->first);
}

// Requests

Engine::Task<JsonDictionary> GenericWebSocket::Request(std::string_view action, std::string_view roomID)
{
    const int id = m_nextTransactionID++;
    JsonDictionary message;
    message["tid"] = id;
    message["action"] = action;
    if (!roomID.empty())
        message["group_id"] = roomID;
    const Engine::Completion<JsonDictionary> response;
    // Storing the completion after sending is early enough, as answers are only taken up in
    // Update. A message that couldn't be sent is answered at once with an empty dictionary, or the
    // caller would wait forever.
    if (SendMessage(message))
        m_requests.emplace(id, response);
    else
        response.SetResult(JsonDictionary());
    return response.GetTask();
}

bool GenericWebSocket::SendMessage(const JsonDictionary& message)
{
    WebSocketClient::MessageBuffer buffer = m_client.GetBuffer();
    buffer.m_isText = true;
    buffer.m_count = Engine::JSON::Serialise(message, buffer.m_buffer);
    return m_client.Send(std::move(buffer));
}

// The id is taken by value so that the coroutine still owns it after the wait.
Engine::Task<bool> GenericWebSocket::JoinRoom(std::string roomID)
{
    const JsonDictionary response = co_await Request("join_group", roomID);
    const auto* data = response.Find<JsonDictionary>("data");
    const auto* clients = data ? data->Find<Engine::JsonList>("clients") : nullptr;
    // Covers a refusal as well as the empty answer of a lost connection or a failed send.
    if (!clients)
    {
        LogErrorResponse(response);
        co_return false;
    }
    Room room{roomID, data->Get<std::string>("client_id"), data->Get<std::string>("host_id"), {}};
    for (const Engine::JsonValue& client : *clients)
        if (const auto* id = client.As<std::string>())
            room.m_clients.push_back(*id);
    // Stored before the handler hears of it, so LeaveRoom already works from the callback. Joining
    // a room again replaces its old entry.
    m_handler.OnJoinedRoom(m_activeRooms.insert_or_assign(roomID, std::move(room)).first->second);
    co_return true;
}

Engine::Task<bool> GenericWebSocket::LeaveRoom(std::string roomID)
{
    if (!m_activeRooms.contains(roomID))
        co_return false;
    if (!IsConnected())
        Log::Error(s_log, "Failed to leave room! You are already disconnected!");
    else
    {
        const JsonDictionary response = co_await Request("leave_group", roomID);
        // Missing data is a refusal only while connected. If the connection went during the wait,
        // the room is gone anyway and leaving it counts as a success.
        if (!response.Find<JsonDictionary>("data") && IsConnected())
        {
            LogErrorResponse(response);
            co_return false;
        }
    }
    RemoveRoom(roomID);
    co_return true;
}

void GenericWebSocket::RemoveRoom(const std::string& roomID)
{
    // Taking the node out keeps the Room, and a roomID that refers to its key, alive during the
    // callback, while the map no longer has it. A second removal finds nothing, so the handler is
    // told once.
    if (const auto room = m_activeRooms.extract(roomID))
        m_handler.OnLeftRoom(room.mapped());
}

bool GenericWebSocket::SendBinaryMessage(
    std::string_view roomID, std::string_view toClientID, std::span<const std::uint8_t> message)
{
    std::string header = toClientID.empty() ? "g:" : "u:" + std::string(toClientID) + ':';
    header.append(roomID).append(":");
    // Checked before a buffer is taken, so none has to be given back. The header counts too:
    // "g:R1:" leaves 65531 of the 65536 bytes.
    if (header.size() + message.size() > WebSocketClient::BufferSize)
        return false;
    WebSocketClient::MessageBuffer buffer = m_client.GetBuffer();
    buffer.m_isText = false;
    buffer.m_count = header.size() + message.size();
    // The inner copy returns the place just behind the header, where the payload goes.
    std::ranges::copy(message, std::ranges::copy(header, buffer.m_buffer.begin()).out);
    return m_client.Send(std::move(buffer));
}

// Time

std::int64_t GenericWebSocket::GetServerTime() const
{
    return m_serverClock.Now(Engine::Clock::Current().Ticks());
}

std::int64_t GenericWebSocket::LastKnownRTT() const
{
    // Rounds to the nearest, so 16.6 ms gives 17 where a cast would give 16. Zero until the first
    // answer.
    return std::chrono::round<std::chrono::milliseconds>(m_roundTrip).count();
}

Engine::Task<> GenericWebSocket::SampleTime()
{
    const Time sent = Engine::Clock::Current().Ticks();
    // Set before the wait, or Update would send another sample every frame until the answer came.
    m_nextSample = sent + SampleInterval;
    const JsonDictionary response = co_await Request("time");
    const auto* data = response.Find<JsonDictionary>("data");
    const std::optional<std::int64_t> time = data ? data->Find<std::int64_t>("time") : std::nullopt;
    if (!time)
        co_return;
    // Answers are noticed in Update, so the round trip includes the wait for that frame.
    const Time received = Engine::Clock::Current().Ticks();
    m_roundTrip = received - sent;
    m_serverClock.AddAnswer(sent, received, std::chrono::milliseconds(*time));
}

// What arrives

void GenericWebSocket::Receive(const WebSocketClient::MessageBuffer& message)
{
    // The buffer keeps its full size, and what lies beyond m_count isn't part of this message.
    const std::span content = std::span(message.m_buffer).first(message.m_count);
    // Also catches what a handler throws. Only this message is lost then, and Update still
    // releases its buffer.
    try
    {
        if (message.m_isText)
            ReceiveText(content);
        else
            ReceiveBinary(content);
    }
    catch (const std::exception& error)
    {
        Log::Error(s_log, "Dropped a message: {0}", error.what());
    }
}

void GenericWebSocket::ReceiveText(std::span<const std::uint8_t> text)
{
    const Engine::JsonValue value = Engine::JSON::Deserialise(text);
    const auto* message = value.As<JsonDictionary>();
    if (!message)
        return;
    if (!message->Find("tid"))
        ReceiveNews(*message);
    else if (const auto request = m_requests.extract(message->Get<int>("tid", -1)))
        request.mapped().SetResult(*message);
}

void GenericWebSocket::ReceiveNews(const JsonDictionary& news)
{
    // News of a room is dropped until JoinRoom has stored it.
    const auto found = m_activeRooms.find(news.Get<std::string>("group_id"));
    if (found == m_activeRooms.end())
        return;
    Room& room = found->second;
    const auto event = news.Get<std::string>("event");
    const auto client = news.Get<std::string>("client_id");
    // The room is changed before each callback and not touched after it, since the handler may
    // have removed it by then.
    if (event == "client_joined")
    {
        room.m_clients.push_back(client);
        m_handler.OnClientJoined(room, client);
    }
    else if (event == "client_left")
    {
        std::erase(room.m_clients, client);
        m_handler.OnClientLeft(room, client);
    }
    else if (event == "host_changed")
    {
        room.m_hostID = client;
        m_handler.OnHostChanged(room);
    }
}

void GenericWebSocket::ReceiveBinary(std::span<const std::uint8_t> message)
{
    // In "g:C2:R1:hi" senderEnd is 4 and roomEnd is 7, which gives the sender "C2", the room "R1"
    // and a payload from 8 on.
    const std::string_view text = AsText(message);
    const std::size_t senderEnd = text.find(':', 2);
    // Without a second colon senderEnd is npos, and adding 1 would wrap round to the front. The
    // minimum starts the search at the end instead, where it fails and the message is dropped.
    const std::size_t roomEnd = text.find(':', std::min(senderEnd, text.size() - 1) + 1);
    if (roomEnd == text.npos || !(text.starts_with("g:") || text.starts_with("u:")))
        return;
    const auto room = m_activeRooms.find(text.substr(senderEnd + 1, roomEnd - senderEnd - 1));
    if (room != m_activeRooms.end())
        m_handler.OnMessageReceived(
            room->second, std::string(text.substr(2, senderEnd - 2)), text[0] == 'g', message.subspan(roomEnd + 1));
}

} // namespace Realtime
