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

TEST(RoomServiceRollbackNetworkTest, NobodySlowsTheOthersDownByBeingLateAgainAndAgain)
{
    for (const std::size_t place : {0U, 2U}) // The host too.
    {
        SCOPED_TRACE(place);
        MatchWorld world;
        for (int id = 1; id <= 3; ++id)
            world.AddPlaying(id);
        const MatchPeer& other = *world.m_peers[1];
        const Rollback::Frame before = other.m_session->CurrentFrameNumber();
        for (int i = 0; i < 10; ++i)
        {
            world.m_peers[place]->m_conditions.m_isDown = true;
            world.Run(1900);
            world.m_peers[place]->m_conditions.m_isDown = false;
            world.Run(100);
        }
        EXPECT_GT(other.m_session->CurrentFrameNumber(), before + Rollback::Frame(18'000 / 96));
        EXPECT_GT(world.ExpectSameGame(), 180);
    }
}

TEST(RoomServiceRollbackNetworkTest, BadConnectionsStayTogether)
{
    MatchWorld world;
    for (int id = 1; id <= 3; ++id)
        world.AddPlaying(id).m_conditions = {std::chrono::milliseconds(150), std::chrono::milliseconds(100), 3};
    for (const auto& peer : world.m_peers)
        peer->TakeNews();
    world.Run(120'000);
    for (const auto& peer : world.m_peers)
        EXPECT_EQ(peer->TakeNews(), News());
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
    MatchPeer& other = world.AddPlaying(3);
    world.Run(500);
    host.TakeNews();
    guest.Do([&](RoomServiceRealtimeLayer& layer) { layer.KickPlayer(1, ErrorCode::Exception); });
    guest.Do([&](RoomServiceRealtimeLayer& layer)
             { layer.RoomClient().KickPlayer(1, Rooms::DisconnectCause::Exception); });
    world.Run(500);
    EXPECT_EQ(host.TakeNews(), News());

    guest.TakeNews();
    other.TakeNews();
    host.Do([&](RoomServiceRealtimeLayer& layer) { layer.KickPlayer(3, ErrorCode::ClientVersionOutdated); });
    host.Do([&](RoomServiceRealtimeLayer& layer) { layer.KickPlayer(2, ErrorCode::CloudReset); });
    world.Run(500);
    EXPECT_EQ(other.TakeNews(), (News{"left", "disconnected ClientVersionOutdated"}));
    EXPECT_EQ(guest.TakeNews().back(), "disconnected ManualDisconnection"); // The other is the game's own to say.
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
        EXPECT_FALSE(cheat.m_layer->HasJoinedRoom());
        EXPECT_EQ(
            std::ranges::count(world.m_peers[1]->m_layer->GetRoom().Players(), true, &RealtimePlayer::m_isActive), 2);
        EXPECT_GT(world.m_peers[1]->m_session->CurrentFrameNumber(), Rollback::Frame(60));
        EXPECT_GT(world.ExpectSameGame(), 50);
    }
}

// They hear it from the host, and play on. Afterwards somebody new can still join, and somebody leave.
TEST(RoomServiceRollbackNetworkTest, NoWordOfAFalseHostStopsTheMatch)
{
    using Rollback::Frame;
    using Rollback::MessageType;
    struct Case
    {
        const char* m_name;
        std::function<void(MatchPeer& host, Rollback::ByteWriter& message)> m_write;
        bool m_isThrownOut = true;
    };
    const auto decide = [](MessageType type)
    {
        return [type](MatchPeer& host, Rollback::ByteWriter& message)
        {
            message.Write(type);
            if (type == MessageType::PlayerEvent)
                message.Write(std::uint8_t(1));
            message.Write(host.m_session->CurrentFrameNumber() + Frame(100));
            if (type == MessageType::PlayerEvent)
                Rollback::PlayerChange{Rollback::PlayerEvent::Remove, {"2", {}}}.Serialise(message);
            else
                message.Write(std::uint16_t(0));
        };
    };
    const Case cases[] = {
        {"the match begins in an hour",
         [](MatchPeer& host, Rollback::ByteWriter& message)
         {
             message.Write(MessageType::FramePacingSync);
             message.Write(std::int64_t(0));
             message.Write(host.m_layer->RoomClient().ServerTime() + 3'600'000);
         },
         false},
        {"a player leaves in ten seconds", decide(MessageType::PlayerEvent)},
        {"something happens in ten seconds", decide(MessageType::HostEvent)}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        MatchWorld world;
        for (int id = 1; id <= 4; ++id)
            world.AddPlaying(id);
        MatchPeer& host = *world.m_peers[0];
        MatchPeer& guest = *world.m_peers[1];
        Rollback::ByteWriter message(64);
        test.m_write(host, message);
        host.m_layer->RoomClient().RaiseEvent(0, std::as_bytes(message.Written()));

        const Frame before = guest.m_session->CurrentFrameNumber();
        world.Run(3000);
        EXPECT_EQ(!host.m_layer->HasJoinedRoom(), test.m_isThrownOut);
        if (!test.m_isThrownOut)
            host.Do([](IRealtimeLayer& layer) { layer.LeaveRoom().Forget(); });
        world.AddPlaying(5);
        world.Run(5000);
        EXPECT_GT(guest.m_session->CurrentFrameNumber(), before + Frame(80));
        for (std::size_t i = 1; i < world.m_peers.size(); ++i)
        {
            const auto& slots = world.m_peers[i]->m_session->NewestFrame()->m_playerSlots;
            EXPECT_EQ(slots.Count(), 4);
            EXPECT_GE(slots.IndexOf("2"), 0);
        }
        EXPECT_GT(world.ExpectSameGame(), 80);
    }
}

TEST(RoomServiceRollbackNetworkTest, AHostWhoKeepsLeaversInTheMatchIsReplaced)
{
    MatchWorld world;
    for (int id = 1; id <= 4; ++id)
        world.AddPlaying(id);
    MatchPeer& host = *world.m_peers[0];
    MatchPeer& guest = *world.m_peers[1];
    host.m_isFrozen = true;
    world.m_peers[3]->Do([](IRealtimeLayer& layer) { layer.LeaveRoom().Forget(); });
    world.Run(100);
    host.m_session->Host().Reset(); // It forgets that it has to take them out.
    host.m_isFrozen = false;
    const Rollback::Frame before = guest.m_session->CurrentFrameNumber();
    world.Run(10'000);
    EXPECT_GT(guest.m_session->CurrentFrameNumber(), before + Rollback::Frame(50));
    EXPECT_EQ(guest.m_session->NewestFrame()->m_playerSlots.IndexOf("4"), -1);
    EXPECT_GT(world.ExpectSameGame(), 80);
}

class OtherWayTest : public testing::TestWithParam<int>
{
};

TEST_P(OtherWayTest, WhoseMatchGoesAnotherWayLeavesAndJoinsItAnew)
{
    using Rollback::MessageType;
    MatchWorld world;
    for (int id = 1; id <= GetParam(); ++id)
        world.AddPlaying(id);
    MatchPeer& host = *world.m_peers[0];
    MatchPeer& joiner = world.AddConnected(4);
    joiner.m_conditions.m_delay = std::chrono::milliseconds(100);
    const Engine::Task<RequestResult> joining =
        joiner.Do([](IRealtimeLayer& layer) { return layer.JoinPrivateRoom("EUTEST", false, Game::GameMode::BestOf); });
    while (host.m_layer->GetRoom().PlayerCount() < GetParam() + 1)
        world.Run(10);

    // The host hands out a false state before the true one.
    Rollback::ByteWriter message(65535);
    message.Write(MessageType::SyncFullGameState);
    host.m_application.Do([&] { host.m_session->WriteSessionSyncData(message); });
    std::vector<std::uint8_t> state(message.Written().begin(), message.Written().end());
    constexpr std::size_t InsideTheOldestState = 12;
    state[InsideTheOldestState] ^= 1;
    host.m_layer->RoomClient().RaiseEvent(1, std::as_bytes(std::span(state)), {{}, {4}});
    // Nobody else believes that they are wrong because somebody says so.
    for (int i = 0; i < 80; ++i)
    {
        Rollback::ByteWriter hash(64);
        hash.Write(MessageType::StateHash);
        hash.Write(Rollback::Frame(32 * (i / 10)));
        hash.Write(std::uint64_t(i));
        host.m_layer->RoomClient().RaiseEvent(0, std::as_bytes(hash.Written()));
        world.Run(100);
    }
    ASSERT_TRUE(joining.IsComplete());
    EXPECT_EQ(joiner.TakeNews().back(), "disconnected StateHashMismatch");
    joiner.m_states.clear();

    EXPECT_TRUE(world.Await(joiner, &IRealtimeLayer::ReconnectAndRejoin).m_successful);
    world.Run(10'000);
    for (const auto& peer : world.m_peers)
        EXPECT_TRUE(peer->m_session->IsSynced());
    EXPECT_GT(joiner.m_states.size(), 50U);
    EXPECT_GT(world.ExpectSameGame(), 100);
}

INSTANTIATE_TEST_SUITE_P(AmongMostAndAloneWithTheHost, OtherWayTest, testing::Values(3, 1));

// Each of them would be another user, but the same player.
TEST(RoomServiceRollbackNetworkTest, NobodyPlaysUnderAnothersId)
{
    for (const char* id : {"01", "+1", "-1", "1 ", "", "someone"})
    {
        SCOPED_TRACE(id);
        MatchWorld world;
        MatchPeer& host = world.AddPlaying(1);
        MatchPeer& cheat = world.Add(2);
        cheat.m_layer->RoomClient().SetUserId(id);
        cheat.m_layer->RoomClient().Connect({"match", "", {{"EU", "eu"}}, "EU", {}});
        world.Run(500);
        world.Await(cheat, &IRealtimeLayer::JoinPrivateRoom, "EUTEST", false, Game::GameMode::BestOf);
        world.Run(1000);
        EXPECT_EQ(cheat.TakeNews().back(), "disconnected InvalidAuthentication");
        EXPECT_EQ(host.m_session->NewestFrame()->m_playerSlots.Count(), 1);
    }
}

TEST(RoomServiceRollbackNetworkTest, OnlyEqualVersionsAndRulesPlay)
{
    struct Case
    {
        const char* m_version;
        const char* m_rules;
        const char* m_news;
    };
    const Case cases[] = {
        {"1.1.0", "", "disconnected RoomVersionOutdated"},
        {"0.9.9", "", "disconnected ClientVersionOutdated"},
        {"1.0.0", "others", "disconnected OtherRules"}};
    for (const auto& [version, rules, news] : cases)
    {
        SCOPED_TRACE(news);
        MatchWorld world;
        MatchPeer& host = world.AddPlaying(1);
        MatchPeer& guest = world.AddConnected(2);
        guest.m_config->m_version = version;
        guest.m_config->m_matchRules = rules;
        guest.Do([](IRealtimeLayer& layer) { layer.CreatePlayerData("{}", Game::PlayerId(2)); });
        world.Await(guest, &IRealtimeLayer::JoinPrivateRoom, "EUTEST", false, Game::GameMode::BestOf);
        world.Run(1000);
        EXPECT_EQ(guest.TakeNews().back(), news);
        EXPECT_FALSE(guest.m_session->IsSynced());
        EXPECT_TRUE(host.m_session->IsSynced());
    }
}
