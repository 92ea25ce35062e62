#include "tests/services/rooms/RoomWorld.h"

#include <random>

#include <gtest/gtest.h>

using namespace Rooms;
using namespace std::chrono_literals;

namespace
{

constexpr RoomOptions (*s_held)() = [] { return RoomOptions{.m_playerTimeToLive = 30s}; };

// Ends the connection when it hears that the room is gone.
class Follower : public Receiver
{
public:
    explicit Follower(Client& client) : m_client(client) { client.AddReceiver(*this); }

private:
    void OnLeftRoom() override { m_client.Disconnect(DisconnectCause::None); }

    Client& m_client;
};

// A server that says what it is told to, once it is asked anything.
class ScriptedLink : public Link
{
public:
    explicit ScriptedLink(std::vector<Bytes> messages) : m_messages(std::move(messages)) {}

    void Send(std::span<const std::byte>) override { m_isAsked = true; }
    bool Receive(Bytes& message) override
    {
        if (!m_isAsked || m_next == m_messages.size())
            return false;
        message = m_messages[m_next++];
        return true;
    }
    LinkState State() const override { return LinkState::Open; }

private:
    std::vector<Bytes> m_messages;
    std::size_t m_next = 0;
    bool m_isAsked = false;
};

} // namespace

TEST(ClientTest, ConnectsToTheNearestRegionOrTheOneAskedFor)
{
    World world;
    LocalServer america(world.m_clock);
    const LinkConditions near{.m_delay = 20ms};
    const LinkConditions far{.m_delay = 50ms};
    const Connector toEurope =
        WithConditions([&](const std::string&) { return world.m_server.Open(); }, far, world.m_clock, 1);
    const Connector toAmerica =
        WithConditions([&](const std::string&) { return america.Open(); }, near, world.m_clock, 1);
    Peer& peer = *world.m_peers.emplace_back(std::make_unique<Peer>(
        "1", [&](const std::string& address) { return address == "eu" ? toEurope(address) : toAmerica(address); },
        world.m_clock));
    Client& client = peer.m_client;

    EXPECT_FALSE(client.ConnectToRegionMaster("EU"));
    EXPECT_TRUE(client.Connect(World::Settings({}, "")));
    EXPECT_FALSE(client.Connect(World::Settings()));
    world.Run(200ms);
    EXPECT_EQ(peer.TakeNews(), (News{"regions US: 40 ms", "connected", "master US"}));
    EXPECT_EQ(client.BestRegion(), "US");

    EXPECT_TRUE(client.ConnectToRegionMaster("EU"));
    world.Run(300ms);
    EXPECT_EQ(peer.TakeNews(), (News{"disconnected 0", "connected", "master EU"}));

    client.CreateRoom("A", {});
    world.Run(200ms);
    EXPECT_FALSE(client.ConnectToRegionMaster("US"));
    EXPECT_EQ(client.CurrentRoom()->m_name, "A");
}

TEST(ClientTest, ReportsWhyAConnectionEnded)
{
    struct Case
    {
        const char* m_name;
        void (*m_end)(World&, Peer&);
        int m_cause;
    };
    const Case cases[] = {
        {"by the game", [](World&, Peer& peer) { peer.m_client.Disconnect(DisconnectCause(21)); }, 21},
        {"by the game, twice",
         [](World&, Peer& peer)
         {
             peer.m_client.Disconnect(DisconnectCause(21));
             peer.m_client.Disconnect(DisconnectCause(20));
         },
         21},
        {"by the network",
         [](World& world, Peer& peer)
         {
             peer.m_conditions.m_isDown = true;
             world.Run(1900ms);
             EXPECT_TRUE(peer.m_client.IsConnected());
             EXPECT_GT(peer.m_client.RoundTripTime(), 1000ms);
             world.Run(200ms);
         },
         6},
        {"by the server",
         [](World&, Peer& peer)
         {
             for (int i = 0; i < 500; ++i)
                 peer.m_client.RaiseEvent(1, "spam");
         },
         16}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        World world;
        Peer& peer = world.AddConnected("1");
        const Follower follower(peer.m_client);
        peer.m_client.CreateRoom("A", {});
        world.Run(50ms);
        peer.TakeNews();
        test.m_end(world, peer);
        world.Run(50ms);
        EXPECT_EQ(peer.TakeNews(), (News{"left room", "disconnected " + std::to_string(test.m_cause)}));
        EXPECT_FALSE(peer.m_client.IsConnected());
        EXPECT_FALSE(peer.m_client.CurrentRoom());
    }

    World world;
    Peer& peer = world.Add("1");
    peer.m_client.Disconnect(DisconnectCause::Exception);
    peer.m_client.Connect(World::Settings({}, "nowhere"));
    world.Run(50ms);
    EXPECT_EQ(peer.TakeNews(), News{"disconnected 13"});
    peer.m_conditions.m_isDown = true;
    peer.m_client.Connect(World::Settings());
    world.Run(2100ms);
    EXPECT_EQ(peer.TakeNews(), News{"disconnected 1"});
}

TEST(ClientTest, AnApplicationThatStoodStillStaysConnected)
{
    World world;
    Peer& peer = world.AddConnected("1");
    for (int i = 0; i < 5; ++i)
    {
        world.m_clock.Advance(5s);
        world.Run(20ms);
    }
    EXPECT_EQ(peer.TakeNews(), News{});
}

TEST(ClientTest, ReturnsToItsRoomAfterADrop)
{
    World world;
    Peer& host = world.AddConnected("1");
    Peer& peer = world.AddConnected("2");
    EXPECT_FALSE(peer.m_client.ReconnectAndRejoin());
    host.m_client.CreateRoom("A", s_held());
    world.Run(50ms);
    peer.m_client.JoinRoom("A");
    world.Run(50ms);

    peer.m_conditions.m_isDown = true;
    world.Run(3s);
    peer.m_conditions.m_isDown = false;
    EXPECT_EQ(peer.TakeNews(), (News{"joined A 2", "left room", "disconnected 6"}));
    EXPECT_TRUE(peer.m_client.ReconnectAndRejoin());
    world.Run(50ms);
    EXPECT_EQ(peer.TakeNews(), (News{"connected", "joined A 2"}));
    EXPECT_EQ(host.TakeNews(), (News{"created", "joined A 1", "entered 2", "dropped 2", "reentered 2"}));

    // The place is gone: the client stays connected, to ask for another room.
    peer.m_client.Disconnect(DisconnectCause::ClientTimeout);
    world.Run(31s);
    peer.TakeNews();
    EXPECT_TRUE(peer.m_client.ReconnectAndRejoin());
    world.Run(50ms);
    EXPECT_EQ(peer.TakeNews(), (News{"connected", "master EU", "join failed 32748"}));
    EXPECT_TRUE(peer.m_client.JoinRoom("A"));
}

TEST(ClientTest, HearsOfTheRoomsThatAnybodyMayFind)
{
    World world;
    Peer& first = world.AddConnected("1");
    Peer& second = world.AddConnected("2");
    Peer& third = world.AddConnected("3");
    first.m_client.CreateRoom("A", {.m_properties = {{"gm", 1}, {"gs", 2}}, .m_listedProperties = {"gm"}});
    second.m_client.CreateRoom("B", {.m_isVisible = false});
    Peer& boaster = world.AddConnected("4"); // A list of such rooms would be too long for its readers.
    boaster.m_client.CreateRoom("C", {.m_properties = {{"gm", std::string(2000, '!')}}, .m_listedProperties = {"gm"}});
    world.Run(50ms);
    EXPECT_TRUE(third.m_client.ListRooms());
    world.Run(50ms);
    EXPECT_EQ(third.TakeNews(), News{"room A 1 1"});
}

TEST(ClientTest, AllClientsTellTheSameTimeAlsoPast32Bits)
{
    World world;
    world.m_clock.Advance(std::chrono::milliseconds((1LL << 32) - 60'000));
    Peer& early = world.Add("1");
    early.m_conditions = {.m_delay = 30ms, .m_jitter = 60ms};
    EXPECT_EQ(early.m_client.ServerTime(), 0);
    early.m_client.Connect(World::Settings());
    const auto serverTime = [&world]
    { return 1 + std::chrono::floor<std::chrono::milliseconds>(world.m_clock.Monotonic()).count(); };
    world.Run(10s);
    EXPECT_NEAR(double(early.m_client.ServerTime()), double(serverTime()), 30);

    world.Run(60s);
    Peer& late = world.AddConnected("2");
    EXPECT_GT(late.m_client.ServerTime(), 1LL << 32);
    EXPECT_EQ(late.m_client.ServerTime(), serverTime());
    EXPECT_NEAR(double(early.m_client.ServerTime()), double(serverTime()), 30);
    EXPECT_GE(early.m_client.RoundTripTime(), 60ms);
}

TEST(ClientTest, NothingThatAServerSaysHurtsIt)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    Room room;
    room.m_players = {{1, {1, "1"}}, {2, {2, "2"}}};
    room.m_masterClientId = 1;
    const std::vector<Notice> notices = {
        Pong{1, 1},
        JoinFailed{},
        RoomJoined{room, 1, true},
        RoomLeft{},
        RoomEvent{2, 10, "hello"},
        PlayerEntered{room.m_players.at(2)},
        PlayerLeft{2, true, 1},
        PlayerLeft{2, false, 1},
        MasterClientChange{2},
        PlayerPropertiesChange{2, {{"v", 1}}},
        RoomPropertiesChange{{{"v", 1}}}};
    const Engine::VirtualClockSource clock;
    for (int i = 0; i < 2000; ++i)
    {
        std::vector<Bytes> script(3);
        Encode(Pong{}, script[0]);
        Encode(Welcome{}, script[1]);
        Encode(notices[2], script[2]);
        for (int j = 0; j < 10; ++j)
        {
            Bytes& message = script.emplace_back();
            Encode(notices[random() % notices.size()], message);
            if (random() % 4 == 0)
                message[random() % message.size()] = std::byte(random());
        }
        Peer peer(
            "1", [&](const std::string&) { return std::make_unique<ScriptedLink>(script); }, clock);
        peer.m_client.Connect(World::Settings());
        for (int j = 0; j < 4; ++j)
        {
            peer.m_client.Service();
            peer.m_client.LocalPlayer();
        }
        ASSERT_GE(peer.m_news.size(), 2);
    }
}
