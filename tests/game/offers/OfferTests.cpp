#include "game/data/IRemoteConfig.h"
#include "game/economy/EconomyServices.h"
#include "game/offers/IStoreCatalogue.h"
#include "game/offers/OfferManager.h"
#include "game/profile/RIROSave.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "packages/core/application/Application.h"
#include "tests/game/profile/ProfileFixture.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

class OfferTest : public ProfileFixture, private IStoreCatalogue, private IPopups, protected IRemoteConfig
{
protected:
    bool IsLoaded() const override { return m_isLoaded; }
    bool Sells(std::string_view productID) const override { return m_products.contains(std::string(productID)); }
    bool IsOrdered(std::string_view productID) const override { return productID == m_ordered; }
    void Open(std::string trigger, Flow::UserData) override { m_opened.push_back(std::move(trigger)); }
    bool AreReady() const override { return true; }
    bool IsQuiet() const override { return true; }
    bool Enabled() const override { return false; }
    const Engine::Dictionary<std::string, std::string>* BalancingDataResource() const override { return nullptr; }

    std::vector<std::string> Products() const
    {
        std::vector<std::string> products;
        for (const OfferInstance& offer : RIROSave::ActiveOffers.Get())
            products.push_back(offer.StoreProductID());
        return products;
    }

    bool m_isLoaded = false;
    std::set<std::string> m_products = {"FirstTimeOffer", "Halloween"};
    std::string m_ordered;
    std::vector<std::string> m_opened;
    SeasonConfig m_seasons;
    OfferManager m_offers{m_seasons, *this, *this};
};

constexpr auto Day = std::chrono::hours(24);

} // namespace

TEST_F(OfferTest, ANewPlayerHasAnOfferForAWeek)
{
    m_offers.GiveOffers();
    RIROSave::TotalGamesPlayed.Set(4);
    EXPECT_FALSE(m_offers.TryAutomaticallyShowOffer());
    RIROSave::TotalGamesPlayed.Set(5);
    EXPECT_TRUE(m_offers.TryAutomaticallyShowOffer());
    m_offers.GiveOffers();
    EXPECT_FALSE(m_offers.TryAutomaticallyShowOffer());
    m_clock->Advance(3 * Day);
    m_ordered = "FirstTimeOffer";
    EXPECT_FALSE(m_offers.TryAutomaticallyShowOffer());
    m_ordered.clear(); // It was never paid.
    EXPECT_TRUE(m_offers.TryAutomaticallyShowOffer());
    EXPECT_THAT(m_opened, ElementsAre("FTOPopup", "FTOPopup"));

    m_clock->Advance(4 * Day - std::chrono::seconds(1));
    m_offers.UpdateOffers();
    EXPECT_THAT(Products(), ElementsAre("FirstTimeOffer"));
    m_clock->Advance(std::chrono::seconds(1));
    m_offers.UpdateOffers();
    m_offers.GiveOffers();
    EXPECT_THAT(Products(), IsEmpty());
}

TEST_F(OfferTest, EachSeasonHasItsOffer)
{
    const auto setSeason = [this](const std::string& season, const std::string& year) {
        m_seasons.ReadKeyValueConfig({{season, R"({"start": "01/01/)" + year + R"(", "end": "02/01/)" + year + "\"}"}});
    };
    setSeason("Halloween", "2024");
    m_offers.Initialise(*this).Forget();
    m_offers.GiveOffers();
    EXPECT_THAT(Products(), ElementsAre("FirstTimeOffer", "Halloween"));
    for (const int hoursFromUtc : {0, 1, 0}) // Clocks change in the season.
    {
        m_clock->SetLocalOffset(std::chrono::hours(hoursFromUtc));
        m_offers.GiveOffers();
        EXPECT_EQ(
            m_offers.GetAllOffersOfType(OfferInstance::OfferType::Seasonal).at(0).ExpiryTime(),
            Engine::DateTime::FromParts({2024, 1, 2, 24 - hoursFromUtc, 0, 0, 0}));
    }

    setSeason("Halloween", "2023"); // It has been called off.
    setSeason("Easter", "2024");
    Core::Application::ApplicationPaused().Raise(false); // The player comes back.
    EXPECT_THAT(Products(), ElementsAre("FirstTimeOffer", "Easter"));

    m_clock->Advance(2 * Day);
    m_offers.UpdateOffers();
    EXPECT_THAT(Products(), ElementsAre("FirstTimeOffer"));
}

TEST_F(OfferTest, WhatTheStoreDoesntSellIsNoOffer)
{
    m_products.clear();
    m_offers.GiveOffers(); // The store hasn't said yet.
    EXPECT_THAT(Products(), ElementsAre("FirstTimeOffer"));
    m_isLoaded = true;
    m_offers.UpdateOffers();
    EXPECT_THAT(Products(), IsEmpty());
}

TEST_F(OfferTest, ABoughtOfferIsOver)
{
    m_offers.GiveOffers();
    int updates = 0;
    m_offers.OnOffersUpdated().Add([&updates] { ++updates; });
    m_offers.OnPurchased("coins");
    EXPECT_EQ(updates, 0);
    m_offers.OnPurchased("FirstTimeOffer");
    EXPECT_EQ(updates, 1);
    EXPECT_THAT(Products(), IsEmpty());
}
