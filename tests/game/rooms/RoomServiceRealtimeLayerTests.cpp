#include "tests/game/rooms/support/MatchWorld.h"

using namespace Realtime;
using Game::GameMode;

namespace
{

using News = std::vector<std::string>;

RequestResult Join(MatchWorld& world, MatchPeer& peer, const char* name, bool create = false)
{
    return world.Await(peer, &IRealtimeLayer::JoinPrivateRoom, name, create, GameMode::BestOf);
}

RequestResult Rejoin(MatchWorld& world, MatchPeer& peer)
{
    return world.Await(peer, &IRealtimeLayer::ReconnectAndRejoin);
}

void Drop(MatchWorld& world, MatchPeer& peer, int milliseconds)
{
    peer.Do([](IRealtimeLayer& layer) { layer.Disconnect(ErrorCode::Timeout); });
    world.Run(milliseconds);
}

void OpenToStrangers(MatchWorld& world, MatchPeer& host, bool isOpen)
{
    host.Do(
        [isOpen](IRealtimeLayer& layer)
        {
            layer.GetRoom().SetRoomVisibility(true);
            layer.GetRoom().SetRoomOpen(isOpen);
        });
    world.Run(50);
}

// Where a peer is: room, actor number, visibility and game mode.
std::string Whereabouts(MatchPeer& peer)
{
    return peer.Do(
        [](IRealtimeLayer& layer)
        {
            const IRealtimeRoom& room = layer.GetRoom();
            return !room.InRoom() ? "nowhere"
                                  : Engine::Format(
                                        "{0} {1} {2} {3}", room.RoomName(), layer.GetLocalPlayer().m_actorNumber,
                                        room.IsVisible() ? "public" : "hidden",
                                        GameMode(layer.GetRoomProperty(RoomProperty::GameMode).value_or(-1)));
        });
}

} // namespace

TEST(RoomServiceRealtimeLayerTest, JoinsAndRejoinsByTheStateOfTheRoom)
{
    struct Case
    {
        const char* m_name;
        RequestResult (*m_join)(MatchWorld&, MatchPeer& host, MatchPeer& guest); // The host is in EUTEST.
        ErrorCode m_code;
        const char* m_whereabouts;
    };
    const Case cases[] = {
        {"a room", [](MatchWorld& world, MatchPeer&, MatchPeer& guest) { return Join(world, guest, "EUTEST"); },
         ErrorCode::None, "EUTEST 2 hidden BestOf"},
        {"a missing room", [](MatchWorld& world, MatchPeer&, MatchPeer& guest) { return Join(world, guest, "EUNONE"); },
         ErrorCode::RoomNotFound, "nowhere"},
        {"a missing room, to create",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest) { return Join(world, guest, "EUNONE", true); },
         ErrorCode::None, "EUNONE 1 hidden BestOf"},
        {"a closed room",
         [](MatchWorld& world, MatchPeer& host, MatchPeer& guest)
         {
             guest.Do([](IRealtimeLayer& layer) { layer.GetRoom().SetRoomOpen(false); }); // Does nothing.
             host.Do([](IRealtimeLayer& layer) { layer.GetRoom().SetRoomOpen(false); });
             world.Run(50);
             return Join(world, guest, "EUTEST");
         },
         ErrorCode::RoomClosed, "nowhere"},
        {"a region that nobody knows",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest) { return Join(world, guest, "QQTEST", true); },
         ErrorCode::InvalidRegion, "nowhere"},
        {"no region", [](MatchWorld& world, MatchPeer&, MatchPeer& guest) { return Join(world, guest, "E", true); },
         ErrorCode::InvalidRegion, "nowhere"},
        {"another region",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest)
         {
             guest.m_config->m_regions.push_back({"America", "US", "US"});
             return Join(world, guest, "usTEST", true);
         },
         ErrorCode::None, "usTEST 1 hidden BestOf"},
        {"without a connection",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest)
         {
             Drop(world, guest, 100);
             return Join(world, guest, "EUTEST");
         },
         ErrorCode::FailedToJoinRoom, "nowhere"},
        {"while the connection is lost",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest)
         {
             guest.m_conditions.m_isDown = true;
             return Join(world, guest, "EUTEST");
         },
         ErrorCode::Timeout, "nowhere"},
        {"after a drop",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest)
         {
             Join(world, guest, "EUTEST");
             Drop(world, guest, 20'000);
             return Rejoin(world, guest);
         },
         ErrorCode::None, "EUTEST 2 hidden BestOf"},
        {"after the place was given up",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest)
         {
             Join(world, guest, "EUTEST");
             Drop(world, guest, 60'000);
             return Rejoin(world, guest);
         },
         ErrorCode::None, "EUTEST 3 hidden BestOf"},
        {"after the room has gone",
         [](MatchWorld& world, MatchPeer& host, MatchPeer& guest)
         {
             Join(world, guest, "EUTEST");
             Drop(world, host, 0);
             Drop(world, guest, 100'000);
             return Rejoin(world, guest);
         },
         ErrorCode::None, "EUTEST 1 hidden BestOf"},
        {"after a public room has gone",
         [](MatchWorld& world, MatchPeer& host, MatchPeer& guest)
         {
             OpenToStrangers(world, host, true);
             Join(world, guest, "EUTEST");
             Drop(world, host, 0);
             Drop(world, guest, 100'000);
             return Rejoin(world, guest);
         },
         ErrorCode::None, "EUTEST 1 public BestOf"},
        {"after a public room has gone whose match had begun",
         [](MatchWorld& world, MatchPeer& host, MatchPeer& guest)
         {
             OpenToStrangers(world, host, true);
             Join(world, guest, "EUTEST");
             OpenToStrangers(world, host, false);
             Drop(world, host, 0);
             Drop(world, guest, 100'000);
             return Rejoin(world, guest);
         },
         ErrorCode::None, "EUTEST 1 hidden BestOf"},
        {"by name where a place is still held",
         [](MatchWorld& world, MatchPeer&, MatchPeer& guest)
         {
             Join(world, guest, "EUTEST");
             Drop(world, guest, 100);
             world.Await(guest, &IRealtimeLayer::Connect, Game::PlayerId(2));
             Join(world, guest, "EUNONE", true);
             world.Await(guest, &IRealtimeLayer::LeaveRoom);
             world.Await(guest, &IRealtimeLayer::Connect, Game::PlayerId(2));
             return Join(world, guest, "EUTEST");
         },
         ErrorCode::None, "EUTEST 2 hidden BestOf"}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        MatchWorld world;
        MatchPeer& host = world.AddPlaying(1);
        MatchPeer& guest = world.AddConnected(2);
        const RequestResult result = test.m_join(world, host, guest);
        EXPECT_EQ(result.m_successful, test.m_code == ErrorCode::None);
        EXPECT_EQ(Engine::EnumToText(result.m_errorCode), Engine::EnumToText(test.m_code)) << result.m_errorMessage;
        EXPECT_EQ(Whereabouts(guest), test.m_whereabouts);
    }
}

TEST(RoomServiceRealtimeLayerTest, RandomJoinsMeetInPublicRoomsOfTheirMode)
{
    MatchWorld world;
    MatchPeer& friends = world.AddConnected(1);
    EXPECT_TRUE(Join(world, friends, "", true).m_successful);
    const std::string name = Whereabouts(friends).substr(0, 8);
    EXPECT_TRUE(name.starts_with("EU"));
    EXPECT_EQ(name.find_first_not_of(friends.m_config->m_roomCharacters, 2), std::string::npos) << name;

    const std::pair<GameMode, const char*> joins[] = {
        {GameMode::BestOf, " 1 public BestOf"},
        {GameMode::Endless, " 1 public Endless"},
        {GameMode::BestOf, " 2 public BestOf"}};
    for (int id = 2; const auto& [mode, whereabouts] : joins)
    {
        MatchPeer& peer = world.AddConnected(id++);
        EXPECT_TRUE(world.Await(peer, &IRealtimeLayer::JoinRandomPublicRoom, mode).m_successful);
        EXPECT_EQ(Whereabouts(peer).substr(8), whereabouts);
    }
}

TEST(RoomServiceRealtimeLayerTest, NobodyMakesARoomWhereOthersAre)
{
    MatchWorld world;
    Join(world, world.AddConnected(1), "EUA", true);
    MatchPeer& friends = world.AddConnected(2);
    friends.m_config->m_roomCharacters = "AAAC"; // Three of four names are taken.
    friends.m_config->m_roomNameMaxCharacters = 3;
    EXPECT_TRUE(Join(world, friends, "", true).m_successful);
    EXPECT_EQ(Whereabouts(friends), "EUC 1 hidden BestOf");
}

TEST(RoomServiceRealtimeLayerTest, TheGameHearsWhyItWasDisconnected)
{
    MatchWorld world;
    MatchPeer& peer = world.AddConnected(1);
    const std::pair<ErrorCode, const char*> cases[] = {
        {ErrorCode::CloudReset, "disconnected CloudReset"},
        {ErrorCode::Timeout, "disconnected Timeout"},
        {ErrorCode::ManualDisconnection, "disconnected ManualDisconnection"},
        {ErrorCode::NoConnection, "disconnected NoConnection"},
        {ErrorCode::AuthenticationExpired, "disconnected Exception"}};
    for (const auto& [code, news] : cases)
    {
        peer.Do([code = code](IRealtimeLayer& layer) { layer.Disconnect(code); });
        world.Run(50);
        EXPECT_EQ(peer.TakeNews(), News{news});
        EXPECT_TRUE(world.Await(peer, &IRealtimeLayer::Connect, Game::PlayerId(1)).m_successful);
        peer.TakeNews();
    }

    Join(world, peer, "EUTEST", true);
    peer.TakeNews();
    world.Await(peer, &IRealtimeLayer::LeaveRoom);
    EXPECT_EQ(peer.TakeNews(), (News{"left", "disconnected None"}));
    world.Await(peer, &IRealtimeLayer::LeaveRoom); // Nothing to leave.

    peer.m_conditions.m_isDown = true;
    const RequestResult result = world.Await(peer, &IRealtimeLayer::Connect, Game::PlayerId(1));
    EXPECT_FALSE(result.m_successful);
    EXPECT_EQ(result.m_errorCode, ErrorCode::NoConnection);
}

TEST(RoomServiceRealtimeLayerTest, WhoLeavesAsItConnectsHasNoOtherReason)
{
    MatchWorld world;
    MatchPeer& peer = world.Add(1);
    const Engine::Task<RequestResult> connecting =
        peer.Do([](IRealtimeLayer& layer) { return layer.Connect(Game::PlayerId(1)); });
    while (peer.TakeNews() != News{"master"})
        world.Run(10);
    peer.Do([](IRealtimeLayer& layer) { layer.Disconnect(ErrorCode::ManualDisconnection); });
    world.Run(100);
    EXPECT_FALSE(connecting.Result().m_successful);
    EXPECT_EQ(connecting.Result().m_errorCode, ErrorCode::ManualDisconnection);
}

TEST(RoomServiceRealtimeLayerTest, PlayersShareTheirDataPropertiesAndPackets)
{
    MatchWorld world;
    MatchPeer& host = world.AddConnected(11);
    MatchPeer& guest = world.AddConnected(12);
    const auto readTime = [](IRealtimeLayer& layer) { return layer.GetRoomProperty(RoomProperty::Created); };
    EXPECT_FALSE(host.Do(readTime));
    Join(world, host, "EUTEST", true);
    EXPECT_EQ(host.TakeNews(), (News{"joined", "player 1 11 1"}));
    Join(world, guest, "EUTEST");
    world.Run(50);
    EXPECT_EQ(guest.TakeNews(), (News{"joined", "player 1 11 1", "player 1 12 2"}));
    EXPECT_EQ(host.TakeNews(), News{"player 1 12 2"});

    const std::optional<std::int64_t> created = guest.Do(readTime);
    EXPECT_GT(created.value_or(0), 1'704'067'200); // 2024.
    constexpr Property<std::string> OfAnotherType{"ts"};
    EXPECT_FALSE(guest.Do([&](IRealtimeLayer& layer) { return layer.GetRoomProperty(OfAnotherType); }));

    using Group = IRealtimeLayer::ReceiverGroup;
    for (const Group group : {Group::Others, Group::All, Group::Host})
        guest.Do([group](IRealtimeLayer& layer) { layer.SendPacket(10, std::to_string(int(group)), group); });
    guest.Do([](IRealtimeLayer& layer) { layer.CreatePlayerData("{}", Game::PlayerId(99)); });
    guest.Do([](IRealtimeLayer& layer) { layer.GetRoom().SetRoomVisibility(true); }); // Only the host can.
    world.Run(50);
    EXPECT_EQ(host.TakeNews(), (News{"packet 10 0 12", "packet 10 1 12", "packet 10 2 12", "player 3 99 2"}));
    EXPECT_EQ(guest.TakeNews(), (News{"packet 10 1 12", "player 3 99 2"}));
    EXPECT_EQ(Whereabouts(host), "EUTEST 1 hidden BestOf");

    host.Do([](IRealtimeLayer& layer) { layer.GetRoom().SetPlayerTTL(2); });
    world.Run(50);
    Drop(world, host, 100);
    EXPECT_TRUE(guest.Do([](IRealtimeLayer& layer) { return layer.GetHostPlayer().m_isLocal; }));
    EXPECT_FALSE(guest.m_layer->GetRoom().Players().front().m_isActive);
    world.Run(3000);
    EXPECT_EQ(guest.m_layer->GetRoom().PlayerCount(), 1);
    EXPECT_EQ(guest.Do(readTime), created);
}
