#include "game/customization/VisualDataManager.h"
#include "game/player/NUFManager.h"
#include "game/screens/chests/ChestContents.h"
#include "game/utils/ConstUtils.h"
#include "packages/tutorial/view/TutorialViewController.h"
#include "tests/game/economy/Ledger.h"
#include "tests/game/screens/ScreensTest.h"

#include <random>

namespace Game
{

namespace
{

class ChestScreensTest : public ScreensTest
{
protected:
    // Without a shop nothing is won but by chests.
    ChestScreensTest() : ScreensTest(Phones::Question::ShopSupport) {}

    Economy& TheEconomy() const { return Flow().Game().m_economy; }
    void Show(const ChestInfo& chest)
    {
        Flow().TriggerWithContext("ChestInfoPopup", chest);
        Rest();
    }
    void ShowHeld(std::size_t index)
    {
        const ChestManager::Chest chest = TheEconomy().m_chests.ChestInstances().at(index);
        Show({Definition(chest->ChestID()), chest});
    }
    const ChestDefinition* Definition(std::string_view id) const
    {
        return Flow().Game().m_balancing.Get<ChestBalancingData>().GetChest(id);
    }

    static std::string ThingsToPress()
    {
        std::string things;
        for (const char* button :
             {"StartButton", "VideoButton", "CoinsButton", "OkButton", "OpenButton", "BuyButton", "FreeButton"})
            if (Find<Engine::Button>(button))
                things += std::string(button) + " ";
        return things;
    }

    std::vector<Engine::Button*> ButtonsInReach() const;
    // For buying chests and opening them early, as analytics have heard of it since the last call.
    std::vector<int> TakeSpent()
    {
        std::vector<int> spent;
        for (const SentEvent& event : TakeEvents("CurrencySpent"))
            if (event.m_values.Get<std::string>("CurrencyType") == "Premium")
                spent.push_back(event.m_values.Get<int>("Amount"));
        return spent;
    }
    // Likewise.
    std::vector<PrizeInstance> TakeGained();
};

std::vector<PrizeInstance> ChestScreensTest::TakeGained()
{
    using enum CustomizationType;
    std::map<std::string, PrizeInstance> prizes{{"Premium", Prizes::SoftCurrency(0)}};
    for (const BoostType boost : AllBoosts)
        prizes[std::string(ConstUtils::GetString(boost))] = Prizes::Boost(boost, 0);
    for (const CustomizationType type : {Balls, Flags, Trails, GoalVFX})
        for (const AVisualDefinition* item :
             Flow().Game().m_visuals.GetCustomisationDatabase(type).GetDefinitions(true))
            for (const PrizeType kind : {PrizeType::Customisation, PrizeType::Duplicate})
                prizes[CustomizationUtils::GetANXString({type, item->m_id}, kind == PrizeType::Duplicate)] = {
                    kind, std::int32_t(type), item->m_id, 0};
    std::vector<PrizeInstance> gained;
    for (const SentEvent& event : TakeEvents("CurrencyGained"))
        gained.emplace_back(prizes.at(event.m_values.Get<std::string>("CurrencyType"))).m_quantity =
            event.m_values.Get<int>("Amount");
    return gained;
}

// But for those that lead into a match, or out of the game.
std::vector<Engine::Button*> ChestScreensTest::ButtonsInReach() const
{
    constexpr std::string_view Elsewhere[] = {"PlayButton", "FriendsButton", "ShareButton", "QuitButton"};
    std::vector<Engine::Button*> buttons;
    for (Engine::Button* button : Engine::FindObjects<Engine::Button>())
        if (button->IsInteractable() && std::ranges::count(Elsewhere, button->Name()) == 0 &&
            Script::LookAt(button->GetTransform(), true).m_obstacle.empty())
            buttons.push_back(button);
    std::ranges::sort(buttons, {}, [](const Engine::Button* button) { return button->Name(); });
    return buttons;
}

class PressingTwiceTest : public ChestScreensTest, public testing::WithParamInterface<unsigned>
{
};

} // namespace

TEST_F(ChestScreensTest, EachStateOffersItsOwnThing)
{
    NUFManager::Instance()->SkipNUF();
    ChestManager& chests = TheEconomy().m_chests;
    for (int i = 0; i < 2; ++i)
        chests.TryGiveEarnedChest();
    TheEconomy().m_currency.AddCoins(100'000);

    ShowHeld(0);
    EXPECT_EQ(ThingsToPress(), "StartButton ");
    Press("StartButton");
    Find<Engine::Button>("CoinsButton")->m_onClick.Raise(); // They lie in the same place.
    EXPECT_EQ(TheEconomy().m_currency.Coins(), 100'000);
    EXPECT_EQ(ThingsToPress(), "VideoButton CoinsButton ");
    Fire("Back");
    ShowHeld(1);
    EXPECT_EQ(ThingsToPress(), "OkButton ");
    Fire("Back");

    const auto left = chests.ChestInstances()[0]->Tracker().GetTotalTime();
    m_clock->Advance(left - std::chrono::seconds(20));
    ShowHeld(0);
    EXPECT_EQ(ThingsToPress(), "CoinsButton "); // For nothing.
    m_clock->Advance(std::chrono::seconds(20));
    Pass(1.1F);
    EXPECT_EQ(ThingsToPress(), "OpenButton ");
    Fire("Back");

    Show({Definition("coin_chest_2")});
    EXPECT_EQ(ThingsToPress(), "BuyButton ");
    Fire("Back");
    Show({Definition("free_chest_1"), chests.FreeChest(), ChestInfo::ChestState::AdReward});
    EXPECT_EQ(ThingsToPress(), "FreeButton ");
    Fire("Back");
    Show({});
    WaitFor("MainMenu");
}

TEST_F(ChestScreensTest, TheMakersLearnOfAChestOpenedEarlyForNothing)
{
    NUFManager::Instance()->SkipNUF();
    ChestManager& chests = TheEconomy().m_chests;
    chests.TryGiveEarnedChest();
    ShowHeld(0);
    Press("StartButton");
    m_clock->Advance(chests.ChestInstances()[0]->Tracker().GetTotalTime() - std::chrono::seconds(20));
    Pass(1.1F);
    Press("CoinsButton");
    WaitFor("RewardPopup");
    EXPECT_EQ(TakeSpent(), std::vector{0});
}

TEST_F(ChestScreensTest, PrizesOfAKindAreToldTogether)
{
    using enum PrizeType;
    const auto preview = [](std::vector<PrizeDefinition> prizes)
    {
        RewardDefinition reward;
        reward.m_prizes = std::move(prizes);
        return ChestContentsGroup::CalculateRewards(reward);
    };
    const PrizeDefinition item{Customisation, -1, -1, 1, 1};
    const PrizeDefinition copies{Duplicate, 1, 2, 4, 6};
    const PrizeDefinition boosts{Boost, -1, -1, 2, 3};
    using Lines = std::vector<ChestContents::ChestReward>;
    EXPECT_EQ(preview({item, copies, boosts, copies}), (Lines{{Duplicate, 9, 13}, {Boost, 2, 3}}));
    EXPECT_EQ(preview({copies, item}), (Lines{{Duplicate, 4, 6}, {Customisation, 1, 1}}));
}

TEST_F(ChestScreensTest, NewPlayersAreLedToTheirFirstChest)
{
    const Tutorial::TutorialDarkenator& dark = Flow().Game().m_tutorial.Darkenator();
    NUFManager::Instance()->SetNUFPart(NUFManager::FIRST_MENU);
    Fire("Settings");
    Fire("Back");
    EXPECT_NE(Obstacle("PlayButton"), "");
    EXPECT_EQ(Obstacle("StoreTab"), "");
    Fire("Store");

    Pass(1);
    EXPECT_NE(Obstacle("CoinChest1"), "");
    Press("Hole");
    Press("CoinChest1");
    WaitFor("ChestInfoPopup");
    Pass(1);
    EXPECT_NE(Obstacle("BuyButton"), "");
    EXPECT_NE(Obstacle("CloseButton"), "");
    Press("Hole");
    Press("BuyButton");
    WaitFor("RewardPopup");
    EXPECT_FALSE(dark.Visible());
    EXPECT_EQ(NUFManager::GetCurrentPart(), NUFManager::SECOND_GAME);
    EXPECT_EQ(TheEconomy().m_currency.Coins(), 0);
    EXPECT_EQ(CustomizationUtils::GetAllUnseenCustomizations().size(), 1U);
}

// Chance may leave out some buttons, where these press them all.
constexpr unsigned FixedSeeds[] = {1, 5};

TEST_P(PressingTwiceTest, WhateverIsPressedTwiceIsGivenAndPaidOnce)
{
    std::mt19937 random(GetParam());
    const auto draw = [&random](std::size_t end) { return random() % end; };
    NUFManager::Instance()->SkipNUF();
    Economy& economy = TheEconomy();
    economy.m_currency.AddCoins(8000);
    Ledger expected = Ledger::Of(economy);
    std::string story;
    for (int step = 0; step < 150; ++step)
    {
        if (draw(8) == 0)
            expected.m_chestCount += economy.m_chests.TryGiveEarnedChest();
        if (draw(10) == 0)
            m_clock->Advance(std::chrono::minutes(draw(600)));
        if (draw(6) == 0)
            Flow().Trigger(draw(2) == 0 ? "Store" : "MainMenu");
        Pass(float(draw(10)) / 10);
        for (int press = 0; press < 3; ++press)
        {
            const std::vector<Engine::Button*> buttons = ButtonsInReach();
            if (buttons.empty())
                break;
            const Engine::Ref<Engine::Button> button = buttons[draw(buttons.size())];
            story += button->Name() + " ";
            for (int again = 0; again < 2 && button; ++again)
            {
                button->m_onClick.Raise();
                if (draw(2) == 0)
                    Step();
            }
        }
        for (int second = 0; Phones::Phone::IsAsking(); ++second) // Adverts come to their end, and questions to none.
        {
            if (second > 30)
                Engine::Input::Current().m_keys.push_back({.m_key = Engine::Key::Escape});
            m_clock->Advance(std::chrono::seconds(1));
            Step();
        }
        Pass(0.4F);
        for (const PrizeInstance& prize : TakeGained())
            expected.Add(prize);
        for (const int coins : TakeSpent())
            expected.m_coins -= coins;
        for (const SentEvent& event : TakeEvents("Equip"))
            expected.m_chestCount -= event.m_values.Get<std::string>("EquipmentType").starts_with("Chest") &&
                                     event.m_values.Get<std::string>("Action") == "Unequip";
        ASSERT_EQ(Ledger::Of(economy), expected) << "Seed " << GetParam() << ": " << story;
    }
    for (const char* button : {"OpenButton", "BuyButton", "CoinsButton"})
        EXPECT_TRUE(std::ranges::count(FixedSeeds, GetParam()) == 0 || story.find(button) != story.npos) << button;
}

INSTANTIATE_TEST_SUITE_P(
    Seeds, PressingTwiceTest, testing::Values(FixedSeeds[0], FixedSeeds[1], std::random_device()()));

} // namespace Game
