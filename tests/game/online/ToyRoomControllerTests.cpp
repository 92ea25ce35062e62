#include "game/online/ToyRoomController.h"
#include "tests/game/online/support/OnlineGame.h"

#include <gmock/gmock.h>

using namespace Game;
using Realtime::ErrorCode;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

class ToyRoomControllerTest : public testing::Test
{
protected:
    ToyRoomControllerTest()
    {
        m_controller.OnLoadMenu().Add([this](bool wanted) { m_menus.push_back(wanted); });
        m_controller.OnPush();
        Join({});
    }

    void Join(ToyRoomController::JoinRoomContext room, bool hasMatch = true)
    {
        m_game.m_layer->m_simulator = hasMatch ? &m_game.Simulation() : nullptr;
        m_game.Await(m_controller.JoinRoom(std::move(room)));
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
        for (const bool wanted : std::exchange(m_menus, {}))
            answer += wanted ? "menu wanted " : "menu ";
        return answer;
    }

    LoneGame m_game;
    ToyRoomController& m_controller = ToyRoomController::Instance();
    std::vector<bool> m_menus;
};

struct DropCase
{
    ErrorCode m_error;
    bool m_stillConnected;
    std::string_view m_answer;
};

class DisconnectionTest : public ToyRoomControllerTest, public testing::WithParamInterface<DropCase>
{
};

TEST_P(DisconnectionTest, ReturnsToTheRoomOrTheMenu)
{
    const DropCase& c = GetParam();
    EXPECT_EQ(Drop(c.m_error, c.m_stillConnected), c.m_answer);
}

INSTANTIATE_TEST_SUITE_P(
    All, DisconnectionTest,
    testing::Values(
        DropCase{ErrorCode::Timeout, false, "rejoin "}, DropCase{ErrorCode::Timeout, true, "rejoin "},
        DropCase{ErrorCode::ServerIssue, false, "rejoin "}, DropCase{ErrorCode::ServerIssue, true, "popup menu "},
        DropCase{ErrorCode::ManualDisconnection, false, "popup menu "}, // Thrown out.
        DropCase{ErrorCode::CloudReset, false, "menu "},
        DropCase{ErrorCode::ClientVersionOutdated, false, "popup menu "},
        DropCase{ErrorCode::RoomVersionOutdated, false, "popup menu "}));

TEST_F(ToyRoomControllerTest, AsksNothingOfWhoWantsToGo)
{
    m_game.m_realtime->Disconnect(ErrorCode::ManualDisconnection);
    EXPECT_EQ(Answer(0.2F), "menu wanted ");
}

TEST_F(ToyRoomControllerTest, ReturnsAgainAndAgain)
{
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin ");

    m_game.m_layer->m_failures = {ErrorCode::RoomClosed};
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin popup menu ");
    EXPECT_EQ(Drop(ErrorCode::Timeout), ""); // Nobody is in a room any more.
}

TEST_F(ToyRoomControllerTest, ReturnsWhenTheConnectionIsLostWhileItJoins)
{
    m_controller.SilentDisconnect();
    m_game.m_layer->m_isConnected = true;
    const Engine::Task<bool> joining = m_controller.JoinRoom({});
    EXPECT_EQ(Drop(ErrorCode::Timeout), "join rejoin ");
}

TEST_F(ToyRoomControllerTest, StaysOutWhenItGivesUpWhileItJoins)
{
    m_controller.SilentDisconnect();
    m_game.m_layer->m_isConnected = true;
    const Engine::Task<bool> joining = m_controller.JoinRoom({});
    m_controller.DisconnectWithErrorCode(ErrorCode::Exception, "no level").Forget();
    EXPECT_EQ(Drop(ErrorCode::Exception), "join popup menu ");
}

TEST_F(ToyRoomControllerTest, LooksForAnotherRoomWhenTheMatchDoesNotCome)
{
    Join({}, false);
    EXPECT_EQ(Answer(14.5F), "");
    EXPECT_EQ(Answer(1), "connect 100 join ");
    EXPECT_EQ(Drop(ErrorCode::RoomVersionOutdated), "connect 100 create public ");
    EXPECT_EQ(Drop(ErrorCode::Timeout), "popup menu ");

    Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"}, false);
    EXPECT_EQ(Answer(46), "rejoin rejoin popup menu ");
    Join({.m_isPrivateRoom = true, .m_privateRoomName = "EUROOM"}, false);
    EXPECT_EQ(Drop(ErrorCode::OtherRules), "popup menu ");
}

TEST_F(ToyRoomControllerTest, ReturnsNoMoreToAMatchThatGoesAnotherWay)
{
    EXPECT_EQ(Drop(ErrorCode::StateHashMismatch), "rejoin ");
    EXPECT_EQ(Drop(ErrorCode::StateHashMismatch), "rejoin ");
    EXPECT_EQ(Drop(ErrorCode::StateHashMismatch), "popup menu ");
    Join({});
    for (int i = 0; i < 4; ++i)
    {
        EXPECT_EQ(Drop(ErrorCode::StateHashMismatch), "rejoin ");
        EXPECT_EQ(Answer(61), ""); // It went well for long.
    }
}

TEST_F(ToyRoomControllerTest, StopsWaitingWhenThePlayerWantsToGo)
{
    EXPECT_FALSE(m_controller.IsWaitingForMatch());
    Join({}, false);
    EXPECT_TRUE(m_controller.IsWaitingForMatch());
    m_controller.StopWaiting();
    EXPECT_EQ(Answer(20), "menu ");

    Join({}, false);
    m_game.m_layer->Drop(ErrorCode::Timeout);
    m_controller.StopWaiting(); // While it looks for another room.
    EXPECT_EQ(Answer(20), "connect 100 join menu ");
    EXPECT_FALSE(m_game.m_layer->m_isConnected);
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

    m_game.m_layer->m_roomName = "EUOLD";
    m_game.m_layer->m_failures = {ErrorCode::ServerFull, ErrorCode::RoomNotFound};
    EXPECT_FALSE(m_game.Await(m_controller.LeaveAndJoinRandomPublicRoom(GameMode::Endless)));
    EXPECT_THAT(m_game.m_layer->TakeRequests(), ElementsAre("leave", "join", "join EUOLD"));
    EXPECT_THAT(m_menus, IsEmpty());

    m_game.m_issues.clear();
    EXPECT_EQ(Drop(ErrorCode::Timeout), "rejoin "); // It minds the next one.
}

TEST_F(ToyRoomControllerTest, DisconnectsForGood)
{
    m_controller.SilentDisconnect();
    EXPECT_EQ(Drop(ErrorCode::Timeout), "");

    m_game.Await(m_controller.JoinRoom({}));
    m_game.m_layer->TakeRequests();
    m_controller.DisconnectWithErrorCode(ErrorCode::Exception, "no level").Forget();
    ASSERT_EQ(m_game.m_issues.size(), 1U);
    EXPECT_EQ(m_game.m_issues[0].m_debugMessage, "no level");
    EXPECT_THAT(m_menus, ElementsAre(false));
}

} // namespace
