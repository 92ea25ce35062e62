#include "engine/device/DeepLinks.h"
#include "game/data/BalancingManager.h"
#include "game/followers/MatchServices.h"
#include "game/interface/RateGameManager.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

class RateGameTest : public ScreensTest
{
protected:
    // The next number of levels after which the game asks.
    int LevelsToQuestion()
    {
        for (int level = 0; level < 1000; ++level)
        {
            if (m_rating.CanShowRateGame())
                return level;
            Flow().Game().m_live.m_matchReports.LevelEnd({});
        }
        return -1;
    }

    const RateGameManager& m_rating = Flow().Game().m_rating;
};

TEST_F(RateGameTest, AsksAgainLaterAndNeverAfterAnAnswer)
{
    const std::vector<std::int32_t>& delays = Flow().Game().m_balancing.GetSettings<MiscSettings>().m_rateGameDelays;
    ASSERT_GE(delays.size(), 2U);
    EXPECT_EQ(LevelsToQuestion(), 4);
    for (std::size_t skips = 0; skips < delays.size() + 2; ++skips)
    {
        Flow().Trigger("RateGamePopup");
        Rest();
        Press("ThumbsUpButton");
        Press("SkipButton");
        Rest();
        EXPECT_EQ(LevelsToQuestion(), delays[std::min(skips, delays.size() - 1)]);
    }
    Flow().Trigger("RateGamePopup");
    Rest();
    Press("ThumbsDownButton");
    Press("FeedbackButton");
    Rest();
    EXPECT_EQ(LevelsToQuestion(), -1);
}

TEST_F(RateGameTest, AsksOnceALinkHasLedToTheMenu)
{
    Fire("Store");
    std::vector<std::string> states;
    Flow().OnStateChangeEnd().Add([&](const Flow::FlowContext& change)
                                  { states.push_back(change.TargetActiveState()->Name()); });
    Engine::DeepLinks::Current().Open("tavelu-parvolo://Menu");
    Flow().Popups().Add({"RateGamePopup"});
    Pass(3);
    EXPECT_EQ(states, (std::vector<std::string>{"MainMenu", "RateGamePopup"}));
}

} // namespace Game
