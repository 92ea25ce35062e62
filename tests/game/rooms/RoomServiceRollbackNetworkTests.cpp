#include "tests/game/rooms/support/MatchWorld.h"

using namespace Realtime;

namespace
{

using News = std::vector<std::string>;

const News s_timedOut = {"left", "disconnected Timeout"};

} // namespace

TEST(RoomServiceRollbackNetworkTest, RemovesWhoHoldsTheOthersUp)
{
    struct Case
    {
        const char* m_name;
        int m_players;
        int m_frozen; // By place; 0 is the host.
        int m_delay;  // Each way, for all.
        int m_leaver;
        const char* m_log; // Of the last player.
        bool m_isAsleep = false;
    };
    const Case cases[] = {
        {"a player of two", 2, 1, 100, 1, ""},
        {"a player of two on a slow network", 2, 1, 300, 0, ""},
        {"the host of two", 2, 0, 100, 0, "Host is stalling!", true},
        {"the host of two, whose device is there", 2, 0, 100, 1, "Host is stalling!"},
        {"a player of four", 4, 2, 100, 2, "Waiting for host to kick players....."},
        {"the host of four", 4, 0, 100, 0, "Host is stalling!"}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        MatchWorld world;
        for (int i = 0; i < test.m_players; ++i)
            world.AddPlaying(i + 1);
        for (const auto& peer : world.m_peers)
            peer->m_conditions.m_delay = std::chrono::milliseconds(test.m_delay);
        world.Run(2000);
        for (const auto& peer : world.m_peers)
            peer->TakeNews();
        MatchPeer& frozen = *world.m_peers[std::size_t(test.m_frozen)];
        (test.m_isAsleep ? frozen.m_isAsleep : frozen.m_isFrozen) = true;
        world.Run(6000);
        frozen.m_isAsleep = false;
        world.Run(500);

        const News departure = {Engine::Format("player 2 {0} {0}", test.m_leaver + 1)};
        for (int i = 0; i < test.m_players; ++i)
        {
            MatchPeer& peer = *world.m_peers[std::size_t(i)];
            const bool hasLeft = i == test.m_leaver;
            EXPECT_EQ(peer.TakeNews(), hasLeft ? s_timedOut : departure) << i;
            if (hasLeft || i == test.m_frozen)
                continue;
            EXPECT_GT(peer.m_session->CurrentFrameNumber(), Rollback::Frame(50)) << i;
            EXPECT_TRUE(i + 1 < test.m_players || peer.m_console->Contains(test.m_log));
        }
        EXPECT_GT(world.ExpectSameGame(), 20);
    }
}

TEST(RoomServiceRollbackNetworkTest, WhoTimesOutTooOftenLeavesForGood)
{
    MatchWorld world;
    world.AddPlaying(1).Do([](IRealtimeLayer& layer) { layer.GetRoom().SetPlayerTTL(1); }); // Then it is another actor.
    MatchPeer& peer = world.AddPlaying(2);
    const auto timeOut = [&]
    {
        peer.m_isFrozen = true;
        world.Run(5000);
        peer.m_isFrozen = false;
        const News news = peer.TakeNews();
        EXPECT_TRUE(world.Await(peer, &IRealtimeLayer::ReconnectAndRejoin).m_successful);
        world.Run(1000);
        EXPECT_TRUE(peer.m_session->IsSynced());
        peer.TakeNews();
        return news;
    };
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(timeOut(), s_timedOut);
    world.Run(60'000);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(timeOut(), s_timedOut);
    EXPECT_EQ(timeOut(), (News{"left", "disconnected ManualDisconnection"}));
    EXPECT_GT(world.ExpectSameGame(), 500);
}

TEST(RoomServiceRollbackNetworkTest, JoinersOnSlowNetworksHaveTimeToSendTheirFirstInputs)
{
    MatchWorld world;
    for (int id = 1; id <= 3; ++id)
    {
        MatchPeer& peer = world.AddConnected(id);
        peer.m_conditions.m_delay = std::chrono::milliseconds(450);
        EXPECT_TRUE(
            world.Await(peer, &IRealtimeLayer::JoinPrivateRoom, "EUTEST", true, Game::GameMode::BestOf).m_successful);
        world.Run(10'000);
    }
    for (const auto& peer : world.m_peers)
        EXPECT_EQ(std::ranges::count(peer->TakeNews(), "left"), 0);
    EXPECT_GT(world.ExpectSameGame(), 100);
}

TEST(RoomServiceRollbackNetworkTest, OnlyTheHostKicks)
{
    MatchWorld world;
    MatchPeer& host = world.AddPlaying(1);
    MatchPeer& guest = world.AddPlaying(2);
    guest.Do([&](RoomServiceRealtimeLayer& layer) { layer.KickPlayer(1, ErrorCode::Exception); });
    guest.Do([&](RoomServiceRealtimeLayer& layer)
             { layer.RoomClient().KickPlayer(1, Rooms::DisconnectCause::Exception); });
    world.Run(500);
    EXPECT_EQ(host.TakeNews(), News{"player 1 2 2"});

    host.Do([&](RoomServiceRealtimeLayer& layer) { layer.KickPlayer(2, ErrorCode::CloudReset); });
    world.Run(500);
    EXPECT_EQ(guest.TakeNews(), (News{"left", "disconnected CloudReset"}));
}

TEST(RoomServiceRollbackNetworkTest, InputsThatOnlySomeHearDontSplitTheMatch)
{
    MatchWorld world;
    for (int id = 1; id <= 3; ++id)
        world.AddPlaying(id);
    MatchPeer& cheat = *world.m_peers.back();
    for (const std::uint8_t eventCode : {0, 1})
        for (const std::int32_t target : {1, 2})
        {
            Rollback::ByteWriter input(64);
            input.Write(Rollback::MessageType::InputUpdate);
            input.Write(cheat.m_session->CurrentFrameNumber() + Rollback::Frame(5));
            input.Write(target);
            cheat.m_layer->RoomClient().RaiseEvent(eventCode, std::as_bytes(input.Written()), {{}, {target}});
            world.Run(2000);
        }
    EXPECT_GT(world.ExpectSameGame(), 50);
}

TEST(RoomServiceRollbackNetworkTest, WhoSendsInputsFarAheadIsThrownOut)
{
    for (const std::size_t place : {0U, 2U}) // The host too.
    {
        SCOPED_TRACE(place);
        MatchWorld world;
        for (int id = 1; id <= 3; ++id)
            world.AddPlaying(id);
        MatchPeer& cheat = *world.m_peers[place];
        cheat.TakeNews();
        for (int i = 1; i <= 200; ++i)
        {
            Rollback::ByteWriter input(64);
            input.Write(Rollback::MessageType::InputUpdate);
            input.Write(cheat.m_session->CurrentFrameNumber() + Rollback::Frame(i));
            input.Write(i);
            cheat.m_layer->RoomClient().RaiseEvent(0, std::as_bytes(input.Written()));
        }
        world.Run(5000);
        const News news = cheat.TakeNews();
        EXPECT_EQ(std::ranges::count(news, "disconnected Exception"), 1);
        EXPECT_EQ(
            std::ranges::count(world.m_peers[1]->m_layer->GetRoom().Players(), true, &RealtimePlayer::m_isActive), 2);
        EXPECT_GT(world.m_peers[1]->m_session->CurrentFrameNumber(), Rollback::Frame(60));
        EXPECT_GT(world.ExpectSameGame(), 50);
    }
}

TEST(RoomServiceRollbackNetworkTest, OnlyEqualVersionsPlay)
{
    const std::pair<const char*, const char*> cases[] = {
        {"1.1.0", "disconnected RoomVersionOutdated"}, {"0.9.9", "disconnected ClientVersionOutdated"}};
    for (const auto& [version, news] : cases)
    {
        SCOPED_TRACE(version);
        MatchWorld world;
        MatchPeer& host = world.AddPlaying(1);
        MatchPeer& guest = world.AddConnected(2);
        guest.m_config->m_version = version;
        guest.Do([](IRealtimeLayer& layer) { layer.CreatePlayerData("{}", Game::PlayerId(2)); });
        world.Await(guest, &IRealtimeLayer::JoinPrivateRoom, "EUTEST", false, Game::GameMode::BestOf);
        world.Run(1000);
        EXPECT_EQ(guest.TakeNews().back(), news);
        EXPECT_FALSE(guest.m_session->IsSynced());
        EXPECT_TRUE(host.m_session->IsSynced());
    }
}
