#include "game/online/ToyRoomController.h"
#include "game/profile/RIROSave.h"
#include "tests/game/online/support/OnlineGame.h"

#include <gmock/gmock.h>

using namespace Game;
using Realtime::ErrorCode;
using testing::ElementsAre;

namespace
{

class ToyRoomControllerTest : public testing::Test
{
protected:
    ToyRoomControllerTest()
    {
        m_controller.OnLoadMenu().Add([this](bool wanted) { m_ways.push_back(wanted ? "menu wanted" : "menu"); });
        m_controller.OnLoadMatch().Add([this](GameMode) { m_ways.push_back("match"); });
        m_controller.OnPush();
        Join({});
    }

    void Join(ToyRoomController::JoinRoomContext room, bool hasMatch = true)
    {
        m_game.m_layer->m_hasMatches = hasMatch;
        m_game.Await(m_controller.JoinRoom(std::move(room)));
        if (hasMatch)
            m_game.Run(WorthReturning);
        m_game.m_layer->TakeRequests();
    }

    // What it makes of a disconnection.
    std::string Drop(ErrorCode error, bool stillConnected = false)
    {
        if (stillConnected)
            m_game.m_realtime->OnPostDisconnected().Raise(error);
        else
            m_game.m_layer->Drop(error);
        return Answer(0.2F);
    }
    std::string Answer(float seconds)
    {
        m_game.Run(seconds);
        std::string answer;
        for (const std::string& request : m_game.m_layer->TakeRequests())
            answer += request + ' ';
        if (!std::exchange(m_game.m_issues, {}).empty())
            answer += "popup ";
        for (const std::string& way : std::exchange(m_ways, {}))
            answer += way + ' ';
        return answer;
    }

    static constexpr float WorthReturning = 11; // Seconds of a match.

    LoneGame m_game;
    ToyRoomController& m_controller = ToyRoomController::Instance();
    std::vector<std::string> m_ways;
};

struct DropCase
{
    ErrorCode m_error;
    bool m_stillConnected;
    std::string_view m_answer;
    bool m_isAmongFriends = false;
};

class DisconnectionTest : public ToyRoomControllerTest, public testing::WithParamInterface<DropCase>
{
};

TEST_P(DisconnectionTest, LeadsToThisMatchAnotherOneOrTheMenu)
{
    const DropCase& c = GetParam();
    if (c.m_isAmongFriends)
        Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"});
    EXPECT_EQ(Drop(c.m_error, c.m_stillConnected), c.m_answer);
}

INSTANTIATE_TEST_SUITE_P(
    All, DisconnectionTest,
    testing::Values(
        DropCase{ErrorCode::Timeout, false, "rejoin "}, DropCase{ErrorCode::Timeout, true, "rejoin "},
        DropCase{ErrorCode::ServerIssue, false, "rejoin "}, DropCase{ErrorCode::ServerIssue, true, "avoid match "},
        DropCase{ErrorCode::ManualDisconnection, false, "avoid match "}, // Thrown out.
        DropCase{ErrorCode::ManualDisconnection, false, "popup menu ", true},
        DropCase{ErrorCode::CloudReset, false, "menu "},
        DropCase{ErrorCode::ClientVersionOutdated, false, "avoid match "},
        DropCase{ErrorCode::ClientVersionOutdated, false, "popup menu ", true},
        DropCase{ErrorCode::RoomVersionOutdated, false, "popup menu ", true},
        DropCase{ErrorCode::RoomAlreadyJoined, false, "popup menu "},
        DropCase{ErrorCode::RoomAlreadyJoined, false, "popup menu ", true}));

TEST_F(ToyRoomControllerTest, AsksNothingOfWhoWantsToGo)
{
    m_game.m_realtime->Disconnect(ErrorCode::ManualDisconnection);
    EXPECT_EQ(Answer(0.2F), "menu wanted ");
}

// Its host may have left the room open, so that the next search led back there.
TEST_F(ToyRoomControllerTest, NobodyComesBackToAMatchThatIsOver)
{
    m_game.Rules().m_levelsToPlay = 1;
    m_game.Simulation().GetMatch().State().m_phase = GamePhase::Results;
    m_game.m_realtime->Disconnect(ErrorCode::ManualDisconnection);
    EXPECT_EQ(Answer(0.2F), "avoid menu wanted ");
}

TEST_F(ToyRoomControllerTest, ReturnsAgainAndAgainUnlessEachStayEndsWithinSeconds)
{
    for (const ErrorCode lost : {ErrorCode::Exception, ErrorCode::Timeout}) // Closed by the server, or silent.
    {
        m_controller.SilentDisconnect();
        m_game.Await(m_controller.JoinRoom({}));
        m_game.Run(0.5F);
        m_game.m_layer->TakeRequests();
        EXPECT_EQ(Drop(lost), "rejoin "); // As soon as the match is there.
        m_game.Run(WorthReturning);
    }
    for (int i = 0; i < 4; ++i)
    {
        EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin ");
        m_game.Run(WorthReturning);
    }
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin ");
    EXPECT_EQ(Drop(ErrorCode::Timeout), "avoid match ");

    Join({});
    for (int i = 0; i < 8; ++i) // Once after a while, and then to each of the others, at most.
        EXPECT_EQ(Drop(ErrorCode::KnowsLess), "rejoin ");
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(Drop(ErrorCode::KnowsLess), "rejoin ");
    EXPECT_EQ(Drop(ErrorCode::KnowsLess), "popup menu ");

    Join({});
    m_game.m_layer->m_failures = {ErrorCode::RoomClosed};
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin popup menu ");
    EXPECT_EQ(Drop(ErrorCode::Timeout), ""); // Nobody is in a room any more.

    Join({});
    m_game.m_layer->m_failures = {ErrorCode::RoomClosed};
    m_game.m_layer->m_callbacks->OnLeftRoom(); // Sent away, and then the door was locked.
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin avoid match ");
}

TEST_F(ToyRoomControllerTest, NobodyIsLedBackIntoTheRoomOfWhoPlayedThereBefore)
{
    Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"});
    PlayerProfile::SetLong(RIROSave::ACCOUNT_ID_KEY, 7);
    EXPECT_FALSE(ToyRoomController::TakeInterruptedRoom());
    PlayerProfile::DeleteKey(RIROSave::ACCOUNT_ID_KEY);
    EXPECT_TRUE(ToyRoomController::TakeInterruptedRoom());
}

TEST_F(ToyRoomControllerTest, ReturnsWhenTheConnectionIsLostWhileItJoins)
{
    m_controller.SilentDisconnect();
    m_game.m_layer->m_isConnected = true;
    const Engine::Task<bool> joining = m_controller.JoinRoom({.m_isPrivateRoom = true});
    EXPECT_EQ(Drop(ErrorCode::Timeout), "create  rejoin ");
}

// A request that comes before would take that end for its own.
TEST_F(ToyRoomControllerTest, AsksForTheWayBackOnceTheLastConnectionHasEnded)
{
    bool isLost = false;
    const auto lose = [&]() -> Engine::Task<>
    {
        m_game.m_layer->m_isConnected = false;
        co_await Engine::NextFrame();
        m_game.m_layer->m_requests.push_back("end");
        m_game.m_layer->Drop(ErrorCode::Exception);
    };
    m_game.m_realtime->OnPostJoinedRoom().Add(
        [&]
        {
            if (!std::exchange(isLost, true)) // As it joins.
                lose().Forget();
        });
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin end rejoin ");
}

TEST_F(ToyRoomControllerTest, StaysOutWhenItGivesUpWhileItJoins)
{
    m_controller.SilentDisconnect();
    m_game.m_layer->m_isConnected = true;
    const Engine::Task<bool> joining = m_controller.JoinRoom({});
    m_controller.DisconnectWithErrorCode(ErrorCode::Exception, "no level").Forget();
    EXPECT_EQ(Drop(ErrorCode::Exception), "join avoid match ");
}

TEST_F(ToyRoomControllerTest, LeadsWhoGetsNoMatchIntoOthersThenIntoOneOfTheirOwnAndTellsThemInTheEnd)
{
    Join({}, false);
    EXPECT_EQ(Answer(14.5F), "");
    EXPECT_EQ(Answer(1), "avoid match ");
    m_controller.JoinRoom({}).Forget();
    EXPECT_EQ(Answer(1), "connect 100 join ");
    EXPECT_EQ(Drop(ErrorCode::RoomVersionOutdated), "avoid match ");
    m_controller.JoinRoom({}).Forget();
    EXPECT_EQ(Answer(1), "connect 100 create  ");
    EXPECT_EQ(Drop(ErrorCode::Timeout), "popup menu ");
    EXPECT_EQ(Answer(61), "");
    m_controller.JoinRoom({}).Forget();
    EXPECT_EQ(Answer(1), "connect 100 join ");

    Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"}, false);
    EXPECT_EQ(Answer(46), "rejoin rejoin popup menu ");
    Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"}, false);
    EXPECT_EQ(Drop(ErrorCode::OtherRules), "popup menu ");
}

TEST_F(ToyRoomControllerTest, ReturnsOnlyToFriendsWhenTheMatchGoesAnotherWayAndNotForEver)
{
    EXPECT_EQ(Drop(ErrorCode::StateHashMismatch), "avoid match ");
    for (const bool goesWellForLong : {false, true})
    {
        Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"});
        for (int i = 0; i < 2; ++i)
        {
            EXPECT_EQ(Drop(ErrorCode::StateHashMismatch), "rejoin ");
            EXPECT_EQ(Answer(goesWellForLong ? 61 : 1), "");
        }
        EXPECT_EQ(Drop(ErrorCode::StateHashMismatch), goesWellForLong ? "rejoin " : "popup menu ");
    }
}

TEST_F(ToyRoomControllerTest, StopsWaitingWhenThePlayerWantsToGo)
{
    EXPECT_FALSE(m_controller.IsWaitingForMatch());
    Join({}, false);
    EXPECT_TRUE(m_controller.IsWaitingForMatch());
    m_controller.StopWaiting();
    EXPECT_EQ(Answer(20), "menu ");

    Join({});
    m_game.m_layer->Drop(ErrorCode::Timeout);
    m_controller.StopWaiting(); // While it looks for the way back.
    EXPECT_EQ(Answer(20), "rejoin menu ");
    EXPECT_FALSE(m_game.m_layer->m_isConnected);

    Join({});
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin "); // As ever.
}

// Another room may follow at once, which an old request would end or take the place of.
TEST_F(ToyRoomControllerTest, AsksForNothingMoreOnceItsScreenHasClosed)
{
    const auto leave = [this]
    {
        m_controller.SilentDisconnect();
        m_game.Run(0.1F);
        m_game.m_layer->TakeRequests();
        Join({});
    };
    m_game.m_layer->m_failures = {ErrorCode::ServerIssue};
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin "); // And once more soon.
    leave();
    EXPECT_EQ(Answer(5), "");
    EXPECT_TRUE(m_game.m_layer->m_isConnected);

    m_game.m_isShowingInterstitial = true;
    EXPECT_EQ(Drop(ErrorCode::Timeout), "");
    m_controller.SilentDisconnect();
    m_game.m_isShowingInterstitial = false;
    EXPECT_EQ(Answer(5), "");
}

TEST_F(ToyRoomControllerTest, AMessageAboutAnOldRoomLeadsNobodyOutOfTheNext)
{
    Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"});
    m_game.m_isReading = true;
    EXPECT_EQ(Drop(ErrorCode::ManualDisconnection), "popup ");
    m_controller.OnPop();
    Join({});
    m_game.m_isReading = false;
    EXPECT_EQ(Answer(1), "");
}

TEST_F(ToyRoomControllerTest, WaitsForAnAdvertToEnd)
{
    m_game.m_isShowingInterstitial = true;
    EXPECT_EQ(Drop(ErrorCode::Timeout), "");
    m_game.m_isShowingInterstitial = false;
    m_game.Run(0.2F);
    EXPECT_THAT(m_game.m_layer->TakeRequests(), ElementsAre("rejoin"));
}

TEST_F(ToyRoomControllerTest, SwitchesRoomsWithoutMindingTheDisconnection)
{
    EXPECT_TRUE(m_game.Await(m_controller.LeaveAndJoinRandomPublicRoom(GameMode::Endless)));
    EXPECT_THAT(m_game.m_layer->TakeRequests(), ElementsAre("leave", "join"));
    m_game.Run(0.5F);
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin "); // It minds the next one.

    m_game.m_layer->m_roomName = "EUOLD";
    m_game.m_layer->m_failures = {ErrorCode::ServerFull, ErrorCode::RoomNotFound};
    EXPECT_FALSE(m_game.Await(m_controller.LeaveAndJoinRandomPublicRoom(GameMode::Endless)));
    EXPECT_THAT(m_game.m_layer->TakeRequests(), ElementsAre("leave", "join", "join EUOLD"));
    EXPECT_THAT(m_ways, ElementsAre("menu"));
}

TEST_F(ToyRoomControllerTest, DisconnectsForGood)
{
    m_controller.SilentDisconnect();
    EXPECT_EQ(Drop(ErrorCode::Timeout), "");
    m_controller.DisconnectWithErrorCode(ErrorCode::Exception, "no level").Forget(); // Of an old match.
    ASSERT_EQ(m_game.m_issues.size(), 1U);
    EXPECT_EQ(m_game.m_issues[0].m_debugMessage, "no level");
    EXPECT_THAT(m_ways, ElementsAre("menu"));
}

TEST_F(ToyRoomControllerTest, GivesUpAMatchWhoseFramesFail)
{
    m_game.m_realtime->OnMatchFailed().Raise("why");
    EXPECT_EQ(Answer(0.2F), "avoid match ");
}

} // namespace
