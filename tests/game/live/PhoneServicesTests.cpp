#include "game/economy/Economy.h"
#include "game/offers/OfferManager.h"
#include "tests/game/live/LiveTest.h"

namespace Game
{

// What the back-end lists is sold for what the phone asks.
TEST_F(LiveTest, TheGameSellsWhatTheBackEndLists)
{
    Start();
    EXPECT_TRUE(DoInGame([this] { return Live().m_catalogue.Sells("FirstTimeOffer"); }));
    EXPECT_EQ(DoInGame([this] { return Live().m_store.GetProduct("coin_pack_1")->GetPrice(); }), "$1.99");

    const CurrencyManager& currency = m_game.Managers().m_economy.m_currency;
    const std::int64_t coins = DoInGame([&] { return currency.Coins(); });
    const Engine::Task<> buying = DoInGame([this] { return Live().m_store.PurchaseProduct("FirstTimeOffer"); });
    Do("press PhoneBuy");
    Await(buying);
    DoInGame(
        [&]
        {
            EXPECT_EQ(currency.Coins(), coins + 2500);
            const OfferManager& offers = *m_game.Managers().m_offers;
            EXPECT_TRUE(offers.GetAllOffersOfType(OfferInstance::OfferType::FirstTimeOffer).empty());
        });
}

} // namespace Game
