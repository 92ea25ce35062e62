#include "tests/game/rooms/support/MatchWorld.h"

using namespace Realtime;

namespace
{

using News = std::vector<std::string>;

const News s_timedOut = {"left", "disconnected Timeout"};

// Of a host who throws nobody out.
class LenientLink : public Rooms::Link
{
public:
    explicit LenientLink(std::unique_ptr<Rooms::Link> link) : m_link(std::move(link)) {}

    void Send(std::span<const std::byte> message) override
    {
        const std::optional<Rooms::Request> request = Rooms::DecodeRequest(message);
        if (!request || !std::holds_alternative<Rooms::PlayerKick>(*request))
            m_link->Send(message);
    }
    bool Receive(Rooms::Bytes& message) override { return m_link->Receive(message); }
    Rooms::LinkState State() const override { return m_link->State(); }

private:
    std::unique_ptr<Rooms::Link> m_link;
};

// Networks that fail for a moment now and then. All in milliseconds.
struct Failures
{
    int m_timeBetween = 0; // On average.
    int m_shortest = 0;
    int m_longest = 0;
};

std::int64_t Between(std::int64_t least, std::int64_t most, std::mt19937& random)
{
    return std::uniform_int_distribution<std::int64_t>(least, most)(random);
}

void RunWithFailures(MatchWorld& world, int milliseconds, const Failures& failures, std::mt19937& random)
{
    const auto timeUntilNext = [&] { return Between(0, 2 * failures.m_timeBetween, random); };
    std::vector<std::int64_t> changes;
    for (std::size_t i = 0; i < world.m_peers.size(); ++i)
        changes.push_back(failures.m_timeBetween > 0 ? timeUntilNext() : milliseconds);
    for (int now = 0; now < milliseconds; now += 10)
    {
        for (std::size_t i = 0; i < changes.size(); ++i)
            if (bool& isDown = world.m_peers[i]->m_conditions.m_isDown; now >= changes[i])
            {
                isDown = !isDown;
                changes[i] += isDown ? Between(failures.m_shortest, failures.m_longest, random) : timeUntilNext();
            }
        world.Run(10);
    }
}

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
        {"the host of two", 2, 0, 100, 0, "Who is there?", true},
        {"the host of two, whose device is there", 2, 0, 100, 1, "Host is stalling!"},
        {"a player of four", 4, 2, 100, 2, "Waiting for host to kick players....."},
        {"a player of four on slow networks", 4, 2, 300, 2, "Waiting for host to kick players....."},
        {"the host of four", 4, 0, 100, 0, "Host is stalling!"}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        MatchWorld::PlayTwice(
            [&](MatchWorld& world)
            {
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
                EXPECT_EQ(world.m_peers[0]->m_session->Network().IsMasterClient(), test.m_leaver != 0);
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
            });
    }
}

TEST(RoomServiceRollbackNetworkTest, NobodySlowsTheOthersDownByBeingLateAgainAndAgain)
{
    for (const std::size_t place : {0U, 2U}) // The host too.
    {
        SCOPED_TRACE(place);
        MatchWorld::PlayTwice(
            [&](MatchWorld& world)
            {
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
                EXPECT_GT(other.m_session->CurrentFrameNumber(), before + Rollback::Frame(16'000 / 96));
                EXPECT_GT(world.ExpectSameGame(), 160);
            });
    }
}

TEST(RoomServiceRollbackNetworkTest, NobodyWaitsForEverForAHostWhoThrowsNobodyOut)
{
    struct Case
    {
        int m_moves;       // Milliseconds, now and then.
        bool m_hasVisitor; // Who comes and goes.
    };
    for (const auto& [moves, hasVisitor] : {Case{0, false}, Case{200, false}, Case{0, true}})
    {
        SCOPED_TRACE(Engine::Format("{0} {1}", moves, hasVisitor));
        MatchWorld world;
        const Rooms::Connector connect = [&](const std::string&)
        { return std::make_unique<LenientLink>(world.m_europe.Open()); };
        world.m_peers.push_back(std::make_unique<MatchPeer>(1, connect, world.m_clock));
        MatchPeer& host = *world.m_peers.front();
        EXPECT_TRUE(world.Await(host, &IRealtimeLayer::Connect, Game::PlayerId(1)).m_successful);
        EXPECT_TRUE(
            world.Await(host, &IRealtimeLayer::JoinPrivateRoom, "EUTEST", true, Game::GameMode::BestOf).m_successful);
        for (int id = 2; id <= 4; ++id)
            world.AddPlaying(id);
        MatchPeer& visitor = world.AddConnected(5);
        for (const auto& peer : world.m_peers)
            peer->TakeNews();

        MatchPeer& late = *world.m_peers[1];
        for (int i = 0; i < 5; ++i)
        {
            late.m_isFrozen = true;
            for (int second = 0; second < 5; ++second)
            {
                if (hasVisitor)
                    world.Await(visitor, &IRealtimeLayer::JoinPrivateRoom, world.m_room, false, Game::GameMode::BestOf);
                world.Run(100);
                visitor.Do([](IRealtimeLayer& layer) { layer.LeaveRoom().Forget(); });
                world.Run(900);
            }
            late.m_isFrozen = false;
            world.Run(moves);
        }
        for (const std::size_t honest : {2U, 3U})
        {
            const News news = world.m_peers[honest]->TakeNews();
            EXPECT_EQ(std::ranges::count(news, "disconnected ManualDisconnection"), 1) << honest; // As if thrown out.
        }
    }
}

TEST(RoomServiceRollbackNetworkTest, NobodyWaitsForEverToBeLetIn)
{
    MatchWorld::PlayTwice(
        [](MatchWorld& world)
        {
            world.AddPlaying(1).m_isFrozen = true;
            MatchPeer& joiner = world.AddConnected(2);
            world.Await(joiner, &IRealtimeLayer::JoinPrivateRoom, world.m_room, false, Game::GameMode::BestOf);
            world.Run(14'000);
            EXPECT_TRUE(joiner.m_layer->HasJoinedRoom());
            world.Run(2000);
            EXPECT_FALSE(joiner.m_layer->HasJoinedRoom());
        });
}

TEST(RoomServiceRollbackNetworkTest, WhomAHostGreetsBeforeTheyGoPlaysOn)
{
    MatchWorld::PlayTwice(
        [](MatchWorld& world)
        {
            MatchPeer& host = world.AddPlaying(1);
            host.m_isFrozen = true;
            MatchPeer& joiner = world.AddConnected(2);
            world.Await(joiner, &IRealtimeLayer::JoinPrivateRoom, world.m_room, false, Game::GameMode::BestOf);
            world.Run(500);
            host.m_isAsleep = true;
            world.Run(4000);
            EXPECT_TRUE(joiner.m_session->IsSynced());
        });
}

// Whoever is there plays on, however many went away before.
TEST(RoomServiceRollbackNetworkTest, SeveralMayGoAwayAtNearlyTheSameTime)
{
    struct Case
    {
        const char* m_name;
        int m_players;
        std::vector<std::size_t> m_leavers;      // By place, in their order. 0 is the host.
        int m_between;                           // Milliseconds.
        std::optional<std::size_t> m_returner{}; // Comes back from an earlier absence just then.
    };
    const Case cases[] = {
        {"the host a moment later", 3, {1, 0}, 900},
        {"the host first", 3, {0, 1}, 900},
        {"two guests", 4, {1, 2}, 900},
        {"all but one", 4, {2, 1, 0}, 500},
        {"all but two, one after another", 8, {0, 1, 2, 3, 4, 5}, 2000},
        {"the host, whom somebody comes back to", 2, {0}, 0, 1},
        {"the host and a guest, to whom somebody comes back", 3, {1, 0}, 500, 2}};
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        MatchWorld::PlayTwice(
            [&](MatchWorld& world)
            {
                for (int id = 1; id <= test.m_players; ++id)
                    world.AddPlaying(id);
                if (test.m_returner)
                    MatchWorld::Do(
                        *world.m_peers[*test.m_returner],
                        [](IRealtimeLayer& layer) { layer.Disconnect(ErrorCode::Timeout); });
                world.Run(3000);
                for (const std::size_t leaver : test.m_leavers)
                {
                    world.m_peers[leaver]->m_isAsleep = true;
                    world.Run(test.m_between);
                }
                if (test.m_returner)
                    EXPECT_TRUE(world.Await(*world.m_peers[*test.m_returner], &IRealtimeLayer::ReconnectAndRejoin)
                                    .m_successful);
                world.Run(5000);
                for (std::size_t i = 0; i < world.m_peers.size(); ++i)
                    if (const MatchPeer& peer = *world.m_peers[i]; !peer.m_isAsleep)
                    {
                        const Rollback::Frame before = peer.m_session->CurrentFrameNumber();
                        world.Run(1000);
                        EXPECT_GT(peer.m_session->CurrentFrameNumber(), before + Rollback::Frame(5)) << i;
                        EXPECT_TRUE(test.m_returner || !peer.m_console->Contains("EndSession")) << i;
                    }
            });
    }
}

// Who plays on neither waits for long nor takes themselves for the late one, and the other keeps their place.
TEST(RoomServiceRollbackNetworkTest, OneOfTwoMayGoAwayAgainAndAgain)
{
    for (const int delay : {50, 250, 400}) // Each way, of who plays on.
        for (const std::size_t stayer : {0U, 1U})
        {
            SCOPED_TRACE(Engine::Format("{0} {1}", delay, stayer));
            MatchWorld world;
            world.AddPlaying(1);
            world.AddPlaying(2);
            MatchPeer& peer = *world.m_peers[stayer];
            MatchPeer& other = *world.m_peers[1 - stayer];
            peer.m_conditions.m_delay = std::chrono::milliseconds(delay);
            world.Run(2000);
            for (int i = 0; i < 5; ++i)
            {
                peer.TakeNews();
                const Rollback::Frame before = peer.m_session->CurrentFrameNumber();
                other.m_isAsleep = true;
                world.Run(10'000);
                EXPECT_GT(peer.m_session->CurrentFrameNumber(), before + Rollback::Frame(80));
                other.m_isAsleep = false;
                world.Run(500);
                EXPECT_EQ(other.TakeNews().back(), "disconnected Timeout");
                EXPECT_TRUE(world.Await(other, &IRealtimeLayer::ReconnectAndRejoin).m_successful);
                world.Run(3000);
                EXPECT_TRUE(other.m_session->IsSynced());
                const int leaver = int(2 - stayer);
                EXPECT_EQ(
                    peer.TakeNews(),
                    (News{Engine::Format("player 2 {0} {0}", leaver), Engine::Format("player 1 {0} {0}", leaver)}));
            }
            EXPECT_GT(world.ExpectSameGame(), 500);
        }
}

TEST(RoomServiceRollbackNetworkTest, AllMayBeAwayAtOnce)
{
    MatchWorld::PlayTwice(
        [&](MatchWorld& world)
        {
            for (int id = 1; id <= 4; ++id)
                world.AddPlaying(id);
            for (const auto& peer : world.m_peers)
            {
                peer->TakeNews();
                peer->m_isAsleep = true;
                world.Run(600);
            }
            world.Run(6000);
            for (const auto& peer : std::views::reverse(world.m_peers))
            {
                peer->m_isAsleep = false;
                world.Run(200);
            }
            world.Run(3000);
            for (const auto& peer : world.m_peers)
                EXPECT_EQ(peer->TakeNews(), News());
            EXPECT_GT(world.ExpectSameGame(), 50);
        });
}

// ROOM_MINUTES says how long they play.
TEST(RoomServiceRollbackNetworkTest, BadConnectionsStayTogether)
{
    struct Case
    {
        const char* m_name;
        int m_delays[2]; // Each way. Every player has one in between, for good.
        int m_jitters[2];
        int m_losses;
        Failures m_failures;
    };
    const Case cases[] = {
        {"mobile", {80, 150}, {30, 80}, 0, {10'000, 500, 500}},
        {"weak", {80, 150}, {30, 80}, 0, {15'000, 300, 1500}},
        {"with losses", {150, 150}, {100, 100}, 3, {}}};
    constexpr int Round = 2;
    const char* minutes = std::getenv("ROOM_MINUTES");
    const int rounds = minutes ? std::atoi(minutes) / Round : 2;
    for (const auto& [name, delays, jitters, losses, failures] : cases)
    {
        std::mt19937 random(4);
        for (int round = 0; round < rounds; ++round)
        {
            MatchWorld world;
            for (int id = 1; id <= 3; ++id)
                world.AddPlaying(id).m_conditions = {
                    std::chrono::milliseconds(Between(delays[0], delays[1], random)),
                    std::chrono::milliseconds(Between(jitters[0], jitters[1], random)), losses};
            for (const auto& peer : world.m_peers)
                peer->TakeNews();
            RunWithFailures(world, Round * 60'000, failures, random);
            for (const auto& peer : world.m_peers)
                EXPECT_EQ(peer->TakeNews(), News()) << name << ", round " << round;
        }
    }
}

TEST(RoomServiceRollbackNetworkTest, WhoIsLateNowAndThenStays)
{
    struct Case
    {
        const char* m_name;
        std::vector<std::size_t> m_late; // By place, all at once.
        int m_time;
        int m_timeBetween;
    };
    const Case cases[] = {
        {"one of them", {2}, 1800, 2000}, {"all but the host, whose own network may have failed", {1, 2}, 1900, 100}};
    for (const auto& [name, late, time, timeBetween] : cases)
    {
        SCOPED_TRACE(name);
        MatchWorld world;
        for (int id = 1; id <= 3; ++id)
            world.AddPlaying(id);
        for (const auto& peer : world.m_peers)
            peer->TakeNews();
        for (int i = 0; i < 30; ++i)
            for (const bool isDown : {true, false})
            {
                for (const std::size_t place : late)
                    world.m_peers[place]->m_conditions.m_isDown = isDown;
                world.Run(isDown ? time : timeBetween);
            }
        for (const auto& peer : world.m_peers)
            EXPECT_EQ(peer->TakeNews(), News());
    }
}

TEST(RoomServiceRollbackNetworkTest, AHostOfTwoMayStandStillForAMomentNowAndThen)
{
    MatchWorld world;
    MatchPeer& host = world.AddPlaying(1);
    MatchPeer& guest = world.AddPlaying(2);
    for (int i = 0; i < 5; ++i)
        for (const bool isFrozen : {true, false})
        {
            host.m_isFrozen = isFrozen;
            world.Run(isFrozen ? 3000 : 20'000);
        }
    EXPECT_EQ(guest.TakeNews(), News());
}

TEST(RoomServiceRollbackNetworkTest, WhoPlaysOnStaysThoughTwoHostsInARowStandStill)
{
    MatchWorld world;
    for (int id = 1; id <= 5; ++id)
        world.AddPlaying(id);
    for (const auto& peer : world.m_peers)
        peer->TakeNews();
    world.m_peers[0]->m_isFrozen = world.m_peers[1]->m_isFrozen = true;
    world.Run(8000);
    for (const std::size_t honest : {2U, 3U, 4U})
        for (const std::string& news : world.m_peers[honest]->TakeNews())
            EXPECT_FALSE(news.starts_with("disconnected")) << honest;
}

// On slow networks, where each of them costs more time.
TEST(RoomServiceRollbackNetworkTest, WhoPlaysOnStaysThoughAllOthersGoOneAfterTheOther)
{
    MatchWorld world;
    for (int id = 1; id <= 8; ++id)
        world.AddPlaying(id).m_conditions = {std::chrono::milliseconds(150)};
    world.Run(3000);
    for (const auto& peer : world.m_peers)
        peer->TakeNews();
    for (std::size_t late = 2; late < 8; ++late)
    {
        world.m_peers[late]->m_isFrozen = true;
        world.Run(2300);
    }
    for (const std::size_t honest : {0U, 1U})
        for (const std::string& news : world.m_peers[honest]->TakeNews())
            EXPECT_FALSE(news.starts_with("disconnected")) << honest;
}

TEST(RoomServiceRollbackNetworkTest, OfTwoWhoAreLateOnlyWhoHasTimedOutBeforeIsLeftOut)
{
    MatchWorld world;
    for (int id = 1; id <= 4; ++id)
        world.AddPlaying(id);
    MatchPeer& known = *world.m_peers[2];
    MatchPeer& other = *world.m_peers[3];
    known.m_isFrozen = true;
    world.Run(5000);
    known.m_isFrozen = false;
    EXPECT_TRUE(world.Await(known, &IRealtimeLayer::ReconnectAndRejoin).m_successful);
    world.Run(10'000);
    EXPECT_TRUE(known.m_session->IsSynced());
    known.TakeNews();
    other.TakeNews();

    known.m_isFrozen = other.m_isFrozen = true;
    world.Run(2300);
    known.m_isFrozen = other.m_isFrozen = false;
    world.Run(3000);
    EXPECT_EQ(known.TakeNews(), s_timedOut);
    EXPECT_EQ(other.TakeNews(), News{"player 2 3 3"});
}

TEST(RoomServiceRollbackNetworkTest, WhoTimesOutTooOftenLeavesForGood)
{
    MatchWorld::PlayTwice(
        [](MatchWorld& world)
        {
            world.AddPlaying(1).Do([](IRealtimeLayer& layer)
                                   { layer.GetRoom().SetPlayerTTL(1); }); // Then it is another actor.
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
            EXPECT_EQ(timeOut(), s_timedOut); // They begin anew.
            EXPECT_GT(world.ExpectSameGame(), 500);
        });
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
        MatchWorld::PlayTwice(
            [&](MatchWorld& world)
            {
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
                    std::ranges::count(
                        world.m_peers[1]->m_layer->GetRoom().Players(), true, &RealtimePlayer::m_isActive),
                    2);
                EXPECT_GT(world.m_peers[1]->m_session->CurrentFrameNumber(), Rollback::Frame(60));
                EXPECT_GT(world.ExpectSameGame(), 50);
            });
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
        MatchWorld::PlayTwice(
            [&](MatchWorld& world)
            {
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
            });
    }
}

TEST(RoomServiceRollbackNetworkTest, AHostWhoKeepsLeaversInTheMatchIsReplaced)
{
    MatchWorld::PlayTwice(
        [&](MatchWorld& world)
        {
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
        });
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

// Those who come back first begin the room anew, and know less.
TEST(RoomServiceRollbackNetworkTest, AMatchGoesOnFromWhoeverHasPlayedItTheLongest)
{
    MatchWorld::PlayTwice(
        [](MatchWorld& world)
        {
            const auto leave = [](MatchPeer& peer)
            { peer.Do([](IRealtimeLayer& layer) { layer.Disconnect(ErrorCode::Timeout); }); };
            const auto comeBack = [&world](MatchPeer& peer)
            {
                EXPECT_TRUE(world.Await(peer, &IRealtimeLayer::ReconnectAndRejoin).m_successful);
                world.Run(1000);
                EXPECT_TRUE(peer.m_session->IsSynced());
            };
            for (int id = 1; id <= 3; ++id)
                world.AddPlaying(id);
            MatchPeer& longest = *world.m_peers[1];
            for (const std::size_t i : {0U, 2U})
                leave(*world.m_peers[i]);
            world.Run(20'000);
            const Rollback::Frame last = longest.m_session->CurrentFrameNumber();
            leave(longest);
            world.Run(70'000); // The room is gone.

            for (const std::size_t i : {0U, 2U, 1U})
                comeBack(*world.m_peers[i]);
            EXPECT_GT(longest.m_session->CurrentFrameNumber(), last);
            for (const auto& peer : world.m_peers)
                peer->m_states.clear();
            for (const std::size_t i : {0U, 2U})
                comeBack(*world.m_peers[i]);
            world.Run(3000);
            EXPECT_GT(world.ExpectSameGame(), 20);
            for (const auto& peer : world.m_peers)
                EXPECT_GT(peer->m_session->CurrentFrameNumber(), last + Rollback::Frame(40));
        });
}

// Somebody could say so each time.
TEST(RoomServiceRollbackNetworkTest, AHostMakesWayOnceForWhoeverKnowsMore)
{
    MatchWorld world;
    MatchPeer& host = world.AddPlaying(1);
    MatchPeer& other = world.AddPlaying(2);
    const auto makeWay = [&]
    {
        host.Do([&](IRealtimeLayer&) { host.m_session->Network().OnPlayerKnowsMore("2"); });
        world.Run(1000);
    };
    makeWay();
    EXPECT_EQ(host.TakeNews().back(), "disconnected KnowsLess");
    EXPECT_TRUE(world.Await(host, &IRealtimeLayer::ReconnectAndRejoin).m_successful);
    other.Do([](IRealtimeLayer& layer) { layer.Disconnect(ErrorCode::Timeout); });
    world.Run(3000);
    EXPECT_TRUE(world.Await(other, &IRealtimeLayer::ReconnectAndRejoin).m_successful);
    EXPECT_TRUE(host.m_session->Network().IsMasterClient());
    makeWay();
    EXPECT_TRUE(host.m_layer->HasJoinedRoom());
}

TEST(RoomServiceRollbackNetworkTest, NothingOfARoomCountsInTheNextOne)
{
    MatchWorld world;
    MatchPeer& stubborn = world.AddPlaying(1);
    MatchPeer& peer = world.AddPlaying(2);
    stubborn.m_isFrozen = true; // But their device is there, so that the role of host stays with them.
    world.Run(6000);
    EXPECT_EQ(peer.TakeNews(), s_timedOut);

    const auto enter = [&world](MatchPeer& player, const char* room)
    {
        world.Await(player, &IRealtimeLayer::Connect, player.m_layer->GetLocalPlayer().m_id);
        EXPECT_TRUE(
            world.Await(player, &IRealtimeLayer::JoinPrivateRoom, room, true, Game::GameMode::BestOf).m_successful);
        world.Run(1000);
        EXPECT_TRUE(player.m_session->IsSynced());
        player.TakeNews();
    };
    MatchPeer& host = world.Add(3);
    enter(host, "EUNEXT");
    enter(peer, "EUNEXT");
    host.m_isAsleep = true;
    world.Run(4000);
    EXPECT_EQ(peer.TakeNews(), News{"player 2 3 1"}); // They ask for the role of host, as if for the first time.

    peer.Do([](IRealtimeLayer& layer) { layer.LeaveRoom().Forget(); });
    world.Run(500);
    enter(peer, "EULAST");
    EXPECT_LT(peer.m_session->CurrentFrameNumber(), Rollback::Frame(20));
}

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
