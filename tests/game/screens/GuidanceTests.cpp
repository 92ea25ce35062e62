/*
 * Follows the tutorial through its hints, the boost buttons on show and the funnel steps that it
 * reports. The fixture gives the flow a copy of its services in which only the analytics differ,
 * so that the steps can be read back. One test plays the two guided matches level by level, the
 * other turns the pages of the popup, once from the menu and once on the way to a match.
 */
#include "game/match/RIROSimulation.h"
#include "game/player/NUFManager.h"
#include "game/screens/guidance/TutorialPopup.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

class RecordedAnalytics : public NoAnalytics
{
public:
    void FunnelNufEvent(FunnelStep step) override { m_steps.push_back(step); }
    // Empties the record, so a comparison covers only the steps since the last call.
    std::vector<FunnelStep> Take() { return std::exchange(m_steps, {}); }

private:
    std::vector<FunnelStep> m_steps;
};

struct FromMenu : TutorialPopup::IContext
{
    bool TutorialPopup_FromMenu() const override { return true; }
};

class GuidanceTest : public ScreensTest
{
protected:
    GuidanceTest()
    {
        const LiveServices live = m_services.m_live;
        // Builds the set anew in place, with the recorder as its analytics and the other five
        // services as they were. They come from the copy above, because the old set is overwritten
        // here.
        std::construct_at(
            &m_services.m_live,
            LiveServices{
                m_analytics, live.m_advertising, live.m_consent, live.m_notifications, live.m_cloudSave, live.m_store});
        Flow().m_services = &m_services;
    }
    // The flow belongs to the base class and outlives m_services, so it must stop pointing there
    // before the copy is gone.
    ~GuidanceTest() override { Flow().m_services = &m_originalServices; }

    // Of these objects, those that can be seen.
    static std::string Seen(std::initializer_list<std::string_view> names)
    {
        // The answer follows the order of the names asked for, with a space after each: "Shoot
        // Camera ". Nothing seen gives an empty string.
        std::string seen;
        for (const std::string_view name : names)
            for (const auto* transform : Engine::FindObjects<Engine::RectTransform>())
                if (transform->Name() == name)
                    seen += transform->Name() + " ";
        return seen;
    }

    RecordedAnalytics m_analytics;
    // Has to come before m_services, which is copied from it.
    const ScreenServices& m_originalServices = Flow().Game();
    ScreenServices m_services = m_originalServices;
};

} // namespace

TEST_F(GuidanceTest, NewPlayersLearnOneThingBeforeEachLevel)
{
    struct Lesson
    {
        std::string m_hint;
        std::string m_boosts;
        FunnelStep m_dismissed;
    };
    // In the second match the boosts add up: Speed alone, then Flight with it, then all three.
    const std::pair<int, std::vector<Lesson>> matches[] = {
        {NUFManager::FIRST_GAME,
         {{"Shoot ", "", FunnelStep::TutorialA1Dismiss},
          {"Camera ", "", FunnelStep::TutorialA2Dismiss},
          {"Race ", "", FunnelStep::TutorialA3Dismiss}}},
        {NUFManager::SECOND_GAME,
         {{"Speed ", "SpeedButton ", FunnelStep::TutorialB1Dismiss},
          {"Flight ", "SpeedButton FlightButton ", FunnelStep::TutorialB2Dismiss},
          {"Bounce ", "SpeedButton FlightButton BounceButton ", FunnelStep::TutorialB3Dismiss}}}};
    for (const auto& [part, lessons] : matches)
    {
        m_services.m_newUsers.SetNUFPart(part);
        Flow().CreatePrivateRoom(GameMode::NUF).Forget();
        for (const Lesson& lesson : lessons)
        {
            WaitFor("WaitingForPlayers");
            // About two seconds, 120 frames of 17 ms, for the hint to appear.
            for (int frame = 0; frame < 120; ++frame)
                Step();
            // Asks for all six hints, so that a wrong one beside the right one fails too.
            EXPECT_EQ(Seen({"Shoot", "Camera", "Race", "Speed", "Flight", "Bounce"}), lesson.m_hint);
            EXPECT_EQ(Seen({"SpeedButton", "FlightButton", "BounceButton"}), lesson.m_boosts);
            Press("ContinueButton");
            EXPECT_EQ(m_analytics.Take(), std::vector{lesson.m_dismissed});
            WaitFor("PlayerHittingBall");
            EXPECT_EQ(Seen({"Container"}), "");
            // Ends the level without playing it, which brings on the next lesson.
            m_services.m_simulation.QueueHostEvent({.m_type = HostEventInput::EventType::EndRound});
        }
        Flow().QuitToMainMenu();
        WaitFor("MainMenu");
        // Drops what quitting may have reported, or it would count for the next match's first
        // lesson.
        m_analytics.Take();
    }
}

TEST_F(GuidanceTest, PagesOfTheTutorialLeadOnOrBack)
{
    const auto readAll = [this]
    {
        // Earlier pages stay in sight as the next one joins them.
        for (const std::string pages : {"Shoot ", "Shoot Camera ", "Shoot Camera Race "})
        {
            EXPECT_EQ(Seen({"Shoot", "Camera", "Race"}), pages);
            Press("ContinueButton");
        }
    };
    // Opened with this context, the last page leads back to the menu and no funnel step is
    // reported.
    Flow().TriggerWithContext("TutorialPopup", FromMenu());
    Rest();
    readAll();
    WaitFor("MainMenu");
    EXPECT_EQ(m_analytics.Take(), std::vector<FunnelStep>());

    // Without a context the same pages lead on into a match, and two steps are reported: the
    // dismissal and the beginning of part B.
    m_services.m_newUsers.SetNUFPart(NUFManager::SECOND_GAME);
    Flow().Trigger("TutorialPopup");
    Rest();
    readAll();
    EXPECT_EQ(m_analytics.Take(), (std::vector{FunnelStep::GameplayTutorialDismiss, FunnelStep::PartBBegins}));
    WaitFor("WaitingForPlayers");
}

} // namespace Game
