#include "tests/services/rooms/RoomWorld.h"

#include <deque>
#include <random>

#include <gtest/gtest.h>

using namespace Rooms;
using namespace std::chrono_literals;

namespace
{

const RoomOptions s_held = {.m_playerTimeToLive = 1s, .m_emptyRoomTimeToLive = 1s};

RoomOptions Listed(std::string version, int gameMode)
{
    RoomOptions options = s_held;
    options.m_properties = {{"v", std::move(version)}, {"gm", gameMode}, {"secret", 1}};
    options.m_listedProperties = {"v", "gm"};
    return options;
}

// Speaks the protocol without a client's manners.
class RawPeer
{
public:
    explicit RawPeer(World& world, const std::string& address = "far") : m_link(world.m_server.Open(address)) {}

    void Send(const Request& request)
    {
        Encode(request, m_message);
        m_link->Send(m_message);
    }

    std::optional<DisconnectCause> Ending()
    {
        std::optional<DisconnectCause> cause;
        while (m_link->Receive(m_message))
            if (const std::optional<Notice> notice = DecodeNotice(m_message))
                if (const auto* goodbye = std::get_if<Goodbye>(&*notice))
                    cause = goodbye->m_cause;
        EXPECT_EQ(cause.has_value(), m_link->State() == LinkState::Closed);
        return cause;
    }

    std::unique_ptr<Link> m_link;
    Bytes m_message;
};

// Whose clients are mere numbers, and hear nothing.
class BareServer : private Server::Outlet
{
public:
    explicit BareServer(const ServerLimits& limits = {}) : m_server(m_clock, *this, limits) {}

    void Send(Server::ConnectionId id, const Request& request)
    {
        Bytes message;
        Encode(request, message);
        m_server.Received(id, message);
    }

    Engine::VirtualClockSource m_clock;
    std::chrono::microseconds m_timeOfNotice{};
    std::vector<Server::ConnectionId> m_closed;
    Server m_server;

private:
    void Send(std::span<const Server::ConnectionId>, std::span<const std::byte>) override
    {
        m_clock.Advance(m_timeOfNotice);
    }
    void Close(Server::ConnectionId id) override { m_closed.push_back(id); }
};

} // namespace

TEST(ServerTest, AnswersRoomRequestsByTheStateOfTheRoom)
{
    struct Case
    {
        const char* m_name;
        void (*m_before)(World&, Client& owner, Client& guest);
        bool (*m_request)(Client& guest);
        News m_answer;
    };
    const auto nothing = [](World&, Client&, Client&) {};
    const auto join = [](Client& guest) { return guest.JoinRoom("A"); };
    const auto rejoin = [](Client& guest) { return guest.RejoinRoom("A"); };
    const auto beAway = [](World& world, Client&, Client& guest)
    {
        guest.JoinRoom("A");
        world.Run(50ms);
        guest.LeaveRoom(true);
        world.Run(50ms);
    };
    const Case cases[] = {
        {"join", nothing, join, {"joined A 2"}},
        {"join a missing room", nothing, [](Client& guest) { return guest.JoinRoom("B"); }, {"join failed 32758"}},
        {"rejoin a missing room", nothing, [](Client& guest) { return guest.RejoinRoom("B"); }, {"join failed 32748"}},
        {"create", nothing, [](Client& guest) { return guest.CreateRoom("B", {}); }, {"created", "joined B 1"}},
        {"create again", nothing, [](Client& guest) { return guest.CreateRoom("A", {}); }, {"create failed 32766"}},
        {"create without a name",
         nothing,
         [](Client& guest) { return guest.CreateRoom("", {}); },
         {"create failed -2"}},
        {"create with more listed properties than anybody needs",
         nothing,
         [](Client& guest) { return guest.CreateRoom("B", {.m_listedProperties = std::vector<std::string>(9)}); },
         {"create failed -2"}},
        {"join or create finds",
         nothing,
         [](Client& guest) { return guest.JoinOrCreateRoom("A", {}); },
         {"joined A 2"}},
        {"join or create creates",
         nothing,
         [](Client& guest) { return guest.JoinOrCreateRoom("B", {}); },
         {"created", "joined B 1"}},
        {"closed",
         [](World& world, Client& owner, Client&)
         {
             owner.SetRoomOptions({.m_isOpen = false});
             world.Run(50ms);
         },
         join,
         {"join failed 32764"}},
        {"full",
         [](World& world, Client&, Client&)
         {
             world.AddConnected("3").m_client.JoinRoom("A");
             world.Run(50ms);
         },
         join,
         {"join failed 32765"}},
        {"full by a held place",
         [](World& world, Client&, Client&)
         {
             Client& third = world.AddConnected("3").m_client;
             third.JoinRoom("A");
             world.Run(50ms);
             third.Disconnect(DisconnectCause::DisconnectByClientLogic);
             world.Run(50ms);
         },
         join,
         {"join failed 32765"}},
        {"join under a name that is in the room",
         [](World& world, Client&, Client&)
         {
             world.AddConnected("2").m_client.JoinRoom("A");
             world.Run(50ms);
         },
         join,
         {"join failed 32746"}},
        {"join in place of a rejoin", beAway, join, {"join failed 32749"}},
        {"rejoin", beAway, rejoin, {"joined A 2"}},
        {"rejoin as a stranger", nothing, rejoin, {"join failed 32748"}},
        {"rejoin too late",
         [](World& world, Client&, Client& guest)
         {
             guest.JoinRoom("A");
             world.Run(50ms);
             guest.LeaveRoom(true);
             world.Run(1100ms);
         },
         rejoin,
         {"join failed 32748"}},
        {"rejoin after leaving for good",
         [](World& world, Client&, Client& guest)
         {
             guest.JoinRoom("A");
             world.Run(50ms);
             guest.LeaveRoom();
             world.Run(50ms);
         },
         rejoin,
         {"join failed 32748"}},
        {"the room outlives its players",
         [](World& world, Client& owner, Client&)
         {
             owner.LeaveRoom();
             world.Run(900ms);
         },
         join,
         {"joined A 2"}},
        {"the room's time is over",
         [](World& world, Client& owner, Client&)
         {
             owner.LeaveRoom();
             world.Run(1100ms);
         },
         join,
         {"join failed 32758"}},
        {"the room's time is over with the last place that it held",
         [](World& world, Client& owner, Client&)
         {
             owner.LeaveRoom(true);
             world.Run(1100ms);
         },
         join,
         {"join failed 32758"}},
        {"the room's time was cut",
         [](World& world, Client& owner, Client&)
         {
             owner.SetRoomOptions({.m_emptyRoomTimeToLive = 0ms});
             owner.LeaveRoom();
             world.Run(20ms);
         },
         join,
         {"join failed 32758"}},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        World world;
        Peer& owner = world.AddConnected("1");
        Peer& guest = world.AddConnected("2");
        RoomOptions options = s_held;
        options.m_maxPlayers = 2;
        ASSERT_TRUE(owner.m_client.CreateRoom("A", options));
        world.Run(50ms);
        test.m_before(world, owner.m_client, guest.m_client);
        guest.TakeNews();
        EXPECT_TRUE(test.m_request(guest.m_client));
        world.Run(50ms);
        EXPECT_EQ(guest.TakeNews(), test.m_answer);
    }
}

TEST(ServerTest, RandomJoinsMeetOnlyInMatchingRooms)
{
    World world;
    const auto join =
        [&world](const Properties& expected, const RoomOptions& options, const std::vector<std::string>& avoided = {})
    {
        const std::string user = std::to_string(world.m_peers.size() + 1);
        Client& client = world.AddConnected(user).m_client;
        EXPECT_TRUE(client.JoinRandomOrCreateRoom(expected, "by " + user, options, avoided));
        world.Run(50ms);
        return client.CurrentRoom()->m_name;
    };
    const Properties endless = {{"v", "1.0.0"}, {"gm", 0}};
    RoomOptions hidden = Listed("1.0.0", 0);
    hidden.m_isVisible = false;
    RoomOptions small = Listed("1.0.0", 0);
    small.m_maxPlayers = 2;

    EXPECT_EQ(join(endless, hidden), "by 1");
    EXPECT_EQ(join(endless, small), "by 2");
    EXPECT_EQ(join({{"v", "1.0.0"}, {"gm", 1}}, Listed("1.0.0", 1)), "by 3");
    EXPECT_EQ(join({{"v", "1.0.1"}, {"gm", 0}}, Listed("1.0.1", 0)), "by 4");
    EXPECT_EQ(join({{"secret", 1}}, small), "by 5"); // Not listed.
    EXPECT_EQ(join(endless, small), "by 2");
    EXPECT_EQ(join(endless, small), "by 5"); // The other is full now.
    world.m_peers[1]->m_client.LeaveRoom();
    world.m_peers[2]->m_client.SetRoomProperties({{"gm", 0}}); // What it is found by never changes.
    world.Run(50ms);
    EXPECT_EQ(join(endless, small, {"by 2"}), "by 8");
    EXPECT_EQ(join(endless, small), "by 2");
    EXPECT_EQ(join(endless, small), "by 8");

    Peer& other = world.Add("other version");
    ConnectionSettings settings = World::Settings();
    settings.m_applicationVersion = "2.0";
    other.m_client.Connect(settings);
    world.Run(50ms);
    other.m_client.JoinOrCreateRoom("by 1", {});
    world.Run(50ms);
    EXPECT_EQ(other.TakeNews(), (News{"connected", "master EU", "created", "joined by 1 1"}));
}

TEST(ServerTest, RandomJoinsLeadToNoRoomWhoseHostIsQuiet)
{
    World world;
    RoomOptions kept = Listed("1.0.0", 0);
    kept.m_emptyRoomTimeToLive = 60s;
    const auto join = [&](const char* room)
    {
        Client& client = world.AddConnected(room).m_client;
        EXPECT_TRUE(client.JoinRandomOrCreateRoom({{"v", "1.0.0"}, {"gm", 0}}, room, kept));
        world.Run(50ms);
        return client.CurrentRoom()->m_name;
    };
    world.Run(10s); // The server has been there for a while.
    EXPECT_EQ(join("A"), "A");
    EXPECT_EQ(join("B"), "A"); // Its host may still be about to begin.
    world.Run(3s);
    world.m_peers[1]->m_client.RaiseEvent(0, "I am no host");
    world.Run(50ms);
    EXPECT_EQ(join("C"), "C");
    world.m_peers[0]->m_client.RaiseEvent(0, "welcome");
    world.Run(2s);
    EXPECT_EQ(join("D"), "A");
    world.Run(1s);
    EXPECT_EQ(join("E"), "E");
    world.m_peers.back()->m_client.LeaveRoom();
    world.Run(50ms);
    EXPECT_EQ(join("F"), "F"); // The other is kept for whoever left it.
}

std::string LineOf(int number)
{
    return "2001:db8:1::/" + std::to_string(number);
}

// Strangers who look for a match, by their address.
struct Strangers : World
{
    void Create(const std::string& address)
    {
        AddConnected(address, {}, address).m_client.CreateRoom("of " + address, Listed("1.0.0", 0));
        Run(50ms);
    }

    std::string Join(const std::string& address)
    {
        for (const auto& peer : m_peers)
            peer->m_client.RaiseEvent(0, "I am here");
        Client& client = AddConnected(std::to_string(m_peers.size()), {}, address).m_client;
        client.JoinRandomOrCreateRoom({{"v", "1.0.0"}, {"gm", 0}}, "of " + address, Listed("1.0.0", 0));
        Run(50ms);
        return client.CurrentRoom()->m_name;
    }

    std::string Visit(const std::string& address)
    {
        const std::string room = Join(address);
        m_peers.back()->m_client.LeaveRoom();
        Run(50ms);
        return room;
    }
};

TEST(ServerTest, RandomJoinsAvoidWhereGuestsDontStay)
{
    Strangers strangers;
    EXPECT_EQ(strangers.Join("liar"), "of liar");
    strangers.AddConnected("liar's friend", {}, "liar").m_client.CreateRoom("second", Listed("1.0.0", 0));
    for (const char* guest : {"A", "B", "B", "liar", "C", "D"})
        EXPECT_EQ(strangers.Visit(guest), "of liar");
    EXPECT_EQ(strangers.Join("E"), "of E");

    EXPECT_EQ(strangers.Join("F"), "of E");
    strangers.Run(20s);
    for (const char* guest : {"A", "B", "C", "D", "G"})
        EXPECT_EQ(strangers.Visit(guest), "of E");
}

TEST(ServerTest, WhoThrowsGuestsOutIsHostNowhereElse)
{
    Strangers strangers;
    EXPECT_EQ(strangers.Join("A"), "of A");
    EXPECT_EQ(strangers.Join("liar"), "of A");
    Client& liar = strangers.m_peers.back()->m_client;
    strangers.m_peers.front()->m_client.LeaveRoom();
    strangers.Run(50ms);
    for (const char* guest : {"B", "C", "D", "E"})
    {
        EXPECT_EQ(strangers.Join(guest), "of A");
        strangers.Run(30s);
        liar.KickPlayer(strangers.m_peers.back()->m_client.LocalPlayer().m_actorNumber, DisconnectCause::ClientTimeout);
        strangers.Run(50ms);
    }
    EXPECT_EQ(strangers.Join("F"), "of F");

    Client& host = strangers.m_peers.back()->m_client;
    EXPECT_EQ(strangers.Join("liar"), "of F");
    EXPECT_EQ(strangers.Join("G"), "of F");
    host.LeaveRoom();
    strangers.Run(50ms);
    EXPECT_TRUE(strangers.m_peers.back()->m_client.IsMasterClient());
}

TEST(ServerTest, ThrowingAllOthersOutOnceIsForgivenWhenTheyComeBackAndStay)
{
    struct Case
    {
        const char* m_name;
        bool m_areBack = true;
        std::chrono::seconds m_stay = 21s;
        int m_times = 1;
        bool m_isForgiven = false;
    };
    const Case cases[] = {
        {"a host makes way for somebody who knows more of the match", true, 21s, 1, true},
        {"nobody comes back", false},
        {"nobody stays", true, 10s},
        {"it happens again", true, 21s, 2}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        Strangers strangers;
        strangers.Create("host");
        for (const char* player : {"A", "B", "C", "D", "E"}) // Who were all away.
        {
            strangers.AddConnected(player, {}, player).m_client.JoinRoom("of host");
            strangers.Run(50ms);
        }
        const auto& players = strangers.m_peers;
        Client& host = players.front()->m_client;
        for (int i = 0; i < test.m_times; ++i)
        {
            for (const int guest : {2, 3, 4, 5})
                host.KickPlayer(guest, DisconnectCause::ClientTimeout, true);
            host.LeaveRoom(true);
            strangers.Run(50ms);
            EXPECT_TRUE(players.back()->m_client.IsMasterClient());
            host.RejoinRoom("of host");
            for (std::size_t guest = 1; guest <= 4 && test.m_areBack; ++guest)
                players[guest]->m_client.RejoinRoom("of host");
            strangers.Run(test.m_stay);
            players.back()->m_client.LeaveRoom(true);
            strangers.Run(50ms);
            players.back()->m_client.RejoinRoom("of host");
            strangers.Run(50ms);
        }
        for (const auto& player : players)
            player->m_client.LeaveRoom();
        strangers.Run(2s);
        host.CreateRoom("next", Listed("1.0.0", 0));
        strangers.Run(50ms);
        EXPECT_EQ(strangers.Join("F"), test.m_isForgiven ? "next" : "of F");
    }
}

// They could hold each guest for as long as it takes to speak for them.
TEST(ServerTest, RandomJoinsAvoidHostsWhoStandStillLater)
{
    Strangers strangers;
    EXPECT_EQ(strangers.Join("liar"), "of liar");
    for (const char* guest : {"A", "B", "C", "D"})
    {
        EXPECT_EQ(strangers.Join(guest), "of liar");
        strangers.Run(30s);
        Client& client = strangers.m_peers.back()->m_client;
        client.AskForOtherHost();
        strangers.Run(1s);
        client.LeaveRoom();
        strangers.Run(50ms);
    }
    EXPECT_EQ(strangers.Join("E"), "of E");
}

TEST(ServerTest, RandomJoinsAvoidANetworkWhoseLinesAllLeadAstray)
{
    Strangers strangers;
    for (int line = 0; line < 20; ++line)
        strangers.Create(LineOf(line));
    int ledAstray = 0;
    for (int guest = 0; guest < 20; ++guest)
        ledAstray += strangers.Visit(std::to_string(guest)).starts_with("of 2001");
    EXPECT_EQ(ledAstray, 8);
}

TEST(ServerTest, WhoLeavesEverywhereKeepsFewRoomsFromBeingFound)
{
    for (const auto& [lines, hidden] : {std::pair(1, 3), std::pair(256, 6)})
    {
        Strangers strangers;
        for (int host = 0; host <= hidden; ++host)
        {
            const std::string room = "of " + std::to_string(host);
            EXPECT_EQ(strangers.Join(std::to_string(host)), room);
            for (const std::string liar : {"W/", "X/", "Y/", "Z/"})
                EXPECT_EQ(strangers.Visit(liar + std::to_string(host % lines)), room);
        }
        EXPECT_EQ(strangers.Join("E"), "of " + std::to_string(hidden));
    }
}

// One person may have many lines, and players of a mobile operator share an address or have lines of one network.
TEST(ServerTest, RandomJoinsFindRoomsThatOnlyOneNetworkLeaves)
{
    const std::string address = "192.0.2.1";
    for (const std::string& host : {std::string("far"), LineOf(0), address})
    {
        Strangers strangers;
        EXPECT_EQ(strangers.Join(host), "of " + host);
        for (int guest = 1; guest < 20; ++guest)
            EXPECT_EQ(strangers.Visit(host == address ? address : LineOf(guest)), "of " + host);
        EXPECT_EQ(strangers.Join("near"), "of " + host);
    }
}

TEST(ServerTest, EverybodySeesPlayersDropAndReturnAndWhoIsHost)
{
    World world;
    Peer& first = world.AddConnected("1", "kept on the device");
    Peer& second = world.AddConnected("2");
    Peer& third = world.AddConnected("3");
    first.m_client.SetPlayerProperties({{"v", "1.0.0"}});
    first.m_client.CreateRoom("A", s_held);
    world.Run(50ms);
    second.m_client.JoinRoom("A");
    third.m_client.JoinRoom("A");
    world.Run(50ms);
    EXPECT_EQ(first.TakeNews(), (News{"created", "joined A 1", "entered 2", "entered 3"}));
    EXPECT_EQ(second.TakeNews(), (News{"joined A 2", "entered 3"}));
    EXPECT_EQ(second.m_client.CurrentRoom()->FindPlayer(1)->m_properties, (Properties{{"v", "1.0.0"}}));

    // The host's process dies; a new one takes the place back, unless it can't prove whose it is.
    first.m_client.Disconnect(DisconnectCause::DisconnectByClientLogic);
    world.Run(50ms);
    EXPECT_EQ(third.TakeNews(), (News{"joined A 3", "host 2", "dropped 1"}));
    Peer& impostor = world.AddConnected("1", "guessed");
    impostor.m_client.RejoinRoom("A");
    world.Run(50ms);
    EXPECT_EQ(impostor.TakeNews(), News{"join failed 32748"});
    Peer& returned = world.AddConnected("1", "kept on the device");
    returned.m_client.RejoinRoom("A");
    world.Run(50ms);
    EXPECT_EQ(returned.TakeNews(), News{"joined A 1"});
    EXPECT_FALSE(returned.m_client.IsMasterClient());
    EXPECT_EQ(third.TakeNews(), News{"reentered 1"});

    // Its connection is dead again, which the server hasn't noticed yet.
    Peer& again = world.AddConnected("1", "kept on the device");
    again.m_client.RejoinRoom("A");
    world.Run(50ms);
    EXPECT_EQ(again.TakeNews(), News{"joined A 1"});
    EXPECT_EQ(returned.TakeNews(), (News{"left room", "disconnected 17"}));
    EXPECT_EQ(third.TakeNews(), (News{"dropped 1", "reentered 1"}));

    // Places are given up after their time.
    second.m_client.LeaveRoom(true);
    world.Run(1100ms);
    EXPECT_EQ(third.TakeNews(), (News{"host 3", "dropped 2", "left 2"}));
    EXPECT_TRUE(third.m_client.IsMasterClient());
}

// In a tunnel, say. Otherwise the role would go to somebody who has only just come back, and isn't in the match yet.
TEST(ServerTest, WhoComesBackFirstIsHostWhenAllHaveLostTheNetwork)
{
    World world;
    for (int i = 1; i <= 3; ++i)
    {
        world.AddConnected(std::to_string(i), "secret").m_client.JoinOrCreateRoom("A", s_held);
        world.Run(50ms);
    }
    for (const auto& peer : world.m_peers)
        peer->m_conditions.m_isDown = true;
    world.Run(1700ms);
    Client& first = world.AddConnected("2", "secret").m_client;
    first.RejoinRoom("A");
    world.Run(50ms);
    EXPECT_TRUE(first.IsMasterClient());
}

// Notices may arrive with a while between them.
TEST(ServerTest, WhoBecomesHostHearsAtOnceThatTheLastOneHasLeft)
{
    World world;
    Peer& host = world.AddConnected("1");
    Peer& returner = world.AddConnected("2"); // Comes after the guest in the line for the host's role.
    for (Peer* peer : {&host, &returner})
    {
        peer->m_client.JoinOrCreateRoom("A", s_held);
        world.Run(50ms);
    }
    RawPeer guest(world);
    guest.Send(Hello{.m_application = "game/1.0", .m_userId = "3"});
    guest.Send(JoinRoom{.m_name = "A"});
    returner.m_client.LeaveRoom(true);
    world.Run(50ms);
    returner.m_client.RejoinRoom("A");
    world.Run(50ms);
    host.m_client.Disconnect(DisconnectCause::ClientTimeout);
    world.Run(50ms);

    Room room;
    while (guest.m_link->Receive(guest.m_message))
    {
        const std::optional<Notice> notice = DecodeNotice(guest.m_message);
        if (const auto* joined = std::get_if<RoomJoined>(&*notice))
            room = joined->m_room;
        else if (const auto* change = std::get_if<MasterClientChange>(&*notice))
            room.Apply(*change);
        else if (const auto* left = std::get_if<PlayerLeft>(&*notice))
            room.Apply(*left);
        else if (const auto* entered = std::get_if<PlayerEntered>(&*notice))
            room.Apply(*entered);
        EXPECT_EQ(room.m_masterClientId == 3, room.FindPlayer(3) && !room.IsActive(1));
    }
    EXPECT_EQ(room.m_masterClientId, 3);
}

TEST(ServerTest, EventsReachTheirReceivers)
{
    World world;
    Peer* peers[] = {&world.AddConnected("1"), &world.AddConnected("2"), &world.AddConnected("3")};
    for (Peer* peer : peers)
    {
        peer->m_client.JoinOrCreateRoom("A", {});
        world.Run(50ms);
    }
    const std::tuple<EventOptions, std::array<int, 3>> cases[] = {
        {{}, {1, 0, 1}},
        {{ReceiverGroup::All}, {1, 1, 1}},
        {{ReceiverGroup::MasterClient}, {1, 0, 0}},
        {{ReceiverGroup::Others, {2, 3, 7}}, {0, 1, 1}}};
    for (const auto& [options, counts] : cases)
    {
        for (Peer* peer : peers)
            peer->TakeNews();
        EXPECT_TRUE(peers[1]->m_client.RaiseEvent(10, "hello", options));
        EXPECT_TRUE(peers[1]->m_client.RaiseEvent(0, Bytes(65'535), options));
        world.Run(50ms);
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_EQ(peers[i]->TakeNews(), counts[i] ? (News{"event 2 10 hello", "event 2 0 bytes"}) : News{}) << i;
    }
}

TEST(ServerTest, EventsCountByWhatTheirSenderKnew)
{
    struct HostReceiver : Receiver
    {
        void OnEvent(const RoomEvent& event) override
        {
            m_heard += event.m_isFromMasterClient ? 'h' : 'g';
            m_heard += event.m_isBroadcast ? "* " : " ";
        }
        std::string m_heard;
    };
    World world;
    HostReceiver receiver;
    Client& host = world.AddConnected("1").m_client;
    Client& guest = world.AddConnected("2").m_client;
    Client& other = world.AddConnected("3").m_client;
    guest.AddReceiver(receiver);
    for (Client* client : {&host, &guest, &other})
    {
        client->JoinOrCreateRoom("A", s_held);
        world.Run(50ms);
    }
    const auto speak = [&](Client& client)
    {
        client.RaiseEvent(1, "to all", {ReceiverGroup::All});
        client.RaiseEvent(2, "to the guest", {ReceiverGroup::Others, {2}});
    };
    speak(host);
    speak(guest);
    world.Run(50ms);
    EXPECT_EQ(std::exchange(receiver.m_heard, {}), "h* h g* g ");

    // It loses the role and gets it back, and the guest goes and returns; the host has heard of neither yet.
    world.Run(1100ms);
    world.m_peers[0]->m_conditions.m_delay = 100ms;
    other.AskForOtherHost();
    guest.AskForOtherHost();
    world.Run(10ms);
    EXPECT_TRUE(guest.IsMasterClient());
    other.LeaveRoom();
    guest.LeaveRoom(true);
    world.Run(10ms);
    guest.RejoinRoom("A");
    world.Run(10ms);
    speak(host);
    world.Run(120ms);
    EXPECT_EQ(std::exchange(receiver.m_heard, {}), "g* ");
    world.Run(200ms);
    speak(host);
    world.Run(200ms);
    EXPECT_EQ(receiver.m_heard, "h* h ");
}

TEST(ServerTest, OnlyTheOneWhoBreaksTheRulesIsDisconnected)
{
    using Cause = DisconnectCause;
    struct Case
    {
        const char* m_name;
        void (*m_act)(World&, RawPeer&);
        std::optional<Cause> m_ending;
    };
    const Case cases[] = {
        {"an event for another",
         [](World&, RawPeer& peer) {
             peer.Send(PlayerPropertiesChange{1, {{"forged", true}}});
         },
         std::nullopt},
        {"no message", [](World&, RawPeer& peer) { peer.m_link->Send({}); }, Cause::DisconnectByServerLogic},
        {"noise", [](World&, RawPeer& peer) { peer.m_link->Send(Bytes(100, std::byte(77))); },
         Cause::DisconnectByServerLogic},
        {"a message of thousands of names",
         [](World&, RawPeer& peer) {
             peer.Send(JoinRoom{JoinKind::Create, "B", {.m_listedProperties = std::vector<std::string>(9000)}});
         },
         Cause::DisconnectByServerLogic},
        {"a second greeting", [](World&, RawPeer& peer) { peer.Send(Hello{}); }, Cause::DisconnectByServerLogic},
        {"too long",
         [](World&, RawPeer& peer) {
             peer.Send(RaiseEvent{1, {}, std::string_view(std::string(200'000, 'x'))});
         },
         Cause::DisconnectByServerLogic},
        {"too many",
         [](World&, RawPeer& peer)
         {
             for (int i = 0; i < 500; ++i)
                 peer.Send(Ping{});
         },
         Cause::DisconnectByOperationLimit},
        {"too much",
         [](World&, RawPeer& peer)
         {
             const std::string text(100'000, 'x');
             for (int i = 0; i < 15; ++i)
                 peer.Send(RaiseEvent{1, {ReceiverGroup::MasterClient}, std::string_view(text)});
         },
         Cause::DisconnectByOperationLimit},
        {"silence", [](World& world, RawPeer&) { world.Run(11s); }, Cause::ServerTimeout},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        World world;
        Peer& host = world.AddConnected("1");
        host.m_client.CreateRoom("A", {});
        world.Run(50ms);
        RawPeer peer(world);
        peer.Send(Hello{.m_application = "game/1.0", .m_userId = "2"});
        peer.Send(JoinRoom{JoinKind::Join, "A"});
        test.m_act(world, peer);
        EXPECT_EQ(peer.Ending(), test.m_ending);
        world.Run(50ms);
        EXPECT_TRUE(host.m_client.IsConnected());
        EXPECT_EQ(host.m_client.CurrentRoom()->IsActive(2), !test.m_ending);
        EXPECT_TRUE(host.m_client.LocalPlayer().m_properties.empty());
    }

    World world;
    RawPeer stranger(world);
    stranger.Send(JoinRoom{JoinKind::Create, "A"});
    EXPECT_EQ(stranger.Ending(), Cause::DisconnectByServerLogic);
    RawPeer shy(world);
    for (int i = 0; i < 6; ++i)
    {
        shy.Send(Ping{});
        world.Run(1s);
    }
    EXPECT_EQ(shy.Ending(), Cause::ServerTimeout);
}

TEST(ServerTest, OnlyTheHostChangesTheRoom)
{
    World world;
    Client& host = world.AddConnected("1").m_client;
    Client& guest = world.AddConnected("2").m_client;
    host.CreateRoom("A", s_held);
    world.Run(50ms);
    guest.JoinRoom("A");
    world.Run(50ms);
    const Room room = *guest.CurrentRoom();
    guest.SetRoomOptions({.m_isOpen = false, .m_playerTimeToLive = 0ms});
    guest.SetRoomProperties({{"match", 1}});
    world.Run(50ms);
    EXPECT_EQ(*guest.CurrentRoom(), room);
    host.SetRoomOptions({.m_isOpen = false});
    host.SetRoomProperties({{"match", 2}});
    world.Run(50ms);
    EXPECT_FALSE(guest.CurrentRoom()->m_isOpen);
    EXPECT_EQ(guest.CurrentRoom()->m_properties, (Properties{{"match", 2}}));
}

TEST(ServerTest, OthersTakeTheHostsRoleOnlyTogetherOrFromOneWhoIsSilentAndGiveItToTheNextInLine)
{
    struct Case
    {
        const char* m_name;
        std::vector<int> m_voters; // By actor number.
        std::chrono::milliseconds m_between;
        bool m_isHostSilent;
        int m_host;
        std::chrono::milliseconds m_after = 1700ms;
    };
    const Case cases[] = {
        {"one member", {2, 2}, 10ms, false, 1},
        {"half of them", {2, 3}, 10ms, false, 1},
        {"half of them and the host", {1, 2, 3, 1}, 10ms, false, 1},
        {"most, but not at a time", {2, 3, 4}, 1500ms, false, 1},
        {"most", {4, 3, 2}, 10ms, false, 2},
        {"most, who hear late of the new one", {2, 3, 4, 1, 3, 4}, 10ms, false, 2},
        {"one member, when the host has been silent for a moment", {4}, 10ms, true, 1, 1000ms},
        {"one member, when the host is silent", {4}, 10ms, true, 2}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        World world;
        for (int i = 1; i <= 4; ++i)
        {
            world.AddConnected(std::to_string(i)).m_client.JoinOrCreateRoom("A", s_held);
            world.Run(50ms);
        }
        world.m_peers[0]->m_conditions.m_isDown = test.m_isHostSilent;
        world.Run(test.m_after);
        for (const int voter : test.m_voters)
        {
            world.m_peers[std::size_t(voter - 1)]->m_client.AskForOtherHost();
            world.Run(test.m_between);
        }
        world.Run(50ms);
        EXPECT_EQ(world.m_peers[1]->m_client.CurrentRoom()->m_masterClientId, test.m_host);
    }
}

TEST(ServerTest, OneNetworkTakesNoHostsRoleAmongStrangers)
{
    struct Case
    {
        const char* m_host;
        std::chrono::milliseconds m_silence;
        bool m_isTaken;
        bool m_areFriends = false;
        bool m_isWaiting = false;
    };
    const Case cases[] = {
        {"plays", 10ms, false},
        {"plays with friends", 10ms, true, true},
        {"has no network for a second", 1200ms, false},
        {"waits for others", 2s, false, false, true},
        {"stands still", 2s, true}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_host);
        World world;
        RoomOptions options = s_held;
        options.m_isVisible = !test.m_areFriends;
        for (int i = 1; i <= 4; ++i)
        {
            const std::string address = i == 1 ? "far" : LineOf(i);
            world.AddConnected(std::to_string(i), {}, address).m_client.JoinOrCreateRoom("A", options);
            world.Run(50ms);
        }
        Client& host = world.m_peers[0]->m_client;
        world.Run(2s);
        host.RaiseEvent(0, "I play");
        world.Run(test.m_silence / 2);
        if (test.m_isWaiting)
            host.AskWhoIsThere();
        world.Run(test.m_silence / 2);
        for (const std::size_t member : {1, 2, 3})
            world.m_peers[member]->m_client.AskForOtherHost();
        world.Run(50ms);
        EXPECT_EQ(!host.IsMasterClient(), test.m_isTaken);
    }
}

// One question is enough for all of them, and says nothing against a host who is there.
TEST(ServerTest, WhoeverMissesSomebodyLearnsWhoHasGoneSilent)
{
    World world;
    for (int i = 1; i <= 4; ++i)
    {
        world.AddConnected(std::to_string(i)).m_client.JoinOrCreateRoom("A", s_held);
        world.Run(50ms);
    }
    Peer& last = *world.m_peers[3];
    const auto ask = [&]
    {
        last.TakeNews();
        for (const std::size_t member : {1, 2, 3})
            if (Client& client = world.m_peers[member]->m_client; !world.m_peers[member]->m_conditions.m_isDown)
                client.AskWhoIsThere();
        world.Run(50ms);
        return last.TakeNews();
    };
    EXPECT_EQ(ask(), News());
    for (const std::size_t silent : {0, 1})
        world.m_peers[silent]->m_conditions.m_isDown = true;
    world.Run(1700ms);
    EXPECT_EQ(ask(), (News{"host 3", "dropped 1", "dropped 2"}));
    world.m_peers[0]->m_conditions.m_isDown = false;
    world.Run(100ms);
    EXPECT_EQ(world.m_peers[0]->TakeNews().back(), "left room");
}

TEST(ServerTest, WhoHasJustComeBackIsLastInLineForTheHostsRole)
{
    for (const bool dropsOut : {true, false}) // Or falls silent.
    {
        SCOPED_TRACE(dropsOut);
        World world;
        for (int i = 1; i <= 4; ++i)
        {
            world.AddConnected(std::to_string(i)).m_client.JoinOrCreateRoom("A", s_held);
            world.Run(50ms);
        }
        Client& returner = world.m_peers[1]->m_client;
        returner.LeaveRoom(true);
        world.Run(50ms);
        returner.RejoinRoom("A");
        world.Run(50ms);
        if (dropsOut)
            world.m_peers[0]->m_client.LeaveRoom(true);
        else
            world.m_peers[0]->m_conditions.m_isDown = true;
        world.Run(1700ms);
        returner.AskForOtherHost();
        world.Run(50ms);
        EXPECT_EQ(returner.CurrentRoom()->m_masterClientId, 3);
    }
}

// Two who came first could stand still and keep the role between them.
TEST(ServerTest, WhoeverWasVotedOutIsLastInLineForTheHostsRole)
{
    World world;
    for (int i = 1; i <= 7; ++i)
    {
        world.AddConnected(std::to_string(i)).m_client.JoinOrCreateRoom("A", s_held);
        world.Run(50ms);
    }
    for (const int next : {2, 3})
    {
        world.Run(1700ms);
        for (std::size_t honest = 2; honest < 7; ++honest)
            world.m_peers[honest]->m_client.AskForOtherHost();
        world.Run(50ms);
        EXPECT_EQ(world.m_peers[6]->m_client.CurrentRoom()->m_masterClientId, next);
    }
}

TEST(ServerTest, OneLineWithManyConnectionsNeverLeadsARoomOfFriends)
{
    World world;
    for (int i = 1; i <= 5; ++i)
    {
        world.AddConnected(std::to_string(i), {}, i > 2 ? "liar" : "home " + std::to_string(i))
            .m_client.JoinOrCreateRoom("A", {.m_isVisible = false});
        world.Run(50ms);
    }
    for (int vote = 0; vote < 60; ++vote)
    {
        world.Run(100ms);
        for (const auto& peer : world.m_peers)
            peer->m_client.RaiseEvent(0, "I am here");
        for (const std::size_t liar : {2, 3, 4})
            world.m_peers[liar]->m_client.AskForOtherHost();
        ASSERT_LE(world.m_peers[0]->m_client.CurrentRoom()->m_masterClientId, 2);
    }
}

TEST(ServerTest, WhomTheHostKicksIsOutAtOnce)
{
    World world;
    Peer& host = world.AddConnected("1");
    Peer& guest = world.AddConnected("2");
    Peer& other = world.AddConnected("3");
    for (Peer* peer : {&host, &guest, &other})
    {
        peer->m_client.JoinOrCreateRoom("A", s_held);
        world.Run(50ms);
        peer->TakeNews();
    }
    const auto kick = [&](Peer& by, int actor, bool holdPlace)
    {
        other.TakeNews();
        by.m_client.KickPlayer(actor, DisconnectCause::ClientTimeout, holdPlace);
        guest.m_client.RaiseEvent(1, "too late");
        world.Run(50ms);
        return other.TakeNews();
    };
    EXPECT_EQ(kick(guest, 1, false), News{"event 2 1 too late"}); // Not theirs to say.
    guest.TakeNews();
    EXPECT_EQ(kick(host, 2, true), News{"dropped 2"});
    EXPECT_EQ(guest.TakeNews(), (News{"kicked 6", "left room"}));
    guest.m_client.RejoinRoom("A");
    world.Run(50ms);
    EXPECT_EQ(guest.TakeNews(), News{"joined A 2"});
    EXPECT_EQ(kick(host, 2, false), News{"left 2"});
    guest.TakeNews();
    guest.m_client.RejoinRoom("A");
    world.Run(50ms);
    EXPECT_EQ(guest.TakeNews(), News{"join failed 32748"});
}

TEST(ServerTest, BoundsWhatAnAddressKeepsOnTheServer)
{
    World world({.m_perAddress = 8});
    Peer& peer = world.AddConnected("1");
    for (int i = 0; i < 9; ++i)
    {
        peer.m_client.CreateRoom("room " + std::to_string(i), s_held);
        world.Run(50ms);
        EXPECT_TRUE(peer.m_client.CurrentRoom());
        peer.m_client.LeaveRoom();
        peer.m_client.Disconnect(DisconnectCause::None); // Another connection is not another address.
        peer.m_client.Connect(World::Settings());
        world.Run(50ms);
    }
    peer.TakeNews();
    peer.m_client.ListRooms();
    world.Run(50ms);
    EXPECT_EQ(peer.TakeNews().size(), 8);
    peer.m_client.CreateRoom("later", s_held);
    world.Run(50ms);
    peer.TakeNews();
    for (int i = 0; i < 4; ++i)
        peer.m_client.SetRoomProperties({{std::to_string(i), Bytes(100'000)}});
    world.Run(50ms);
    EXPECT_EQ(
        peer.TakeNews(),
        (News{"room 0", "room 1", "error The properties are too large", "error The properties are too large"}));

    // Newcomers take the places of those who only connect.
    std::vector<RawPeer> crowd;
    for (int i = 0; i < 11; ++i)
    {
        RawPeer& newcomer = crowd.emplace_back(world, "crowded");
        newcomer.Send(Hello{.m_application = "game/1.0", .m_userId = std::to_string(i)});
        if (i != 2 && i != 5)
            newcomer.Send(JoinRoom{JoinKind::JoinOrCreate, "crowd", {.m_maxPlayers = 32}});
    }
    for (std::size_t i = 0; i < crowd.size(); ++i)
        EXPECT_EQ(crowd[i].Ending().has_value(), i == 2 || i == 5 || i == 10) << i;

    // Anybody can have a network of 256 lines.
    std::deque<RawPeer> lines;
    for (int i = 0; i < 256; ++i)
        lines.emplace_back(world, "2001:db8:1::/" + std::to_string(i));
    EXPECT_EQ(std::ranges::count_if(lines, [](RawPeer& peer) { return !peer.Ending(); }), 2 * 8);
    EXPECT_EQ(RawPeer(world, "2001:db8:12::/0").Ending(), std::nullopt);
}

TEST(ServerTest, WhoTriesCodesKeepsNobodyFromTheirFriends)
{
    World world({.m_perAddress = 8});
    const auto join = [&world](Peer& peer, const std::string& name)
    {
        peer.TakeNews();
        peer.m_client.JoinRoom(name);
        world.Run(50ms);
        return peer.TakeNews();
    };
    world.AddConnected("host", {}, "far").m_client.CreateRoom("EUAAAAAA", {.m_isVisible = false});
    world.Run(50ms);
    for (int i = 0; i < 20; ++i)
    {
        Peer& guesser = world.AddConnected("guesser", {}, "near");
        int codes = 0;
        while (join(guesser, "EUCCCCCC") == News{"join failed 32758"})
            ++codes;
        EXPECT_FALSE(guesser.m_client.IsConnected());
        EXPECT_LE(codes, 10);
    }
    EXPECT_EQ(join(world.AddConnected("friend", {}, "near"), "EUAAAAAA"), News{"joined EUAAAAAA 2"});
}

TEST(ServerTest, WhenMemoryRunsOutEmptyRoomsAndSlowReadersGoFirst)
{
    World world({.m_memory = 500'000});
    Client& talker = world.AddConnected("1").m_client;
    Client& listener = world.AddConnected("2").m_client;
    const auto create = [&](const char* name, std::size_t size)
    {
        Peer& peer = world.AddConnected(name);
        RoomOptions options = s_held;
        options.m_emptyRoomTimeToLive = 1min;
        options.m_properties = {{"match", Bytes(size)}};
        peer.m_client.CreateRoom(name, options);
        world.Run(50ms);
        return peer.TakeNews().back();
    };
    EXPECT_EQ(create("empty", 100'000), "joined empty 1");
    world.m_peers.back()->m_client.LeaveRoom();
    world.Run(50ms);

    // Replaced again and again, a property takes its place only once.
    EXPECT_EQ(create("A", 100'000), "joined A 1");
    for (int i = 0; i < 8; ++i)
        world.m_peers.back()->m_client.SetRoomProperties({{"match", Bytes(50'000)}});
    world.Run(10s);
    EXPECT_EQ(create("B", 100'000), "joined B 1");
    EXPECT_EQ(create("C", 100'000), "joined C 1"); // In place of the empty one.
    EXPECT_EQ(create("D", 100'000), "create failed 32762");

    listener.JoinRoom("empty");
    world.Run(50ms);
    EXPECT_FALSE(listener.CurrentRoom());
    for (Client* client : {&talker, &listener})
        client->JoinOrCreateRoom("talk", {});
    world.Run(50ms);
    RawPeer sleeper(world);
    sleeper.Send(Hello{.m_application = "game/1.0", .m_userId = "3"});
    sleeper.Send(JoinRoom{JoinKind::Join, "talk"});
    for (int i = 0; i < 40; ++i)
    {
        talker.RaiseEvent(1, std::string(20'000, 'x'));
        sleeper.Send(Ping{});
        world.Run(100ms);
    }
    EXPECT_EQ(sleeper.Ending(), DisconnectCause::ServerTimeout);
    EXPECT_EQ(listener.CurrentRoom()->m_players.size(), 2);
}

TEST(ServerTest, WhoFillsTheMemoryOfAnAddressLosesTheirOwnRoomsOnly)
{
    World world({.m_memoryPerAddress = 400'000});
    Peer& friendly = world.AddConnected("1");
    const auto leaveBehind = [&](RawPeer& peer, const std::string& name, std::size_t size)
    {
        peer.Send(JoinRoom{
            JoinKind::Create, name, {.m_emptyRoomTimeToLive = 1min, .m_properties = {{"large", Bytes(size)}}}});
        peer.Send(LeaveRoom{});
    };
    RawPeer other(world, "near");
    other.Send(Hello{.m_application = "game/1.0"});
    leaveBehind(other, "theirs", 10'000);
    std::vector<RawPeer> crowd;
    for (int i = 0; i < 10; ++i)
    {
        crowd.emplace_back(world).Send(Hello{.m_application = "game/1.0"});
        leaveBehind(crowd.back(), std::to_string(i), 100'000);
    }
    for (const auto& [name, news] :
         {std::pair("0", "join failed 32758"), {"9", "joined 9 2"}, {"theirs", "joined theirs 2"}})
    {
        friendly.TakeNews();
        friendly.m_client.JoinRoom(name);
        world.Run(50ms);
        EXPECT_EQ(friendly.TakeNews(), News{news});
        friendly.m_client.LeaveRoom();
        world.Run(50ms);
    }

    // Nor do half messages cost others anything.
    BareServer bare({.m_memoryPerAddress = 400'000});
    bare.m_server.Opened(0, "near");
    bare.m_server.Holds(0, 300'000);
    for (Server::ConnectionId id = 1; id <= 5; ++id)
    {
        bare.m_server.Opened(id, "far");
        bare.m_server.Holds(id, 100'000 + id);
    }
    bare.m_server.Update();
    EXPECT_EQ(bare.m_closed, (std::vector<Server::ConnectionId>{5, 4}));
}

TEST(ServerTest, WhenMemoryRunsOutRoomsEndWhereMostIsKept)
{
    World world({.m_memory = 1'000'000, .m_memoryPerAddress = 400'000});
    std::deque<RawPeer> hosts;
    const auto create = [&](const std::string& address, std::size_t size)
    {
        RawPeer& host = hosts.emplace_back(world, address);
        const std::string name = std::to_string(hosts.size());
        host.Send(Hello{.m_application = "game/1.0", .m_userId = name});
        host.Send(JoinRoom{JoinKind::Create, name, {.m_properties = {{"large", Bytes(size)}}}});
    };
    for (int i = 0; i < 20; ++i)
        create("mobile operator", 2'000);
    for (int i = 0; i < 20; ++i)
        create("attacker " + std::to_string(i % 5), 60'000);
    for (int i = 0; i < 4; ++i)
        create("newcomer " + std::to_string(i), 20'000);
    Peer& guest = world.AddConnected("guest");
    for (const std::string name : {"1", "10", "20", "41", "42", "43", "44"})
    {
        guest.m_client.JoinRoom(name);
        world.Run(50ms);
        EXPECT_EQ(guest.TakeNews(), News{"joined " + name + " 2"});
        guest.m_client.LeaveRoom();
        world.Run(50ms);
        guest.TakeNews();
    }
}

TEST(ServerTest, WhoAsksForMuchLetsOthersGoFirst)
{
    enum : Server::ConnectionId
    {
        Player,
        Babbler,
        Shouter,
        Dawdler,
        Newcomer
    };
    BareServer bare;
    for (const Server::ConnectionId id : {Player, Babbler, Shouter, Dawdler})
    {
        bare.m_server.Opened(id, "");
        bare.Send(id, Hello{});
        bare.Send(id, JoinRoom{JoinKind::JoinOrCreate, std::to_string(id)});
    }
    const auto say = [&](Server::ConnectionId id, const std::string& text) {
        bare.Send(id, RaiseEvent{0, {ReceiverGroup::All}, std::string_view(text)});
    };
    for (int i = 0; i < 20; ++i)
    {
        bare.m_clock.Advance(100ms);
        say(Player, "a shot");
        for (int j = 0; j < 25; ++j)
            say(Babbler, "!");
        say(Shouter, std::string(50'000, '!'));
        bare.m_timeOfNotice = 50us; // Whatever it is that takes the server so long.
        for (int j = 0; j < 2; ++j)
            say(Dawdler, "?");
        bare.m_timeOfNotice = 0us;
    }
    bare.m_server.Opened(Newcomer, "");
    EXPECT_LT(bare.m_server.Handicap(Player), 10ms);
    for (const Server::ConnectionId id : {Babbler, Shouter, Dawdler, Newcomer})
        EXPECT_GT(bare.m_server.Handicap(id), 100ms) << id;
    bare.m_clock.Advance(10s);
    for (const Server::ConnectionId id : {Player, Babbler, Shouter, Dawdler, Newcomer})
        EXPECT_LE(bare.m_server.Handicap(id), 0ms) << id;
}

TEST(ServerTest, NoiseNeverHurtsIt)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    World world;
    for (int i = 0; i < 2000; ++i)
    {
        RawPeer peer(world);
        peer.Send(Hello{});
        for (int j = 0; j < 5; ++j)
        {
            peer.m_message.resize(1 + random() % 40);
            for (std::byte& byte : peer.m_message)
                byte = std::byte(random() % 3 ? random() % 4 : random());
            peer.m_link->Send(peer.m_message);
        }
    }
    world.AddConnected("1").m_client.CreateRoom("A", {});
    world.Run(50ms);
    EXPECT_TRUE(world.m_peers[0]->m_client.CurrentRoom());
}

namespace
{

// Hears events that are numbered across the world, and notes the room as it was then.
class Witness : public Receiver
{
public:
    explicit Witness(Client& client) : m_client(client) { client.AddReceiver(*this); }

    Client& m_client;
    std::vector<std::pair<std::string, Room>> m_heard;

private:
    void OnEvent(const RoomEvent& event) override
    {
        m_heard.emplace_back(std::get<std::string_view>(event.m_content), *m_client.CurrentRoom());
    }
};

void ActAtRandom(Peer& peer, int number, std::mt19937& random)
{
    const auto below = [&random](unsigned end) { return int(random() % end); };
    Client& client = peer.m_client;
    const std::string room(1, char('A' + below(3)));
    const Properties change = {{std::to_string(below(3)), number}};
    switch (below(16))
    {
    case 0:
        client.Connect(World::Settings());
        break;
    case 1:
        client.JoinOrCreateRoom(room, {.m_maxPlayers = 5, .m_playerTimeToLive = 1s, .m_emptyRoomTimeToLive = 100ms});
        break;
    case 2:
        client.ReconnectAndRejoin();
        break;
    case 3:
        if (below(3) == 0)
            client.LeaveRoom(below(2) == 0);
        break;
    case 4:
        if (below(5) == 0)
            client.Disconnect(DisconnectCause::DisconnectByClientLogic);
        break;
    case 5:
        client.AskForOtherHost();
        break;
    case 6:
        client.SetRoomProperties(change);
        break;
    case 7:
        client.SetPlayerProperties(change);
        break;
    case 8:
        client.SetRoomOptions({.m_isOpen = below(4) > 0});
        break;
    case 9:
        peer.m_conditions = {
            std::chrono::milliseconds(below(100)), std::chrono::milliseconds(below(50)), below(20) == 0};
        break;
    default:
        client.RaiseEvent(1, std::to_string(number), {ReceiverGroup::All});
    }
}

std::vector<std::vector<std::pair<std::string, Room>>> PlayAtRandom(unsigned seed)
{
    std::mt19937 random(seed);
    World world;
    std::vector<std::unique_ptr<Witness>> witnesses;
    for (int i = 0; i < 10; ++i)
        witnesses.push_back(std::make_unique<Witness>(world.Add(std::to_string(i)).m_client));
    for (int i = 0; i < 6000; ++i)
    {
        ActAtRandom(*world.m_peers[random() % 10], i, random);
        if (i % 3 == 0)
            world.Run(10ms);
    }
    for (const auto& peer : world.m_peers)
        peer->m_conditions = {};
    world.Run(3s);

    std::map<std::string, Room> rooms;
    std::vector<std::vector<std::pair<std::string, Room>>> heard;
    for (const auto& witness : witnesses)
    {
        if (const Room* room = witness->m_client.CurrentRoom())
        {
            EXPECT_EQ(rooms.try_emplace(room->m_name, *room).first->second, *room);
        }
        heard.push_back(std::move(witness->m_heard));
    }
    return heard;
}

} // namespace

TEST(ServerTest, AllMembersSeeTheSameRoomAtEveryEventHoweverTheyActAndConnect)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    const auto heard = PlayAtRandom(seed);
    std::map<std::string, Room> rooms;
    std::size_t shared = 0;
    for (const auto& events : heard)
        for (const auto& [event, room] : events)
        {
            const auto [entry, isNew] = rooms.try_emplace(event, room);
            shared += !isNew;
            ASSERT_EQ(entry->second, room) << event;
        }
    EXPECT_GT(shared, 100);

    // Any two heard what both heard in the same order.
    for (const auto& events : heard)
    {
        std::map<std::string, std::size_t> places;
        for (std::size_t i = 0; i < events.size(); ++i)
            EXPECT_TRUE(places.try_emplace(events[i].first, i).second) << "twice: " << events[i].first;
        for (const auto& others : heard)
        {
            std::size_t last = 0;
            for (const auto& [event, room] : others)
                if (const auto found = places.find(event); found != places.end())
                {
                    ASSERT_GE(found->second, last) << event;
                    last = found->second;
                }
        }
    }
    EXPECT_EQ(PlayAtRandom(seed), heard) << "the same seed gave another run";
}
