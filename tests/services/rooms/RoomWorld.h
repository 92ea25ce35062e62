#pragma once

#include "engine/time/ClockSource.h"
#include "services/rooms/client/Client.h"
#include "services/rooms/server/LocalServer.h"
#include "services/rooms/transport/DelayedLink.h"

#include <memory>
#include <string>
#include <vector>

namespace Rooms
{

using News = std::vector<std::string>;

// A player who writes down all it hears.
class Peer : public Receiver
{
public:
    Peer(const std::string& userId, Connector connector, const Engine::ClockSource& clock, std::uint32_t seed = 1)
        : m_client(WithConditions(std::move(connector), m_conditions, clock, seed), clock)
    {
        m_client.SetUserId(userId);
        m_client.SetDisconnectTimeout(std::chrono::seconds(2));
        m_client.AddReceiver(*this);
    }

    News TakeNews() { return std::exchange(m_news, {}); }

    LinkConditions m_conditions;
    Client m_client;
    News m_news;

private:
    void OnRegionListReceived() override { Note("regions", m_client.RegionPingSummary()); }
    void OnConnected() override { Note("connected"); }
    void OnConnectedToMaster() override { Note("master", m_client.CurrentRegion()); }
    void OnDisconnected(DisconnectCause cause) override { Note("disconnected", int(cause)); }
    void OnErrorInfo(std::string_view text) override { Note("error", std::string(text)); }
    void OnRoomListUpdate(std::span<const RoomInfo> rooms) override
    {
        for (const RoomInfo& room : rooms)
            Note("room", room.m_name, room.m_playerCount, int(room.m_listedProperties.size()));
    }
    void OnCreatedRoom() override { Note("created"); }
    void OnCreateRoomFailed(ReturnCode code, std::string_view) override { Note("create failed", int(code)); }
    void OnJoinRoomFailed(ReturnCode code, std::string_view) override { Note("join failed", int(code)); }
    void OnJoinRandomFailed(ReturnCode code, std::string_view) override { Note("random failed", int(code)); }
    void OnJoinedRoom() override
    {
        Note("joined", m_client.CurrentRoom()->m_name, m_client.LocalPlayer().m_actorNumber);
    }
    void OnKicked(DisconnectCause cause) override { Note("kicked", int(cause)); }
    void OnLeftRoom() override { Note("left room"); }
    void OnPlayerEnteredRoom(const Player& player) override
    {
        Note(player.m_hasRejoined ? "reentered" : "entered", player.m_actorNumber);
    }
    void OnPlayerLeftRoom(const Player& player) override
    {
        Note(player.m_isInactive ? "dropped" : "left", player.m_actorNumber);
    }
    void OnMasterClientSwitched(const Player& player) override { Note("host", player.m_actorNumber); }
    void OnPlayerPropertiesUpdate(const Player& player, const Properties& changes) override
    {
        Note("player", player.m_actorNumber, changes.begin()->first);
    }
    void OnRoomPropertiesUpdate(const Properties& changes) override { Note("room", changes.begin()->first); }
    void OnEvent(const RoomEvent& event) override
    {
        const auto* text = std::get_if<std::string_view>(&event.m_content);
        Note("event", event.m_sender, event.m_code, text ? std::string(*text) : "bytes");
    }

    static std::string ToText(std::string text) { return text; }
    static std::string ToText(int number) { return std::to_string(number); }

    template<class... Parts>
    void Note(std::string text, const Parts&... parts)
    {
        ((text += ' ' + ToText(parts)), ...);
        m_news.push_back(std::move(text));
    }
};

// A server and its players on one virtual clock, which moves on when all have done their work.
class World
{
public:
    explicit World(const ServerLimits& limits = {}) : m_server(m_clock, limits) {}

    Peer& Add(const std::string& userId, const std::string& address = {})
    {
        const auto connector = [this, address](const std::string&) { return m_server.Open(address); };
        return *m_peers.emplace_back(std::make_unique<Peer>(userId, connector, m_clock, ++m_seed));
    }

    Peer& AddConnected(const std::string& userId, const std::string& secret = {}, const std::string& address = {})
    {
        Peer& peer = Add(userId, address);
        peer.m_client.Connect(Settings(secret));
        Run(std::chrono::milliseconds(100));
        peer.TakeNews();
        return peer;
    }

    static ConnectionSettings Settings(const std::string& secret = {}, const std::string& region = "EU")
    {
        return {"game", "1.0", {{"EU", "eu"}, {"US", "us"}}, region, secret};
    }

    void Run(std::chrono::milliseconds time)
    {
        constexpr auto Step = std::chrono::milliseconds(10);
        for (; time > time.zero(); time -= Step)
        {
            m_clock.Advance(Step);
            m_server.Update();
            for (const auto& peer : m_peers)
                peer->m_client.Service();
        }
    }

    Engine::VirtualClockSource m_clock;
    LocalServer m_server;
    std::vector<std::unique_ptr<Peer>> m_peers;

private:
    std::uint32_t m_seed = 0;
};

} // namespace Rooms
