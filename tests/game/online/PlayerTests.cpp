#include "game/customization/VisualDataManager.h"
#include "game/online/LatencyTracker.h"
#include "game/online/RIROPlayerManager.h"
#include "tests/game/online/support/OnlineGame.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;
using PlayerEvent = RIROPlayerEvent::PlayerEvent;

namespace
{

class PlayerTest : public testing::Test
{
protected:
    // What a player tells, with the id that they give. The room knows the second one as 200.
    void Tell(PlayerEvent type, const std::string& json, int actorNumber = 2, std::int64_t id = 200)
    {
        const Rooms::Properties properties = {{"RIROPlayer", json}};
        m_game.m_layer->m_callbacks->OnPlayerDataChanged(type, PlayerId(id), {actorNumber, properties, nullptr});
    }

    LoneGame m_game;
    RIROPlayerManager& m_players = *RIROPlayerManager::Instance();
};

TEST_F(PlayerTest, NamesFitTheScreen)
{
    constexpr std::size_t Limit = 8;
    const std::string face = "\U0001F600"; // Two characters by the limit's count.
    const auto letters = [](std::size_t count) { return std::string(count, 'x'); };
    const std::vector<std::pair<std::string, std::string>> cases = {
        {" Ann \t", "Ann"},
        {"", "123"},
        {"\t\u3000\n", "123"},
        {letters(Limit + 4), letters(Limit)},
        {letters(Limit - 2) + face, letters(Limit - 2) + face},
        {letters(Limit - 1) + face, letters(Limit - 1)},
    };
    for (const auto& [given, shown] : cases)
    {
        RIROPlayer player;
        player.m_orvaneId = PlayerId(123);
        player.SetAlias(given, std::int32_t(Limit));
        EXPECT_EQ(player.m_alias, shown);
    }
}

TEST_F(PlayerTest, FollowsTheRoom)
{
    Tell(PlayerEvent::PropertyUpdate, R"({"Alias":"Too early"})");
    EXPECT_THAT(m_players.Players(), IsEmpty());

    // Nobody can pass for somebody else.
    Tell(PlayerEvent::Joined, R"({"Alias":"Ann"})", 2, 100);
    EXPECT_THAT(m_players.Players(), IsEmpty());
    Tell(PlayerEvent::Joined, R"({"OrvaneID":100,"Alias":"Bob","FlagID":3,"BallID":-1})");
    const RIROPlayer* bob = m_players.GetPlayerByID(PlayerId(200));
    ASSERT_TRUE(bob);
    EXPECT_EQ(bob->m_alias, "Bob");
    EXPECT_EQ(bob->m_flagId, 3);
    EXPECT_EQ(bob->m_ballTrailId, 0);
    EXPECT_FALSE(bob->m_isLocal);

    for (const std::string broken : {"[]", "{\"FlagID\":99999999999,\"Alias\":\"Eve\"}", "{\"Alias\":\"\\u12\"}", "?"})
        Tell(PlayerEvent::PropertyUpdate, broken);
    EXPECT_EQ(bob->m_alias, "Bob");
    EXPECT_EQ(bob->m_flagId, 3);

    Tell(PlayerEvent::Left, "");
    Tell(PlayerEvent::Joined, R"({"Alias":"Bobby"})");
    EXPECT_EQ(m_players.Players().size(), 1U);
    EXPECT_EQ(bob->m_alias, "Bobby");
}

TEST_F(PlayerTest, TellsTheRoomWhoTheLocalPlayerIs)
{
    m_game.m_layer->m_callbacks->OnConnectedToMaster();
    EXPECT_EQ(m_game.m_layer->m_publishedId, PlayerId(100));
    EXPECT_EQ(
        m_game.m_layer->m_publishedData,
        R"({"OrvaneID":100,"Alias":" Player 100","FlagID":-1,"BallID":-1,"BallTrailID":-1,"GoalVFXID":-1})");
}

TEST_F(PlayerTest, TakesSlotsAndBotsFromTheMatch)
{
    Tell(PlayerEvent::Joined, R"({"Alias":"Bob"})");
    GameState state(8);
    state.m_players.Humans()[5].SetHumanPlayer(
        {.m_playerId = "200", .m_boosts = {}, .m_level = 1, .m_xp = 0, .m_name = "Bob"});
    state.m_players.Bots()[2].SetBotPlayer(PlayerId(2), "Robby", 1, 0, 0);
    m_players.SimulationPlayersUpdated(state);
    EXPECT_EQ(m_players.GetPlayerByPlayerIndex(5)->m_alias, "Bob");
    EXPECT_EQ(m_players.GetPlayerByPlayerIndex(2)->m_alias, "Robby");

    // Another bot comes, and one plays on for Bob.
    state.m_players.Bots()[2].SetBotPlayer(PlayerId(2), "Tin Man the Second", 1, 0, 0);
    state.m_players.Humans()[5].m_hasLeftTheGame = true;
    state.m_players.Bots()[5].SetBotPlayer(PlayerId(200), "Bobby the Great", 1, 0, 0);
    m_players.SimulationPlayersUpdated(state);
    EXPECT_EQ(m_players.GetPlayerByPlayerIndex(5)->m_alias, "Bob");
    EXPECT_EQ(m_players.GetPlayerByPlayerIndex(2)->m_alias, "Tin Man the Second");
    EXPECT_EQ(m_players.Players().size(), 2U);

    state.m_players.Bots()[5].RemoveBot();
    m_players.SimulationPlayersUpdated(state);
    EXPECT_EQ(m_players.GetPlayerByID(PlayerId(200))->m_playerSlot, RIROPlayer::NoSlot);
}

TEST_F(PlayerTest, BotsWearTheSameOnEveryDevice)
{
    m_players.m_visuals = VisualDataManager::Instance();
    GameState state(8);
    state.m_botNameShuffleSeed = 12345;
    state.m_players.Bots()[0].SetBotPlayer(PlayerId(0), "abc", 1, 0, 0);
    m_players.SimulationPlayersUpdated(state);
    const RIROPlayer& bot = *m_players.GetPlayerByID(PlayerId(0));
    const auto& balls = VisualDataManager::Instance()->Get<BallVisualDatabase>();
    const auto& flags = VisualDataManager::Instance()->Get<FlagVisualDatabase>();
    constexpr std::uint32_t Seed = 1099313834 + 12345;
    EXPECT_EQ(bot.m_ballId, balls.GetRarityWeightedRandomIDFromSeed(Seed / 'a'));
    EXPECT_EQ(bot.m_flagId, flags.GetRarityWeightedRandomIDFromSeed(Seed * 'c'));
}

TEST_F(PlayerTest, OnlyTheHostSpeaksForOthers)
{
    for (const int actor : {1, 2, 3})
        Tell(PlayerEvent::Joined, R"({"Alias":""})", actor, 100 * actor);
    std::vector<std::int64_t> shownFor;
    m_game.m_realtime->OnPacketReceived().Add([&](const RIROPacket& packet)
                                              { shownFor.push_back(std::int64_t(packet.m_sender->m_orvaneId)); });
    Realtime::IRealtimeLayerCallbacks& room = *m_game.m_layer->m_callbacks;
    room.ReceivedPacket(10, R"({"SenderOverride":300,"ID":7})", PlayerId(100));
    room.ReceivedPacket(10, R"({"SenderOverride":-1,"ID":7})", PlayerId(100));
    room.ReceivedPacket(10, R"({"SenderOverride":300,"ID":7})", PlayerId(200));
    room.ReceivedPacket(10, R"({"ID":7})", PlayerId(200));
    EXPECT_THAT(std::exchange(shownFor, {}), ElementsAre(300, 100, 200, 200));

    room.ReceivedPacket(10, "[]", PlayerId(200));
    room.ReceivedPacket(10, R"({"ID":99999999999})", PlayerId(200));
    room.ReceivedPacket(10, std::nullopt, PlayerId(200));
    for (const std::uint8_t code : {9, 11, 19, 20})
        room.ReceivedPacket(code, R"({"ID":7})", PlayerId(200));
    EXPECT_THAT(shownFor, IsEmpty());

    const std::string emote = RIROPacket::EmojiPacket{.m_id = 7}.ToJSON();
    m_game.m_realtime->BroadcastPacket(PacketCodes::Emote, emote, true); // Once the room is lost.
    EXPECT_THAT(shownFor, IsEmpty());
    m_game.m_layer->m_roomName = "eu-room";
    m_game.m_realtime->BroadcastPacket(PacketCodes::Emote, emote, true);
    EXPECT_THAT(shownFor, ElementsAre(100));
    EXPECT_THAT(m_game.m_layer->m_requests, ElementsAre(R"(send 10 {"SenderOverride":0,"ID":7})"));
}

TEST_F(PlayerTest, LatencyIsOfTheLatestSample)
{
    LatencyTracker& tracker = *LatencyTracker::Instance();
    tracker.OnSimulationUpdate(5000);
    tracker.BeginSampling();
    EXPECT_EQ(tracker.Average(), -1);
    for (const std::int64_t rtt : {101, 100, 104})
        tracker.OnSimulationUpdate(rtt);
    tracker.EndSampling();
    EXPECT_EQ(tracker.Minimum(), 100);
    EXPECT_EQ(tracker.Maximum(), 104);
    EXPECT_EQ(tracker.Average(), 101);
}

} // namespace
