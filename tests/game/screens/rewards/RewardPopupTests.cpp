#include "game/customization/CustomizationUtils.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/screens/rewards/RewardPopup.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

class RewardPopupTest : public ScreensTest
{
protected:
    using State = RewardPopup::RewardState;

    void Give(const std::vector<PrizeInstance>& prizes)
    {
        Flow().Game().m_economy.m_rewards.GiveRewards(RewardInstance(prizes), {.m_showsPopup = true});
        Rest();
        ASSERT_EQ(Active(), "RewardPopup");
    }
    static PrizeInstance Parts(Customization item, int count)
    {
        return {PrizeType::Duplicate, std::int32_t(item.m_type), item.m_id, count};
    }

    // The seconds until then.
    float WaitFor(State state)
    {
        float seconds = 0;
        for (; CurrentState() != state && seconds < 60; seconds += 0.017F)
            Step();
        EXPECT_EQ(CurrentState(), state);
        return seconds;
    }
    static State CurrentState() { return Engine::FindObject<RewardPopup>()->CurrentState(); }
    static void Tap() { Find<Engine::Button>("Screen")->m_onClick.Raise(); }
    // There is another one in the menu below.
    static std::string Coins()
    {
        const auto* counter = Engine::FindObject<RewardPopup>()->Find<CurrencyDisplayUI>();
        return counter->GetGameObject().GetComponentInChildren<UI::SmartText>()->GetText();
    }
    static std::string Text(std::string_view name) { return Find<UI::SmartText>(name)->GetText(); }

    const Customization m_item{CustomizationType::Balls, 3};
    const int m_needed = CustomizationUtils::GetRequiredDuplicatesForCustomization(m_item);
};

TEST_F(RewardPopupTest, TheCounterShowsWhatThePlayerHasWhenTheCoinsArrive)
{
    Flow().Game().m_economy.m_currency.AddCoins(780);
    Give({Prizes::SoftCurrency(120)});
    EXPECT_EQ(Flow().Game().m_economy.m_currency.Coins(), 900);
    EXPECT_EQ(Coins(), "780");
    WaitFor(State::Opening);
    EXPECT_EQ(Coins(), "780");
    WaitFor(State::Closeable);
    Pass(4);
    EXPECT_EQ(Coins(), "900");
    Tap();
    Rest();
    EXPECT_EQ(Active(), "MainMenu");
}

TEST_F(RewardPopupTest, OpensByItselfAndFasterForThoseWhoTap)
{
    const std::vector<PrizeInstance> prizes{
        Prizes::Boost(BoostType::Speed, 1), Prizes::Boost(BoostType::Wings, 1), Prizes::SoftCurrency(5)};
    Give(prizes);
    EXPECT_NEAR(WaitFor(State::Opening), 5, 0.5F);
    const float slow = WaitFor(State::Opened);
    Tap(); // Too early to close it.
    EXPECT_EQ(CurrentState(), State::Opened);
    WaitFor(State::Closeable);
    Tap();
    Rest();

    Give(prizes);
    Tap();
    EXPECT_EQ(CurrentState(), State::Opening);
    Tap();
    Tap();
    EXPECT_EQ(CurrentState(), State::SkippedOpening);
    EXPECT_LT(WaitFor(State::Opened), slow / 3);
    Pass(6); // The automatic opening is over, too.
    EXPECT_EQ(CurrentState(), State::Closeable);
}

TEST_F(RewardPopupTest, EachPrizeHasAnIcon)
{
    Give(
        {Prizes::SoftCurrency(1), Prizes::Boost(BoostType::Wings, 1), Prizes::PlayerLevel(1), Prizes::PlayerXP(1),
         Parts(m_item, 1)});
    Pass(1);
    const std::vector<RewardFlight*> shown = Engine::FindObjects<RewardFlight>(true);
    EXPECT_EQ(shown.size(), 5U);
    for (const RewardFlight* prize : shown)
        for (const auto* image : prize->GetGameObject().GetComponentsInChildren<Engine::UIImage>(true))
            if (image->Name() == "Icon" || image->Name() == "FinalIcon")
                EXPECT_TRUE(image->ActiveSprite());
}

TEST_F(RewardPopupTest, PartsFillTheItemsBar)
{
    CustomizationUtils::AddDuplicates(m_item, 2);
    Give({Parts(m_item, 3)});
    Tap();
    WaitFor(State::Closeable);
    Pass(1);
    EXPECT_EQ(Text("Quantity"), "+3");
    EXPECT_EQ(Text("Current"), "5");
    EXPECT_EQ(Text("Required"), std::to_string(m_needed));
    EXPECT_EQ(Find<Engine::Transform>("NewItem"), nullptr);
    Tap();
    Rest();

    // More than the item needs become coins.
    Give({Parts(m_item, m_needed)});
    EXPECT_TRUE(CustomizationUtils::IsCustomizationUnlocked(m_item));
    Tap();
    WaitFor(State::Closeable);
    Pass(1);
    EXPECT_EQ(Text("Current"), std::to_string(m_needed));
    EXPECT_NE(Find<Engine::Transform>("NewItem"), nullptr);
    EXPECT_EQ(Engine::FindObjects<RewardFlight>().size(), 2U);
    Pass(4);
    EXPECT_EQ(Coins(), std::to_string(Flow().Game().m_economy.m_currency.Coins()));

    Tap();
    Rest();
    EXPECT_EQ(Active(), "CustomizationUnlockedPopup");
}

} // namespace Game
