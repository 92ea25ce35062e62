/*
 * Leads a new player through the tutorial and the first two matches, and checks hints, boost
 * buttons and the milestones sent to analytics. SetNUFPart chooses what a match teaches, so it
 * comes before the room is made. Seen turns what is in sight into a string and TakeSteps the
 * events into milestones, ready to be compared. TakeSteps also uses up the events, so each call
 * begins where the one before ended.
 */
#include "game/liveservices/FunnelStep.h"
#include "game/match/RIROSimulation.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "game/screens/match/guidance/TutorialPopup.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

// Given as context, it tells the popup that it was opened from the menu, so the last page leads
// back there and not into a match.
struct FromMenu : TutorialPopup::IContext
{
    bool TutorialPopup_FromMenu() const override { return true; }
};

class GuidanceTest : public ScreensTest
{
protected:
    // The milestones that analytics have heard of since the last call. Those that were left out come together with the
    // next one, and don't count.
    std::vector<FunnelStep> TakeSteps()
    {
        const std::vector<SentEvent> events = TakeEvents("funnel.nuf");
        std::vector<FunnelStep> steps;
        // Of neighbours with the same time only the last is kept: times 1, 1, 2 give the second
        // and the third event.
        for (std::size_t i = 0; i < events.size(); ++i)
            if (i + 1 == events.size() || events[i + 1].m_time != events[i].m_time)
                steps.push_back(FunnelStep(events[i].m_values.Get<int>("Progression")));
        return steps;
    }
    // Of these objects, those that can be seen.
    static std::string Seen(std::initializer_list<std::string_view> names)
    {
        std::string seen;
        for (const std::string_view name : names)
            if (Find<Engine::RectTransform>(name))
                seen += std::string(name) + " ";
        // A blank follows each name, also the last, so the expected texts have to end in one too.
        return seen;
    }
};

} // namespace

TEST_F(GuidanceTest, NewPlayersLearnOneThingBeforeEachLevel)
{
    using enum FunnelStep;
    struct Lesson
    {
        std::string m_hint;
        std::string m_boosts;
    };
    // Boosts add up over the second match, while each level shows just its own hint. The last
    // milestone in a list also ends the waiting below, so it has to be the latest to come.
    const struct
    {
        int m_part;
        std::vector<Lesson> m_lessons;
        std::vector<FunnelStep> m_steps;
    } matches[] = {
        {NUFManager::FIRST_GAME,
         {{"Shoot ", ""}, {"Camera ", ""}, {"Race ", ""}},
         {TutorialA1Dismiss, TutorialA2Dismiss, TutorialA3Dismiss, PartAEnds}},
        {NUFManager::SECOND_GAME,
         {{"Speed ", "SpeedButton "},
          {"Flight ", "SpeedButton FlightButton "},
          {"Bounce ", "SpeedButton FlightButton BounceButton "}},
         {TutorialB1Dismiss, ScoreboardB1Begins, ScoreboardB1Ends, TutorialB2Dismiss, ScoreboardB2Begins,
          ScoreboardB2Ends, TutorialB3Dismiss, ScoreboardB3Begins}}};
    for (const auto& match : matches)
    {
        Flow().Game().m_newUsers.SetNUFPart(match.m_part);
        Flow().CreatePrivateRoom(GameMode::NUF).Forget();
        for (const Lesson& lesson : match.m_lessons)
        {
            WaitFor("WaitingForPlayers");
            Pass(2);
            EXPECT_EQ(Seen({"Shoot", "Camera", "Race", "Speed", "Flight", "Bounce"}), lesson.m_hint);
            EXPECT_EQ(Seen({"SpeedButton", "FlightButton", "BounceButton"}), lesson.m_boosts);
            Press("ContinueButton");
            WaitFor("PlayerHittingBall");
            EXPECT_EQ(Seen({"Container"}), "");
            if (lesson.m_hint != "Race ") // The first match comes to its own end.
                Flow().Game().m_simulation.QueueHostEvent({.m_type = HostEventInput::EventType::EndRound});
        }
        std::vector<FunnelStep> steps;
        // The milestones of the lessons above have gathered until now. Those in the list have to
        // come exactly once; others, such as those of the start, are let through.
        for (int frame = 0; frame < 9000 && std::ranges::count(steps, match.m_steps.back()) == 0; ++frame)
        {
            Step();
            std::ranges::copy(TakeSteps(), std::back_inserter(steps));
        }
        for (const FunnelStep step : match.m_steps)
            EXPECT_EQ(std::ranges::count(steps, step), 1) << int(step);
        if (match.m_part == NUFManager::FIRST_GAME)
        {
            WaitFor("LevelUpPopup");
            Pass(2);
            EXPECT_EQ(Seen({"StoreHint"}), "") << "over the popup";
            Press("CollectButton");
            WaitFor("MainMenu");
            Pass(1);
            // The hint may show only now that the popup is closed and the menu is free.
            EXPECT_NE(Seen({"StoreHint"}), "");
        }
        else
            Flow().QuitToMainMenu();
        WaitFor("MainMenu");
    }
}

TEST_F(GuidanceTest, TheFirstMatchCountsThoughTheNetworkGoesInItsLastSecond)
{
    for (const bool comesBack : {true, false})
    {
        SCOPED_TRACE(comesBack);
        // Both rounds begin at level 1, so the second can end in a LevelUpPopup as the first did.
        RIROSave::SavePlayerLevel(1, true);
        Flow().Game().m_newUsers.SetNUFPart(NUFManager::FIRST_GAME);
        Flow().CreatePrivateRoom(GameMode::NUF).Forget();
        RIROSimulation& match = Flow().Game().m_simulation;
        for (int level = 0; level < 3; ++level)
        {
            WaitFor("WaitingForPlayers");
            Pass(2);
            Press("ContinueButton");
            WaitFor("PlayerHittingBall");
            if (level < 2)
                match.QueueHostEvent({.m_type = HostEventInput::EventType::EndRound});
        }
        // Only two levels were cut short. The third runs to its own end, and the network goes as
        // soon as its results begin.
        for (int frame = 0; frame < 9000 && match.State().m_phase != GamePhase::Results; ++frame)
            Step();
        m_isServerGone = true;
        WaitForMessage();
        // The server is back before a button is pressed, so a return can succeed. With the other
        // button she gives up the match, and it counts all the same.
        m_isServerGone = false;
        Press(comesBack ? "MessageButton1" : "MessageButton2");
        WaitFor("LevelUpPopup");
        Pass(2);
        Press("CollectButton");
        WaitFor("MainMenu");
        EXPECT_EQ(NUFManager::GetCurrentPart(), NUFManager::FIRST_MENU);
    }
}

TEST_F(GuidanceTest, PagesOfTheTutorialLeadOnOrBack)
{
    const auto readAll = [this]
    {
        // Earlier pages stay when the next one comes, unlike the hints in a match. The third press
        // finds all of them and closes the popup.
        for (const std::string pages : {"Shoot ", "Shoot Camera ", "Shoot Camera Race "})
        {
            EXPECT_EQ(Seen({"Shoot", "Camera", "Race"}), pages);
            Press("ContinueButton");
        }
    };
    TakeSteps(); // The start has its own steps.
    Flow().TriggerWithContext("TutorialPopup", FromMenu());
    Rest();
    readAll();
    WaitFor("MainMenu");
    // Reading from the menu is no milestone. The same pages before the second match report one,
    // PartBBegins.
    EXPECT_EQ(TakeSteps(), std::vector<FunnelStep>());

    Flow().Game().m_newUsers.SetNUFPart(NUFManager::SECOND_GAME);
    Flow().Trigger("TutorialPopup");
    Rest();
    readAll();
    EXPECT_EQ(TakeSteps(), std::vector{FunnelStep::PartBBegins});
    WaitFor("WaitingForPlayers");
    Flow().QuitToMainMenu();
    WaitFor("MainMenu");
}

} // namespace Game
