#include "game/customization/CustomizationUtils.h"
#include "game/economy/Economy.h"
#include "game/interface/widgets/GainFlows.h"
#include "game/player/NUFManager.h"
#include "game/screens/store/offers/OfferContent.h"
#include "packages/script/Player.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

using PurchaseState = PurchaseMessageContext::PurchaseState;

} // namespace

class StoreScreensTest : public ScreensTest
{
protected:
    StoreScreensTest() { Pass(1); } // The catalogue and its prices come.

    RIROIAPManager& Store() { return Flow().Game().m_live.m_store; }
    std::int64_t Coins() const { return Flow().Game().m_economy.m_currency.Coins(); }
    // Paid at a till, say. The game hears of it when the player is back.
    void SettleOrder(const char* order)
    {
        m_phone.m_purchases.Place(order, "", Phones::OrderState::Pending);
        m_phone.m_purchases.SettlePending(true);
        m_game.Application().Pause(true);
        m_game.Application().Pause(false);
    }
    void PressOnPhone(const char* button)
    {
        const Engine::Task<> pressing = Script::Play(Script::Read(std::string("press ") + button), {});
        for (int frame = 0; frame < 600 && !pressing.IsComplete(); ++frame)
            Step();
        pressing.Result();
    }
};

TEST_F(StoreScreensTest, CoinsOfAPackFlyAndThePopupClosesOnlyItself)
{
    Fire("Store");
    const std::int64_t before = Coins();
    Press("CoinPack2");
    PressOnPhone("PhoneBuy");
    WaitFor("PurchaseMessagePopup");
    Press("OkButton");
    WaitFor("CoinPackConfirmationPopup");
    EXPECT_EQ(Coins(), before + 5500);
    EXPECT_TRUE(std::ranges::any_of(
        Engine::FindObjects<CoinGainFlow>(), [](const CoinGainFlow* coins) { return !coins->HasCompleted(); }));

    const Engine::Task<> showing = ShowPurchaseMessage(m_screens, PurchaseState::GeneralSuccess);
    Pass(15); // Its time runs out below another popup, which stays.
    EXPECT_EQ(Active(), "PurchaseMessagePopup");
    Press("OkButton");
    WaitFor("Store");
}

TEST_F(StoreScreensTest, OnlyTheButtonGoesOnWithAPurchase)
{
    const struct
    {
        const char* m_way;
        const char* m_product;
        const char* m_title;
        const char* m_price;
    } cases[] = {
        {"ContinueButton", "Halloween", "offer.bundle.halloween.title", "$4.99"},
        {"CloseButton", "coin_pack_1", "store.coin_pack", "$1.99"},
        {"Back", "Halloween", "offer.bundle.halloween.title", "$4.99"}};
    for (const auto& [way, product, title, price] : cases)
    {
        SCOPED_TRACE(way);
        const Engine::Task<bool> asking = AskForPurchase(m_screens, *Store().GetProduct(product));
        WaitFor("PurchaseConfirmationPopup");
        EXPECT_EQ(Find<UI::LocaliseSmartText>("Title")->Key(), title);
        EXPECT_EQ(Find<UI::SmartText>("Price")->GetText(), price);
        if (std::string_view(way) == "Back")
            Fire("Back");
        else
            Press(way);
        WaitFor("MainMenu");
        Pass(0.1F);
        ASSERT_TRUE(asking.IsComplete());
        EXPECT_EQ(asking.Result(), std::string_view(way) == "ContinueButton");
    }
}

TEST_F(StoreScreensTest, EachOutcomeHasItsMessage)
{
    constexpr std::pair<PurchaseState, const char*> Messages[] = {
        {PurchaseState::GeneralSuccess, "purchase.success"},      {PurchaseState::GeneralFailure, "purchase.failure"},
        {PurchaseState::CoinFailure, "store.insufficient_funds"}, {PurchaseState::RestoreSuccess, "purchase.restored"},
        {PurchaseState::PreRegisterGift, "purchase.gift"},        {PurchaseState::PaymentPending, "store.pending"}};
    for (const auto& [state, title] : Messages)
    {
        const Engine::Task<> showing = ShowPurchaseMessage(m_screens, state);
        WaitFor("PurchaseMessagePopup");
        EXPECT_EQ(Find<UI::LocaliseSmartText>("Title")->Key(), title);
        Press("OkButton");
        WaitFor("MainMenu");
        Pass(0.1F);
        EXPECT_TRUE(showing.IsComplete());
    }
}

TEST_F(StoreScreensTest, WhatWasPaidElsewhereComesAtTheNextQuietMoment)
{
    const struct
    {
        const char* m_order;
        int m_coins;
    } cases[] = {{"riro.preregistration", 500}, {"riro.season.halloween", 3000}}; // Whose season is over.
    for (const auto& [order, coins] : cases)
    {
        SCOPED_TRACE(order);
        const std::int64_t before = Coins();
        Fire("Settings");
        SettleOrder(order);
        Pass(2);
        EXPECT_EQ(Active(), "Settings");
        EXPECT_EQ(Coins(), before);
        m_phone.m_answers[Phones::Question::ShopPurchases].m_manner = Phones::Answers::Manner::Fails;
        Fire("Back");
        Pass(10);
        EXPECT_EQ(Coins(), before);
        m_phone.m_answers[Phones::Question::ShopPurchases].m_manner = Phones::Answers::Manner::Works;
        WaitFor("PurchaseMessagePopup");
        EXPECT_EQ(Coins(), before + coins);
        Press("OkButton");
        WaitFor("CustomizationUnlockedPopup");
        Fire("Back");
        Pass(2);
        EXPECT_EQ(Active(), "MainMenu");
        EXPECT_EQ(Coins(), before + coins);
    }
}

// New players get to know the first menu with the coins that they need there.
TEST_F(StoreScreensTest, GiftsWaitUntilNewPlayersHaveSeenTheFirstMenu)
{
    const std::int64_t before = Coins();
    NUFManager::Instance()->SetNUFPart(NUFManager::FIRST_GAME);
    SettleOrder("riro.preregistration");
    for (const int part : {NUFManager::FIRST_GAME, NUFManager::FIRST_MENU})
    {
        NUFManager::Instance()->SetNUFPart(part);
        Pass(3);
        EXPECT_EQ(Coins(), before);
    }
    NUFManager::Instance()->SetNUFPart(NUFManager::SECOND_MENU);
    WaitFor("PurchaseMessagePopup");
    EXPECT_EQ(Coins(), before + 500);
}

// It would go with the match's screens.
TEST_F(StoreScreensTest, ThanksDoNotOpenBehindTheAdvertAfterAMatch)
{
    Press("PlayButton");
    WaitFor("PlayerHittingBall");
    SettleOrder("riro.season.halloween");
    Press("LeaveButton");
    Press("MessageButton2");
    Pass(1);
    EXPECT_TRUE(Phones::Phone::IsAsking()) << "there is no advert";
    WaitFor("PurchaseMessagePopup");
    EXPECT_EQ(Flow().ActiveState()->Parent()->Name(), "MainMenu");
}

TEST_F(StoreScreensTest, AnOfferThatOpenedByItselfDoesNotComeAgainOnceBought)
{
    m_screens.Open("FTOPopup", OfferInstance(OfferInstance::OfferType::FirstTimeOffer, "FirstTimeOffer", {}, 0));
    WaitFor("FTOPopup");
    Press("BuyButton");
    PressOnPhone("PhoneBuy");
    WaitFor("PurchaseMessagePopup");
    Press("OkButton");
    for (const char* popup : {"RewardPopup", "CustomizationUnlockedPopup"})
    {
        WaitFor(popup);
        Fire("Back");
    }
    Pass(2);
    EXPECT_EQ(Active(), "MainMenu");
}

TEST_F(StoreScreensTest, OffersMarkWhatThePlayerHas)
{
    const auto marks = []
    {
        return std::ranges::count_if(
            Engine::FindObjects<Engine::UIImage>(),
            [](const Engine::UIImage* mark) { return mark->Name() == "Owned"; });
    };
    Fire("SeasonalOfferPopup");
    EXPECT_EQ(marks(), 0);
    Fire("Back");
    CustomizationUtils::UnlockCustomization({CustomizationType::Balls, 73});
    Fire("SeasonalOfferPopup");
    EXPECT_EQ(marks(), 1);
}

TEST_F(StoreScreensTest, ASeasonsOfferShowsCoinsAndThreeItemsInTheStoreToo)
{
    Flow().Game().m_seasons.CheatSetSeason(SeasonConfig::Season::Halloween);
    Flow().Game().m_offers->GiveOffers();
    Fire("Store");
    EXPECT_EQ(Script::LookFor("SeasonalOffer/Offer/OfferButton/Contents/Item4", false).m_obstacle, "");
}

class NoShopTest : public ScreensTest
{
protected:
    NoShopTest() : ScreensTest(Phones::Question::ShopSupport) {}
};

TEST_F(NoShopTest, NoTextWaitsForItsNumber)
{
    Fire("Store");
    EXPECT_FALSE(CanPress("CoinPack2"));
    for (const UI::SmartText* text : Engine::FindObjects<UI::SmartText>())
        EXPECT_EQ(text->GetText().find("{0"), std::string::npos) << text->GetText();
}

TEST(Offers, ALineForEachThingThatTheyBring)
{
    RewardDefinition reward;
    reward.m_prizes = {{PrizeType::SoftCurrency, -1, -1, 80, 100, 1}, {PrizeType::Customisation, 0, 10, 1, 1, 1},
                       {PrizeType::Duplicate, 2, 2, 2, 3, 1},         {PrizeType::SoftCurrency, -1, -1, 50, 50, 1},
                       {PrizeType::Customisation, 1, 3, 1, 1, 1},     {PrizeType::Duplicate, 3, 3, 1, 1, 1},
                       {PrizeType::Duplicate, 1, 4, 9, 9, 1}};
    const std::vector<OfferContent> contents{
        {PrizeType::SoftCurrency, -1, -1, 150},
        {PrizeType::Customisation, 0, 10, 1},
        {PrizeType::Duplicate, 2, 2, 13},
        {PrizeType::Customisation, 1, 3, 1}};
    EXPECT_EQ(OfferContent::CreateAllOfferContents(reward), contents);
    const OfferSummary summary(reward);
    EXPECT_EQ(summary.m_coins, 130);
    EXPECT_EQ(summary.m_items, 2);
    EXPECT_EQ(summary.m_rare, 2);
    EXPECT_EQ(summary.m_epic, 1);
}

} // namespace Game
