#include "engine/audio/Audio.h"
#include "engine/scenes/Assets.h"
#include "game/followers/GameManager.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/liveservices/RIROAdvertising.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RealtimeManager.h"
#include "game/player/BoostManager.h"
#include "game/stage/GoalFlag.h"
#include "game/stage/camera/CameraDolly.h"
#include "game/stage/hand/ToyInputManager.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

TEST_F(ScreensTest, OnePressPlaysAMatchAndAnAnswerLeavesIt)
{
    Press("PlayButton");
    WaitFor("LobbyUI");
    Press("LeaveButton");
    Press("MessageButton1"); // No.
    WaitFor("PlayerHittingBall");
    EXPECT_TRUE(Engine::FindObject<GoalFlag>()->HasDesign()); // Though nobody has won yet.
    Press("LeaveButton");
    Press("MessageButton2");
    WaitFor("MainMenu");
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0);

    Press("PlayButton");
    WaitFor("LobbyUI");
}

TEST_F(ScreensTest, WithoutAServerThePlayerHearsOfItAndComesBackToTheMenu)
{
    for (const std::string station : {"MainMenu", "LobbyUI", "PlayerHittingBall", "LevelResults"})
    {
        SCOPED_TRACE(station);
        m_isServerGone = false;
        if (station != "MainMenu")
            Press("PlayButton");
        if (station == "LevelResults")
        {
            WaitFor("PlayerHittingBall");
            m_game.Simulation().QueueHostEvent({.m_type = HostEventInput::EventType::EndRound});
        }
        WaitFor(station);
        m_isServerGone = true;
        if (station == "MainMenu")
            Press("PlayButton");
        WaitForMessage();
        Press("MessageButton2"); // Giving up.
        WaitFor("MainMenu");
    }
}

TEST_F(ScreensTest, WhoLeavesWhileItReconnectsStaysInTheMenu)
{
    Press("PlayButton");
    WaitFor("PlayerHittingBall");
    m_isServerGone = true;
    Pass(2);
    Flow().QuitToMainMenu();
    WaitFor("MainMenu");
    m_isServerGone = false;
    Pass(30);
    EXPECT_FALSE(Flow().Game().m_realtime.Layer().HasJoinedRoom());
    EXPECT_EQ(m_screens.State(), "MainMenu");
}

// The old level still waits for the advert's end when the next match asks for its own.
TEST_F(ScreensTest, WhoLosesAMatchBehindAnAdvertSeesTheNextCourse)
{
    Press("PlayButton");
    WaitFor("PlayerHittingBall");
    m_game.Simulation().QueueHostEvent({.m_type = HostEventInput::EventType::EndRound});
    WaitFor("LevelResults");
    m_game.Simulation().GetMatch().State().m_interstitialCounter = 0; // One is due.
    for (int frame = 0; frame < 1800 && !Flow().Game().m_live.m_advertising.IsShowing(); ++frame)
        Step();
    ASSERT_TRUE(Flow().Game().m_live.m_advertising.IsShowing());
    Flow().Game().m_realtime.Disconnect(Realtime::ErrorCode::StateHashMismatch);
    WaitFor("LobbyUI");
    WaitFor("PlayerHittingBall");
    EXPECT_TRUE(Engine::FindObject<GoalFlag>());
}

TEST_F(ScreensTest, AMatchThatFailsMakesWayForAnother)
{
    struct Failing : IRollbackTickHandler
    {
        explicit Failing(const bool& fails) : m_fails(fails) {}
        void Tick() override
        {
            if (m_fails)
                throw std::runtime_error("as after a state that makes no sense");
        }
        const bool& m_fails;
    };
    bool fails = false;
    m_game.Simulation().AddHandler(std::make_unique<Failing>(fails));
    Press("PlayButton");
    WaitFor("PlayerHittingBall");
    const auto code = [this] { return Flow().Game().m_realtime.Layer().GetRoom().RoomName(); };
    const std::string room = code();
    fails = true;
    Step();
    fails = false;
    WaitFor("LobbyUI");
    EXPECT_NE(code(), room);
    EXPECT_FALSE(Flow().Game().m_messages.IsShowing());
    WaitFor("PlayerHittingBall");
}

class MatchDisplayTest : public ScreensTest
{
protected:
    MatchDisplayTest()
    {
        Press("PlayButton");
        WaitFor("LobbyUI");
    }
};

TEST_F(MatchDisplayTest, CountsDownAStepEachSecond)
{
    WaitFor("Countdown");
    std::vector<std::pair<std::string, int>> steps;
    for (int frame = 0; frame < 300; ++frame, Step())
        for (const std::string step : {"RoundTitle", "Two", "One", "Go"})
            if (Find<Engine::Transform>(step))
            {
                if (steps.empty() || steps.back().first != step)
                    steps.emplace_back(step, 0);
                ++steps.back().second;
            }
    ASSERT_EQ(steps.size(), 4);
    for (std::size_t i = 0; i < steps.size(); ++i)
    {
        EXPECT_EQ(steps[i].first, (std::array{"RoundTitle", "Two", "One", "Go"})[i]);
        EXPECT_NEAR(steps[i].second, 59, 3) << steps[i].first; // Frames of a second.
    }
}

TEST_F(MatchDisplayTest, ArmsOneBoostAtATime)
{
    WaitFor("PlayerHittingBall");
    Flow().Game().m_boosts.SaveBoostValue(BoostType::Bounce, 0);
    const struct
    {
        std::string m_button;
        BoostType m_armed;
    } presses[] = {
        {"SpeedButton", BoostType::Speed}, {"FlightButton", BoostType::Wings}, {"FlightButton", BoostType::None},
        {"SpeedButton", BoostType::Speed}, {"BounceButton", BoostType::None}, // There is none left.
    };
    for (const auto& [button, armed] : presses)
    {
        SCOPED_TRACE(button);
        auto& pressed = *Find<RIROSuperToggle>(button);
        pressed.SetIsOn(!pressed.IsOn());
        for (int frame = 0; frame < 20; ++frame)
            Step();
        EXPECT_EQ(m_game.Simulation().LocalBall()->m_currentBoost, armed);
        EXPECT_EQ(pressed.IsOn(), armed != BoostType::None);
        EXPECT_EQ(pressed.Group()->AnyTogglesOn(), pressed.IsOn());
    }

    const auto& speed = *Find<RIROSuperToggle>("SpeedButton");
    Find<RIROSuperToggle>("SpeedButton")->SetIsOn(true);
    Pass(0.5F);
    EXPECT_TRUE(speed.IsOn());
    m_game.Simulation().QueueAction({.m_type = PlayerInput::InputType::Drowned});
    Pass(0.5F);
    EXPECT_EQ(m_game.Simulation().LocalBall()->m_currentBoost, BoostType::None);
    EXPECT_FALSE(speed.IsOn());
}

TEST_F(MatchDisplayTest, TellsWhenTheFinalStandingsClose)
{
    WaitFor("PlayerHittingBall");
    m_game.Simulation().GetMatch().State().m_totalCompletedLevels = 4;
    Pass(60); // Nobody shoots, but for bots.
    WaitFor("LevelUpPopup");
    Pass(2);
    Press("CollectButton");
    Rest();
    const auto& text = *Find<UI::LocaliseSmartText>("TimeToLeave");
    const double left = Flow().Game().m_game.SecondsUntilNextPhase();
    EXPECT_GT(left, 60);
    EXPECT_TRUE(text.TextComponent()->GetText().ends_with(std::to_string(int(left))))
        << text.TextComponent()->GetText();
    Pass(float(left) - 2);
    EXPECT_EQ(m_screens.State(), "GameResults");
    for (; m_screens.State() == "GameResults"; Step())
        ASSERT_LE(Flow().Game().m_game.SecondsUntilNextPhase(), 3); // Also once there is no next one.
    WaitFor("MainMenu");
}

TEST_F(MatchDisplayTest, TellsPlayersInTheHoleOnceThatATapShowsTheOthers)
{
    WaitFor("PlayerHittingBall");
    EXPECT_FALSE(Find<Engine::Transform>("WatchHint"));
    m_game.Simulation().QueueAction({.m_type = PlayerInput::InputType::Goal});
    WaitFor("Spectating");
    Pass(0.5F);
    EXPECT_TRUE(Find<Engine::Transform>("WatchHint"));

    // Even at the ball that nobody sees any more.
    const Engine::Vector3 seen = Engine::FindObject<CameraDolly>()->GetCamera().WorldToScreenPoint(
        m_game.Simulation().LocalBall()->Body().m_position);
    Engine::PointerEventData finger;
    finger.m_position = {seen.x, seen.y};
    auto& screen = *Engine::FindObject<ToyInputManager>();
    screen.OnPointerDown(finger);
    screen.OnPointerUp(finger);
    Pass(0.5F);
    EXPECT_FALSE(Find<Engine::Transform>("WatchHint"));
    WaitFor("PlayerHittingBall");
    m_game.Simulation().QueueAction({.m_type = PlayerInput::InputType::Goal});
    WaitFor("Spectating");
    Pass(0.5F);
    EXPECT_FALSE(Find<Engine::Transform>("WatchHint"));
}

TEST_F(MatchDisplayTest, WhoIsInTheHoleHearsNoAlarmOverTheirOwnMusic)
{
    Engine::Audio& audio = Engine::Audio::Current();
    audio.LoadBank(Engine::BuiltFolder() / "streaming_assets/Sounds.bank");
    const Engine::AudioBus& timers = audio.Bus("bus:/SFX/Timers");
    WaitFor("PlayerHittingBall");
    EXPECT_GT(timers.HeardVolume(), 0);
    m_game.Simulation().QueueAction({.m_type = PlayerInput::InputType::Goal});
    WaitFor("Spectating");
    EXPECT_EQ(timers.HeardVolume(), 0);
    WaitFor("Countdown");
    EXPECT_GT(timers.HeardVolume(), 0);
}

TEST_F(MatchDisplayTest, ButtonsWorkInANewLevelThoughTheLastOneEndedUnderAFinger)
{
    WaitFor("PlayerHittingBall");
    Engine::PointerEventData finger;
    auto& screen = *Engine::FindObject<ToyInputManager>();
    screen.OnPointerDown(finger);
    m_game.Simulation().QueueAction({.m_type = PlayerInput::InputType::Goal});
    WaitFor("LevelResults");
    screen.OnPointerUp(finger);
    WaitFor("PlayerHittingBall");
    EXPECT_EQ(Obstacle("LeaveButton"), "");
}

TEST_F(MatchDisplayTest, TheBackKeyOpensTheSettings)
{
    WaitFor("PlayerHittingBall");
    Flow().OnBackKey().Raise();
    Rest();
    EXPECT_EQ(Active(), "Settings");
}

TEST_F(ScreensTest, OnceTheServerIsBackThePlayerCanGoOn)
{
    for (const std::string station : {"LobbyUI", "PlayerHittingBall"})
    {
        SCOPED_TRACE(station);
        Press("PlayButton");
        WaitFor(station);
        m_isServerGone = true;
        WaitForMessage();
        m_isServerGone = false;
        Press("MessageButton1"); // Once more.
        for (int frame = 0; frame < 1000 && !Flow().Game().m_realtime.Layer().IsConnected(); ++frame)
            Step();
        WaitFor("PlayerHittingBall");
        Press("LeaveButton");
        Press("MessageButton2");
        WaitFor("MainMenu");
    }
}

} // namespace Game
