#include "game/liveservices/NoLiveServices.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/match/RIROSimulation.h"
#include "game/player/NUFManager.h"
#include "game/screens/match/guidance/TutorialPopup.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

class RecordedAnalytics : public NoAnalytics
{
public:
    void FunnelNufEvent(FunnelStep step) override { m_steps.push_back(step); }
    std::size_t Count() const { return m_steps.size(); }
    std::vector<FunnelStep> Take() { return std::exchange(m_steps, {}); }

private:
    std::vector<FunnelStep> m_steps;
};

struct HasAnalytics // Before the game, which gets it.
{
    RecordedAnalytics m_analytics;
};

struct FromMenu : TutorialPopup::IContext
{
    bool TutorialPopup_FromMenu() const override { return true; }
};

class GuidanceTest : protected HasAnalytics, public ScreensTest
{
protected:
    GuidanceTest() : ScreensTest({.m_analytics = m_analytics}) {}

    // Of these objects, those that can be seen.
    static std::string Seen(std::initializer_list<std::string_view> names)
    {
        std::string seen;
        for (const std::string_view name : names)
            if (Find<Engine::RectTransform>(name))
                seen += std::string(name) + " ";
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
        m_analytics.Take(); // The menu has its own steps.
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
        for (int frame = 0; frame < 9000 && m_analytics.Count() < match.m_steps.size(); ++frame)
            Step();
        EXPECT_EQ(m_analytics.Take(), match.m_steps);
        if (match.m_part == NUFManager::FIRST_GAME)
        {
            WaitFor("LevelUpPopup");
            Pass(2);
            Press("CollectButton");
        }
        else
            Flow().QuitToMainMenu();
        WaitFor("MainMenu");
    }
}

TEST_F(GuidanceTest, PagesOfTheTutorialLeadOnOrBack)
{
    const auto readAll = [this]
    {
        for (const std::string pages : {"Shoot ", "Shoot Camera ", "Shoot Camera Race "})
        {
            EXPECT_EQ(Seen({"Shoot", "Camera", "Race"}), pages);
            Press("ContinueButton");
        }
    };
    m_analytics.Take(); // The start has its own steps.
    Flow().TriggerWithContext("TutorialPopup", FromMenu());
    Rest();
    readAll();
    WaitFor("MainMenu");
    EXPECT_EQ(m_analytics.Take(), std::vector<FunnelStep>());

    Flow().Game().m_newUsers.SetNUFPart(NUFManager::SECOND_GAME);
    Flow().Trigger("TutorialPopup");
    Rest();
    readAll();
    EXPECT_EQ(m_analytics.Take(), (std::vector{FunnelStep::GameplayTutorialDismiss, FunnelStep::PartBBegins}));
    WaitFor("WaitingForPlayers");
    Flow().QuitToMainMenu();
    WaitFor("MainMenu");
}

} // namespace Game
