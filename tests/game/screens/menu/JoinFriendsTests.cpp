#include "game/online/RealtimeManager.h"
#include "game/player/NUFManager.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "services/rooms/transport/DelayedLink.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

// Two devices on the same rooms. What the test does happens on Ann's, but for a scope of Ben's.
class JoinFriendsTest : public ScreensTest
{
protected:
    JoinFriendsTest()
    {
        m_backEnd.Serve(m_friend.Application());
        m_friendsDevice.Open();
    }

    void StepFriend() override { m_friendsDevice.Step(); }

    void TypeCode(const std::string& code) { Engine::FindObject<UI::SmartTextInputField>()->SetText(code); }
    static const Realtime::IRealtimeRoom& Room(RiroGame& game)
    {
        return game.Application().Do([]() -> auto& { return RealtimeManager::Instance()->Layer().GetRoom(); });
    }
    bool AreBothIn(const std::string& state)
    {
        return m_game.Application().Do([&] { return m_screens.State() == state; }) &&
               m_friend.Application().Do([&] { return m_friendsScreens.State() == state; });
    }

    Rooms::LinkConditions m_network{.m_delay = std::chrono::milliseconds(20)};
    GameOnPhone m_friendsDevice{
        {.m_clock = m_clock, .m_backEnd = m_backEnd.Deployment(), .m_userId = 200, .m_alias = "Ben", .m_randomSeed = 2},
        Rooms::WithConditions([this](const std::string&) { return m_rooms.Open(); }, m_network, *m_clock, 1)};
    GameScreens& m_friendsScreens = m_friendsDevice.m_screens;
    RiroGame& m_friend = m_friendsDevice.m_game;
};

TEST_F(JoinFriendsTest, AFriendComesInByTheRoomsCodeAndSeesTheSameStandings)
{
    Press("FriendsButton");
    Press("CreateButton");
    WaitFor("LobbyUI");
    const std::string code = Room(m_game).RoomName();

    const Engine::Context::Scope asFriend(m_friend.Application().GetContext());
    WaitFor("MainMenu", m_friendsScreens);
    Press("FriendsButton");
    Press("EnterCodeButton");
    std::string typed = " " + code;
    std::ranges::transform(typed, typed.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    TypeCode(typed.substr(0, 4));
    EXPECT_FALSE(CanPress("JoinButton"));
    TypeCode(typed);
    EXPECT_EQ(Engine::FindObject<UI::SmartTextInputField>()->GetText(), code);
    Press("JoinButton");
    WaitFor("LobbyUI", m_friendsScreens);
    EXPECT_EQ(Room(m_friend).RoomName(), code);
    EXPECT_EQ(Room(m_game).PlayerCount(), 2);

    for (const char* state : {"PlayerHittingBall", "GameResults"})
        for (int frame = 0; frame < 20'000 && !AreBothIn(state); ++frame)
            Step();
    EXPECT_TRUE(AreBothIn("GameResults"));
    ASSERT_TRUE(m_friend.State().m_players.TryGetPlayerState(m_game.Player().Id()));
    for (const PlayerState& player : m_game.State().m_players.PlayerStates())
    {
        const PlayerState* same = m_friend.State().m_players.TryGetPlayerState(player.m_orvaneId);
        EXPECT_TRUE(!player.IsActive() || (same && same->m_playerScore == player.m_playerScore));
    }
}

TEST_F(JoinFriendsTest, AMistypedCodeCanBeMended)
{
    Press("FriendsButton");
    Press("CreateButton");
    WaitFor("LobbyUI");
    const std::string code = Room(m_game).RoomName();

    const Engine::Context::Scope asFriend(m_friend.Application().GetContext());
    for (const std::string& typed : {std::string("EUNONE"), std::string("ZZZZZZ"), code})
    {
        WaitFor("MainMenu", m_friendsScreens);
        Press("FriendsButton");
        Press("EnterCodeButton");
        TypeCode(typed);
        Press("JoinButton");
        if (typed == code)
            break;
        for (int frame = 0; frame < 3000 && !CanPress("MessageButton1"); ++frame)
            Step();
        Press("MessageButton1");
    }
    WaitFor("LobbyUI", m_friendsScreens);
    EXPECT_EQ(Room(m_friend).RoomName(), code);
}

TEST_F(JoinFriendsTest, WhoComesBackTooLateHearsThat)
{
    NUFManager::ShareClicked.Set(true); // Nothing points there.
    Fire("LobbyUI");
    {
        const std::string code = Room(m_game).RoomName();
        const Engine::Context::Scope asFriend(m_friend.Application().GetContext());
        WaitFor("MainMenu", m_friendsScreens);
        m_friendsScreens.Flow().TriggerWithContext(
            "LobbyUI", ToyRoomController::JoinRoomContext{.m_isPrivateRoom = true, .m_privateRoomName = code});
        WaitFor("LobbyUI", m_friendsScreens);
    }
    Press("StartButton");
    WaitFor("PlayerHittingBall");

    m_isServerGone = true;
    WaitForMessage();
    Pass(120);
    m_isServerGone = false;
    Press("MessageButton1"); // Once more.
    Pass(4);
    WaitForMessage();
    EXPECT_TRUE(std::ranges::any_of(
        Engine::FindObjects<UI::SmartText>(),
        [](const UI::SmartText* text) { return text->GetText() == "You were away too long"; }));
    Press("MessageButton1");
    WaitFor("MainMenu");
}

TEST_F(JoinFriendsTest, ACodeWithoutARoomMakesNone)
{
    Press("FriendsButton");
    Press("EnterCodeButton");
    TypeCode("EUAAAA");
    Press("JoinButton");
    WaitForMessage();
    EXPECT_FALSE(Room(m_game).InRoom());
    Press("MessageButton1");
    WaitFor("MainMenu");
}

} // namespace Game
