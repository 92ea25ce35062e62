/*
 * Takes players out of matches at awkward moments and checks where they find themselves
 * afterwards. Two phones, m_device for Ann and m_friend for Ben, meet in the same rooms, and Do or
 * a context scope makes Ben's the current one while something is asked of him. The tests bring a
 * match to the wanted point by queued events or by writing into the simulation's state, then let
 * somebody go, and look at screen, room or rewards. Where both play, what is written into the
 * state goes to both phones.
 */
#include "engine/device/DeepLinks.h"
#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/match/RIROSimulation.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "tests/game/screens/FriendsTest.h"

namespace Game
{

// Ann and Ben have met before, and left.
class ComebackTest : public FriendsTest
{
protected:
    ComebackTest()
    {
        Do(*m_friend, [] { NUFManager::ShareClicked.Set(true); }); // Nothing points there.
        WaitForBoth("MainMenu");
        MeetInPublic();
        for (GameOnPhone* phone : {&m_device, &*m_friend})
            Do(*phone, [phone] { phone->m_screens.Flow().QuitToMainMenu(); });
        WaitForBoth("MainMenu");
    }

    template<class F>
    static void Do(GameOnPhone& phone, F&& action)
    {
        phone.m_game.Application().Do(std::forward<F>(action));
    }

    void WaitForBen(const std::string& state)
    {
        // Ann's phone is driven without a scope, so for Ben the context has to be switched for as
        // long as the waiting lasts.
        const Engine::Context::Scope asBen(m_friend->m_game.Application().GetContext());
        WaitFor(state, m_friend->m_screens);
    }
    void MeetInPublic()
    {
        // Ben's room has to stand before she asks for one: CreatePublicRoom then leads her into
        // his, as the comparison of names makes sure. A failed ASSERT leaves only this method, not
        // the test.
        Do(*m_friend, [this] { m_friend->m_screens.Flow().CreatePublicRoom(GameMode::BestOf).Forget(); });
        WaitForBen("LobbyUI");
        Flow().CreatePublicRoom(GameMode::BestOf).Forget();
        WaitFor("LobbyUI");
        ASSERT_EQ(Room(m_game).RoomName(), Room(m_friend->m_game).RoomName());
    }
    // The last level ends with everybody's goal.
    void EndMatch()
    {
        // Four finished levels make the one now played the last. Both simulations get the number,
        // since each keeps a state of its own.
        for (GameOnPhone* phone : {&m_device, &*m_friend})
            phone->m_game.Simulation().GetMatch().State().m_totalCompletedLevels = 4;
        Pass(2);
        for (GameOnPhone* phone : {&m_device, &*m_friend})
            Do(*phone, [phone] { phone->m_game.Simulation().QueueAction({.m_type = PlayerInput::InputType::Goal}); });
    }
    // In a room of his.
    std::string LetBenInvite()
    {
        Do(*m_friend, [this] { m_friend->m_screens.Flow().CreatePrivateRoom(GameMode::FriendsBestOf).Forget(); });
        WaitForBen("LobbyUI");
        return Room(m_friend->m_game).RoomName();
    }
    void LetBenQueue(HostEventInput::EventType event)
    {
        Do(*m_friend, [this, event] { m_friend->m_game.Simulation().QueueHostEvent({.m_type = event}); });
    }
    bool IsCovered() const { return Flow().Game().m_loadingScreen.ShowingLoadingScreen(); }
};

TEST_F(ComebackTest, WhoWasAwayWhileALevelEndedSeesTheNext)
{
    EnterCode(LetBenInvite());
    WaitFor("LobbyUI");
    LetBenQueue(HostEventInput::EventType::SkipLobby);
    WaitForBoth("PlayerHittingBall");
    WaitForBoth("LevelResults");
    // She comes back while Ben's phone loads the next level, so she has to join in that and not in
    // the results she left.
    BeAway(60, [this] { return m_friend->m_game.State().m_phase == GamePhase::Loading; });
    Pass(10);
    EXPECT_FALSE(IsCovered());
    WaitForBoth("PlayerHittingBall");

    LetBenQueue(HostEventInput::EventType::EndRound);
    // Bound by reference, so the condition below follows Ben's phone. One level ended by itself
    // and one by EndRound, hence 2; Toy then means that the third is already being played.
    const GameState& match = m_friend->m_game.State();
    BeAway(120, [&match] { return match.m_totalCompletedLevels == 2 && match.m_phase == GamePhase::Toy; });
    WaitFor("Spectating"); // It has begun without her.
}

TEST_F(ComebackTest, WhoWasAwayTooLongHearsThat)
{
    MeetInPublic();
    WaitForBoth("PlayerHittingBall");
    // A whole minute, and the match is lost to her. After the 45 seconds of the next test she
    // still plays on in her room.
    BeAway(60);
    WaitForMessage();
    EXPECT_TRUE(IsShown("You were away too long"));
    Press("MessageButton1");
    WaitFor("MainMenu");
}

TEST_F(ComebackTest, NoStrangerComesIntoAMatchThatWasMadeAnew)
{
    Flow().CreatePublicRoom(GameMode::BestOf).Forget();
    WaitFor("PlayerHittingBall");
    const std::string room = Room(m_game).RoomName();
    // She was alone in there, so nobody kept the match going meanwhile. The room has its old name
    // again, yet Ben's search must not lead into it.
    BeAway(45);
    WaitFor("PlayerHittingBall");
    EXPECT_EQ(Room(m_game).RoomName(), room);

    Do(*m_friend, [this] { m_friend->m_screens.Flow().CreatePublicRoom(GameMode::BestOf).Forget(); });
    WaitForBen("LobbyUI");
    EXPECT_NE(Room(m_friend->m_game).RoomName(), room);
}

TEST_F(ComebackTest, NothingIsLeftToReturnForOnceTheLastResultsArePaid)
{
    LetBenInvite();
    LetBenQueue(HostEventInput::EventType::SkipLobby);
    WaitForBen("PlayerHittingBall");
    // Ann isn't in this room, so Ben's state is the only one to change: four levels are done, and
    // EndRound finishes the fifth.
    m_friend->m_game.Simulation().GetMatch().State().m_totalCompletedLevels = 4;
    LetBenQueue(HostEventInput::EventType::EndRound);
    WaitForBen("GameResults");
    Pass(3);
    // The phone is destroyed and another started after the results have stood for three seconds.
    // The menu is looked at twice, as a return to the old match might come only some seconds
    // later.
    m_friend.reset();
    StartFriend();
    WaitForBen("MainMenu");
    Pass(5);
    WaitForBen("MainMenu");
}

TEST_F(ComebackTest, WhoComesBackToTheFinalStandingsSeesTheWinnerFirst)
{
    MeetInPublic();
    WaitForBoth("PlayerHittingBall");
    PlayerId winner;
    for (GameOnPhone* phone : {&m_device, &*m_friend})
    {
        GameState& state = phone->m_game.Simulation().GetMatch().State();
        const std::span<PlayerState> bots = state.m_players.Bots();
        // The result is dereferenced at once, so at least one bot has to be active. As the last of
        // them, it comes first in the standings through its 100 points and not through its place.
        PlayerState& last = *std::find_if(bots.rbegin(), bots.rend(), [](auto& bot) { return bot.IsActive(); });
        last.m_playerScore = 100;
        winner = last.m_orvaneId;
    }
    EndMatch();
    const GameManager& match = Flow().Game().m_game;
    const auto areFinal = [&match] { return match.CurrentStage() == GameManager::Stage::GameResults; };
    // Waits up to a minute for the results; whether they came shows only in the ASSERT after her
    // return.
    for (int seconds = 0; seconds < 60 && !areFinal(); ++seconds)
        Pass(1);
    BeAway(20);
    Pass(10);
    ASSERT_TRUE(areFinal());
    EXPECT_EQ(Flow().Game().m_leaderboard.Entries().front().m_orvaneId, winner);
}

TEST_F(ComebackTest, NoMatchBeginsForWhoStillLooksAtTheLastOnesResults)
{
    // Ann makes the room this time and so begins as its host. While she is away, that falls to
    // Ben.
    Flow().CreatePublicRoom(GameMode::BestOf).Forget();
    WaitFor("LobbyUI");
    Do(*m_friend, [this] { m_friend->m_screens.Flow().CreatePublicRoom(GameMode::BestOf).Forget(); });
    WaitForBoth("PlayerHittingBall");
    EndMatch();
    WaitForBoth("LevelUpPopup");
    float seconds = 0;
    BeAway(
        20,
        [&]
        {
            // At 0.017 seconds a call, 12 seconds are over after about 706 calls. From then on he
            // quits at each call until his menu is there.
            if ((seconds += 0.017F) > 12) // He has been the host for a while.
                Do(*m_friend, [this] { m_friend->m_screens.Flow().QuitToMainMenu(); });
            return m_friend->m_screens.State() == "MainMenu";
        });
    Pass(10);
    EXPECT_TRUE(m_game.Simulation().GetMatch().IsOver());
    EXPECT_EQ(m_screens.State(), "LevelUpPopup");
}

TEST_F(ComebackTest, AFriendsLinkLeadsOnFromTheMenuOnceTheMatchIsOver)
{
    RIROSave::RateGameBlocked.Set(true); // So an advert comes on the way out.
    const std::string code = LetBenInvite();
    Flow().CreatePublicRoom(GameMode::BestOf).Forget();
    WaitFor("PlayerHittingBall");
    Flow().TriggerWithContext("Settings", "game");
    // Opened in the middle of a match, the link has to wait: the menu comes first, and the lobby
    // of Ben's room follows without a further press.
    Engine::DeepLinks::Current().Open("tavelu-parvolo://Join/" + code);
    Pass(1);
    Flow().QuitToMainMenu();
    WaitFor("MainMenu");
    WaitFor("LobbyUI");
    Pass(5);
    EXPECT_EQ(Room(m_game).RoomName(), code);
    EXPECT_FALSE(IsCovered());
}

class LastResultsTest : public ComebackTest, public testing::WithParamInterface<bool>
{
};

TEST_P(LastResultsTest, PayWhoLeavesThemAtOnce)
{
    const int matches = RIROSave::TotalGamesPlayed.Get();
    const int level = RIROSave::GetPlayerLevel(); // The first matches give one each.
    // ASSERT needs a lambda without a result and leaves only the lambda, so the test goes on after
    // a failure here.
    const auto waitFor = [this](GameManager::Stage stage)
    {
        const GameManager& match = Flow().Game().m_game;
        for (int frame = 0; frame < 9000 && match.CurrentStage() != stage; ++frame)
            Step();
        ASSERT_EQ(match.CurrentStage(), stage);
    };
    MeetInPublic();
    WaitForBoth("PlayerHittingBall");
    EndMatch();
    waitFor(GameManager::Stage::LevelResults);
    // With true she is away for a while and leaves from the game's results, with false already
    // from the level's.
    if (GetParam())
    {
        BeAway(20);
        waitFor(GameManager::Stage::GameResults);
    }
    // Nothing may be counted yet, or the sums below wouldn't show that leaving pays.
    ASSERT_EQ(RIROSave::TotalGamesPlayed.Get(), matches);
    RIROSave::RateGameBlocked.Set(true); // So an advert comes on the way out, beneath which the phone may end the game.
    Flow().QuitToMainMenu();
    for (int frame = 0; frame < 600 && !Flow().Game().m_live.m_advertising.IsShowing(); ++frame)
        Step();
    ASSERT_TRUE(Flow().Game().m_live.m_advertising.IsShowing());
    // It is paid while the advert still shows, and not again when the popup comes: with 5 matches
    // before, both looks find 6.
    EXPECT_EQ(RIROSave::TotalGamesPlayed.Get(), matches + 1);
    WaitFor("LevelUpPopup");
    EXPECT_EQ(RIROSave::TotalGamesPlayed.Get(), matches + 1);
    EXPECT_EQ(RIROSave::GetPlayerLevel(), level + 1);
}

INSTANTIATE_TEST_SUITE_P(WhoWasAway, LastResultsTest, testing::Bool());

} // namespace Game
