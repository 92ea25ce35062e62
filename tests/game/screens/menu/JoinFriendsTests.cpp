#include "engine/device/DeepLinks.h"
#include "engine/diagnostics/Console.h"
#include "game/player/NUFManager.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "packages/tutorial/view/TutorialViewController.h"
#include "tests/game/screens/FriendsTest.h"

namespace Game
{

using JoinFriendsTest = FriendsTest;

TEST_F(JoinFriendsTest, AFriendComesInByTheRoomsCodeAndSeesTheSameStandings)
{
    Press("FriendsButton");
    Press("CreateButton");
    WaitFor("LobbyUI");
    const std::string code = Room(m_game).RoomName();

    const Engine::Context::Scope asFriend(m_friend->m_game.Application().GetContext());
    WaitFor("MainMenu", m_friend->m_screens);
    Press("FriendsButton");
    Press("EnterCodeButton");
    std::string typed = " " + code;
    std::ranges::transform(typed, typed.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    TypeCode(typed.substr(0, 4));
    EXPECT_FALSE(CanPress("JoinButton"));
    TypeCode(typed);
    EXPECT_EQ(Engine::FindObject<UI::SmartTextInputField>()->GetText(), code);
    Press("JoinButton");
    WaitFor("LobbyUI", m_friend->m_screens);
    EXPECT_EQ(Room(m_friend->m_game).RoomName(), code);
    EXPECT_EQ(Room(m_game).PlayerCount(), 2);

    WaitForBoth("PlayerHittingBall");
    WaitForBoth("GameResults");
    ASSERT_TRUE(m_friend->m_game.State().m_players.TryGetPlayerState(m_game.Player().Id()));
    for (const PlayerState& player : m_game.State().m_players.PlayerStates())
    {
        const PlayerState* same = m_friend->m_game.State().m_players.TryGetPlayerState(player.m_orvaneId);
        EXPECT_TRUE(!player.IsActive() || (same && same->m_playerScore == player.m_playerScore));
    }
}

TEST_F(JoinFriendsTest, AMistypedCodeCanBeMended)
{
    Press("FriendsButton");
    Press("CreateButton");
    WaitFor("LobbyUI");
    const std::string code = Room(m_game).RoomName();

    const Engine::Context::Scope asFriend(m_friend->m_game.Application().GetContext());
    for (const std::string& typed : {std::string("EUNOBODY"), std::string("ZZZZZZZZ"), code})
    {
        WaitFor("MainMenu", m_friend->m_screens);
        EnterCode(typed);
        if (typed == code)
            break;
        for (int frame = 0; frame < 3000 && !CanPress("MessageButton1"); ++frame)
            Step();
        Press("MessageButton1");
    }
    WaitFor("LobbyUI", m_friend->m_screens);
    EXPECT_EQ(Room(m_friend->m_game).RoomName(), code);
}

TEST_F(JoinFriendsTest, WhoComesBackTooLateHearsThat)
{
    NUFManager::ShareClicked.Set(true); // Nothing points there.
    Fire("LobbyUI");
    {
        const std::string code = Room(m_game).RoomName();
        const Engine::Context::Scope asFriend(m_friend->m_game.Application().GetContext());
        WaitFor("MainMenu", m_friend->m_screens);
        m_friend->m_screens.Flow().TriggerWithContext(
            "LobbyUI", ToyRoomController::JoinRoomContext{.m_isPrivateRoom = true, .m_privateRoomName = code});
        WaitFor("LobbyUI", m_friend->m_screens);
    }
    Press("StartButton");
    WaitFor("PlayerHittingBall");
    Pass(1);

    m_isServerGone = true;
    WaitForMessage();
    m_friend->m_game.Application().Do([] { RealtimeManager::Instance()->Layer().GetRoom().SetPlayerTTL(30); });
    Pass(120);
    m_isServerGone = false;
    Press("MessageButton1"); // Once more.
    Pass(4);
    WaitForMessage();
    EXPECT_TRUE(IsShown("You were away too long"));
    Press("MessageButton1");
    WaitFor("MainMenu");
}

TEST_F(JoinFriendsTest, ARoomThatIsMadeAnewHoldsPlacesForAsLong)
{
    Fire("LobbyUI");
    Pass(1);
    auto& layer = dynamic_cast<Realtime::RoomServiceRealtimeLayer&>(Flow().Game().m_realtime.Layer());
    const auto timeToLive = [&layer] { return layer.RoomClient().CurrentRoom()->m_playerTimeToLive; };
    const auto before = timeToLive();
    m_isServerGone = true;
    WaitForMessage();
    Pass(310);
    m_isServerGone = false;
    Press("MessageButton1"); // Once more.
    Pass(4);
    ASSERT_TRUE(layer.HasJoinedRoom());
    EXPECT_EQ(timeToLive(), before);
}

TEST_F(JoinFriendsTest, WhoFollowsALinkAsTheServerEndsTriesAgain)
{
    const Engine::ConsoleCapture log;
    std::string code;
    {
        const Engine::Context::Scope asFriend(m_friend->m_game.Application().GetContext());
        WaitFor("MainMenu", m_friend->m_screens);
        m_friend->m_screens.Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget();
        WaitFor("LobbyUI", m_friend->m_screens);
        code = Room(m_friend->m_game).RoomName();
    }
    Engine::DeepLinks::Current().Open("tavelu-parvolo://Join/" + code);
    const auto& layer = Flow().Game().m_realtime.Layer();
    for (int frame = 0; frame < 1000 && !layer.IsConnected(); ++frame)
        Step();
    ASSERT_FALSE(layer.HasJoinedRoom());
    m_isServerGone = true;
    Pass(1);
    m_isServerGone = false;
    WaitFor("LobbyUI");
    EXPECT_EQ(Room(m_game).RoomName(), code);
    EXPECT_FALSE(Flow().Game().m_messages.IsShowing());
    EXPECT_TRUE(log.Contains("OnJoinedRoom"));
    EXPECT_FALSE(log.Contains(code)) << "Anybody could enter by it.";
}

TEST_F(JoinFriendsTest, TheRoomStaysWhileItsMakerSendsTheCode)
{
    std::string code;
    {
        const Engine::Context::Scope asFriend(m_friend->m_game.Application().GetContext());
        WaitFor("MainMenu", m_friend->m_screens);
        Press("FriendsButton");
        Press("CreateButton");
        WaitFor("LobbyUI", m_friend->m_screens);
        Pass(3);
        code = Room(m_friend->m_game).RoomName();
        EXPECT_TRUE(m_friend->m_screens.Flow().Game().m_tutorial.AnyVisible()); // Invite somebody!
    }
    m_isFriendAway = true;
    Pass(35);
    EnterCode(code);
    WaitFor("LobbyUI");
    Pass(25);
    m_isFriendAway = false;
    Pass(5);
    EXPECT_TRUE(AreBothIn("LobbyUI"));
    for (const GameScreens* screens : {&m_screens, &m_friend->m_screens})
        EXPECT_FALSE(screens->Flow().Game().m_tutorial.AnyVisible());
    for (RiroGame* game : {&m_game, &m_friend->m_game})
    {
        EXPECT_EQ(Room(*game).RoomName(), code);
        EXPECT_EQ(Room(*game).PlayerCount(), 2);
        EXPECT_EQ(game->State().m_players.ActivePlayerCount(), 2);
    }
}

TEST_F(JoinFriendsTest, AGameThatWasEndedIsBackInItsMatch)
{
    NUFManager::ShareClicked.Set(true); // Nothing points there.
    Fire("LobbyUI");
    const std::string code = Room(m_game).RoomName();
    {
        const Engine::Context::Scope asFriend(m_friend->m_game.Application().GetContext());
        WaitFor("MainMenu", m_friend->m_screens);
        EnterCode(code);
        WaitFor("LobbyUI", m_friend->m_screens);
    }
    Press("StartButton");
    WaitForBoth("PlayerHittingBall");

    m_friend.reset();
    Pass(40);
    StartFriend();
    WaitForBoth("PlayerHittingBall");
    EXPECT_EQ(Room(m_friend->m_game).RoomName(), code);
    EXPECT_TRUE(m_friend->m_game.State().m_players.TryGetPlayerState(m_game.Player().Id()));

    Flow().QuitToMainMenu();
    WaitFor("MainMenu");
    EXPECT_EQ(Room(m_friend->m_game).PlayerCount(), 1); // Nobody waits for who has left.
}

TEST_F(JoinFriendsTest, FriendsHearThatTheirVersionsDiffer)
{
    Press("FriendsButton");
    Press("CreateButton");
    WaitFor("LobbyUI");
    const std::string code = Room(m_game).RoomName();

    const Engine::Context::Scope asFriend(m_friend->m_game.Application().GetContext());
    WaitFor("MainMenu", m_friend->m_screens);
    auto& config = const_cast<Realtime::RealtimeConfig&>(m_friend->m_screens.Flow().Game().m_realtime.RealtimeConfig());
    for (const auto& [version, message] :
         {std::pair("0.9.0", "Your game is out of date. Please update it."),
          std::pair("99.0.0", "This room uses an older version of the game. Ask your friends to update it.")})
    {
        config.m_version = version;
        EnterCode(code);
        for (int frame = 0; frame < 3000 && !CanPress("MessageButton1"); ++frame)
            Step();
        EXPECT_TRUE(IsShown(message));
        Press("MessageButton1");
        WaitFor("MainMenu", m_friend->m_screens);
    }
}

TEST_F(JoinFriendsTest, ACodeWithoutARoomMakesNone)
{
    EnterCode("EUAAAAAA");
    WaitForMessage();
    EXPECT_FALSE(Room(m_game).InRoom());
    Press("MessageButton1");
    WaitFor("MainMenu");
}

} // namespace Game
