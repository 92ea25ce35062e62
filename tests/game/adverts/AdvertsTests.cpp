#include "packages/ui/safearea/ScreenSafeAreaChecker.h"
#include "tests/game/adverts/AdvertsTest.h"

namespace Game
{

namespace
{

using Phones::Answers;
using Phones::Question;
using VideoState = RIROAdvertising::VideoState;

constexpr const char* Placement = "DefaultRewardedVideo";

} // namespace

TEST_F(AdvertsTest, VideosPayWhenTheyWereWatched)
{
    struct Case
    {
        const char* m_script;
        bool m_paysLate;
        Answers::Manner m_manner;
        bool m_isPaid;
        bool m_isSkipped;
    };
    constexpr auto Works = Answers::Manner::Works;
    constexpr const char* Watch = "wait for AdvertClose in 30\npress AdvertClose";
    Start();
    EXPECT_EQ(m_adverts.IsVideoReady(Placement), VideoState::Available);
    std::string skipped; // As analytics learn of it, at the start and at the end.
    m_phone.m_cloudAnalytics.m_onEvent = [&skipped](const std::string& name, const Engine::JsonDictionary& values)
    {
        if (name == "AdTracking")
            skipped += std::to_string(values.Get<int>("Skipped", -1));
    };
    for (const Case& row :
         {Case{Watch, false, Works, true, false}, Case{Watch, true, Works, true, false},
          Case{"wait for AdvertSkip\nwait 5\npress AdvertSkip", false, Works, false, true},
          Case{"wait 1", false, Answers::Manner::Fails, false, false},
          Case{"wait 1", false, Answers::Manner::IsSilent, false, false}, Case{Watch, false, Works, true, false}})
    {
        m_phone.m_adverts.m_paysLate = row.m_paysLate;
        m_phone.m_answers[Question::AdvertsShow].m_manner = row.m_manner;
        const Engine::Task<bool> playing = DoInGame([this] { return m_adverts.PlayVideo("FreeChest", Placement); });
        Do(row.m_script);
        SCOPED_TRACE(row.m_script + std::to_string(row.m_paysLate) + std::to_string(int(row.m_manner)));
        EXPECT_EQ(Await(playing), row.m_isPaid);
        EXPECT_EQ(std::exchange(skipped, {}), row.m_isSkipped ? "01" : "00");
        Step(0.5F);
    }
}

TEST_F(AdvertsTest, OneInterstitialThatFailsDoesNotEndAllOthers)
{
    Start();
    const auto play = [this](Answers::Manner manner, std::string_view script)
    {
        m_phone.m_answers[Question::AdvertsShow].m_manner = manner;
        const Engine::Task<> playing = DoInGame([this] { return m_adverts.Play("ToMenu", "Back_to_menu"); });
        const bool isShowing = m_adverts.IsShowing();
        Do(script);
        while (!playing.IsComplete())
            Step(0.1F);
        DoInGame([this] { m_adverts.Cache("Match_complete"); });
        Step(6);
        DoInGame([this] { m_adverts.Cache("Match_complete"); });
        Step(1);
        return isShowing;
    };
    EXPECT_TRUE(play(Answers::Manner::Fails, "wait 1"));
    EXPECT_TRUE(play(Answers::Manner::IsSilent, "wait 1"));
    const char* close = "wait for AdvertClose in 20\npress AdvertClose";
    EXPECT_TRUE(play(Answers::Manner::Works, close));

    for (const auto manner : {Answers::Manner::Works, Answers::Manner::Fails})
    {
        m_phone.m_answers[Question::AdvertsShow] = {manner, 12}; // When the next one is ready.
        const Engine::Task<> late = DoInGame([this] { return m_adverts.Play("ToMenu", "Back_to_menu"); });
        while (!late.IsComplete())
            Step(0.1F);
        DoInGame([this] { m_adverts.Cache("Match_complete"); });
        Do(manner == Answers::Manner::Works ? close : "wait 5");
        m_phone.m_answers[Question::AdvertsShow].m_seconds = 0;
        EXPECT_TRUE(play(Answers::Manner::Works, close));
    }

    DoInGame([this] { m_adverts.DisableAds(); });
    EXPECT_FALSE(play(Answers::Manner::Works, "wait 1"));
}

TEST_F(AdvertsTest, TheInterfaceKeepsClearOfTheBanner)
{
    Start();
    const auto top = [this]
    { return DoInGame([] { return UI::ScreenSafeAreaChecker::Current().SafeAreaRatio().m_topOffset; }); };
    EXPECT_NEAR(top(), 50.0F * 420 / 160 / 2340, 0.0001F);
    DoInGame(
        []
        {
            Engine::Device& device = Engine::Device::Current(); // Another application takes half of the screen.
            device.m_screenHeight /= 2;
            device.m_safeArea.height = float(device.m_screenHeight);
        });
    Step(0.1F);
    EXPECT_NEAR(top(), 50.0F * 420 / 160 / 1170, 0.0001F);
    DoInGame([this] { m_adverts.DisableAds(); });
    EXPECT_EQ(top(), 0);
}

} // namespace Game
