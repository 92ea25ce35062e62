#pragma once

#include "packages/rollback/ARollbackNetwork.h"

#include <deque>
#include <map>
#include <random>
#include <set>

namespace Rollback
{

class TestNetwork;

// A room in memory, in virtual time, for any number of sessions in one process. Everything that happens takes its place
// in one order, after a delay on the way there, and reaches each member after another.
class TestRoom
{
public:
    struct Message
    {
        std::string m_from;
        std::string m_to; // Empty for a broadcast.
        int m_toConnection = 0;
        std::vector<std::uint8_t> m_bytes;
        bool m_returns = false;
        bool m_fromMember = false; // By the order of the room; nobody gets it otherwise.
        int m_hostChanges = 0;     // That the sender had heard of.
        bool m_fromHost = false;   // And knew that it was.
        int m_tag = 0;             // The sender's own, for tests.
    };

    explicit TestRoom(unsigned seed) : m_random(seed) {}

    std::int64_t Now() const { return m_now; }
    void Advance(int milliseconds);

    // These take their place in the order like a message of the member named first.
    void Join(TestNetwork& network);
    void Leave(const std::string& member);
    void ThrowOut(const std::string& by, const std::string& member, int connection = 0); // 0 for whichever they have.
    void MakeHost(const std::string& by, const std::string& member);
    void Send(TestNetwork& from, std::string_view to, std::span<const std::uint8_t> bytes, bool returns);

    const std::vector<std::string>& Members() const { return m_members; }
    const std::string& HostId() const { return m_host; }

    // Sees each message in the order of the room.
    std::function<void(const Message&)> m_onMessage;

private:
    using Happening = std::function<void()>;

    void Enqueue(const std::string& member, Happening happening);
    void TellAll(const std::function<void(TestNetwork&)>& tell, const std::string& except = {});
    void Tell(const std::string& member, std::function<void(TestNetwork&)> tell);
    void Remove(const std::string& member);
    void NameHost(const std::string& member);
    void Deliver(std::shared_ptr<const Message> message);

    std::mt19937 m_random;
    std::int64_t m_now = 1000;
    std::map<std::string, TestNetwork*> m_networks;
    std::map<std::string, int> m_connections; // Which of a member's connections is in the room.
    std::map<std::string, std::int64_t> m_lastArrival;
    std::multimap<std::int64_t, Happening> m_onTheWay;
    std::vector<std::string> m_members; // In the order in which they came.
    std::string m_host;
    int m_hostChanges = 0;
};

// One member's connection to the room.
class TestNetwork : public ARollbackNetwork
{
public:
    TestNetwork(TestRoom& room, std::string id) : m_room(room), m_id(std::move(id)) {}

    // Delivers what has arrived. Call it once a frame, before the pacer.
    void Service();

    // Drops the connection at once; the others notice later.
    void Disconnect();
    bool IsConnected() const { return m_connected; }

    // Milliseconds each way, and how much more it may take.
    int m_delay = 10;
    int m_jitter = 0;
    int m_tag = 0;         // Sent along with messages,
    int m_receivedTag = 0; // and that of the one being received.

    bool IsMasterClient() const override { return m_host == m_id; }
    bool IsServerTimeReady() const override { return m_connected; }
    std::int64_t ServerTime() const override { return m_room.Now(); }
    std::int64_t ServerRTT() const override { return 2 * m_delay; }
    const std::string& LocalPlayer() const override { return m_id; }
    int GameMode() const override { return 1; }
    std::span<const std::string> GetAllPlayers() const override { return m_players; }
    std::optional<std::vector<std::uint8_t>> TryGetRoomCachedGameState() const override { return m_cachedGameState; }
    void OnNetworkDesynced(NetworkDesyncReason) override { m_desynced = true; }
    void OnPlayerCheated(const std::string& playerId) override;

    std::optional<std::vector<std::uint8_t>> m_cachedGameState;
    std::set<std::string> m_cheats; // Whom this member noticed.

protected:
    void SendMessage(std::string_view to, std::span<const std::uint8_t> message, bool returns) override
    {
        if (m_connected)
            m_room.Send(*this, to, message, returns);
    }

private:
    friend class TestRoom;

    struct Arrival
    {
        std::int64_t m_time;
        int m_connection;
        std::function<void(TestNetwork&)> m_happen;
    };

    void HearOfHost(const std::string& host);

    TestRoom& m_room;
    std::string m_id;
    std::string m_host;
    int m_hostChanges = 0;
    std::vector<std::string> m_players;
    std::map<std::string, int> m_connections; // Of the others, as far as known here.
    std::deque<Arrival> m_arrivals;
    int m_connection = 0; // Counts them, so that nothing from an earlier one gets into the next.
    bool m_connected = false;
    bool m_desynced = false;
};

} // namespace Rollback
