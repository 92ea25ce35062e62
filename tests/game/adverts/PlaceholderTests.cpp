#include "packages/ui/safearea/ScreenSafeAreaChecker.h"
#include "tests/game/adverts/AdvertsTest.h"

namespace Game
{

class PlaceholderTest : public AdvertsTest
{
protected:
    PlaceholderTest() : AdvertsTest(false) {}
};

TEST_F(PlaceholderTest, VideosEndAsOnePresses)
{
    Start();
    struct Case
    {
        const char* m_script;
        bool m_isPaid;
    };
    for (const Case& row :
         {Case{"wait for SucceedButton\npress SucceedButton", true}, Case{"press FailButton", false},
          Case{"wait for CloseButton in 30\npress CloseButton", true}})
    {
        ASSERT_EQ(m_adverts.IsVideoReady("any"), RIROAdvertising::VideoState::Available);
        const Engine::Task<bool> playing = DoInGame([this] { return m_adverts.PlayVideo("FreeChest", "any"); });
        Do(row.m_script);
        EXPECT_EQ(Await(playing), row.m_isPaid) << row.m_script;
    }

    const Engine::Task<> playing = DoInGame([this] { return m_adverts.Play("ToMenu", "Back_to_menu"); });
    EXPECT_TRUE(m_adverts.IsShowing());
    Do("press FailButton");
    Step(0.1F);
    EXPECT_TRUE(playing.IsComplete());
}

TEST_F(PlaceholderTest, TheBannerCoversNothing)
{
    Start();
    const auto top = [this]
    { return DoInGame([] { return UI::ScreenSafeAreaChecker::Current().SafeAreaRatio().m_topOffset; }); };
    EXPECT_GT(top(), 0);
    DoInGame([this] { m_adverts.DisableAds(); });
    EXPECT_EQ(top(), 0);
}

TEST_F(PlaceholderTest, TheOfferwallKeepsItsCredits)
{
    Start();
    std::vector<std::pair<int, int>> credited;
    int closed = 0;
    m_services.Adverts().OfferwallAdCredited.Add([&](int credits, int all) { credited.emplace_back(credits, all); });
    m_services.Adverts().OfferwallClosed.Add([&] { ++closed; });
    const auto offerwall = [this](const std::string& placement) -> Adverts::Offerwall&
    { return *DoInGame([&] { return m_services.Adverts().GetOfferwall(placement); }); };
    DoInGame([&] { offerwall("").Show(); });
    Do("press Add50Button\npress Add10Button\npress CloseButton");
    DoInGame([&] { offerwall("default").SpendCredits(80); });

    EXPECT_EQ(credited, (std::vector<std::pair<int, int>>{{50, 50}, {10, 60}, {-80, -20}}));
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(DoInGame([&] { return offerwall("another").Credits(); }), 0);
}

} // namespace Game
