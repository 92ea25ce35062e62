#include "game/offers/OfferManager.h"

#include "game/economy/EconomyServices.h"
#include "game/offers/IStoreCatalogue.h"
#include "game/profile/RIROSave.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/utils/ServerTime.h"
#include "packages/core/application/Application.h"

namespace Game
{

using Engine::DateTime;
using OfferType = OfferInstance::OfferType;
using Season = SeasonConfig::Season;

namespace
{

constexpr std::int64_t TicksPerDay = 24 * 60 * 60 * DateTime::TicksPerSecond;
constexpr std::int32_t SecondsBetweenShows = 3 * 24 * 60 * 60;
constexpr int GamesBeforeOffers = 5;

} // namespace

Engine::Task<bool> OfferManager::Initialise(IRemoteConfig& /*config*/)
{
    GiveOffers();
    m_returned = {
        Core::Application::ApplicationPaused(), [this](bool isPaused)
        {
            if (!isPaused)
                GiveOffers();
        }};
    co_return true;
}

void OfferManager::GiveOffers()
{
    Offers offers = RIROSave::ActiveOffers.Get();
    if (!RIROSave::FirstTimeOfferReceived.Get())
        InsertFTO(offers);
    GiveSeasonalOffer(offers);
    RIROSave::ActiveOffers.Set(offers);
    UpdateOffers();
}

void OfferManager::InsertFTO(Offers& offers)
{
    offers.emplace_back(
        OfferType::FirstTimeOffer, "FirstTimeOffer", Utils::GetServerTime().AddTicks(7 * TicksPerDay),
        SecondsBetweenShows);
    RIROSave::FirstTimeOfferReceived.Set(true);
}

void OfferManager::GiveSeasonalOffer(Offers& offers) const
{
    const Season season = m_seasons.CurrentSeason();
    if (season == Season::None)
        return;
    const std::string product = Engine::EnumToText(season);
    const DateTime end = Utils::ToServerTime(m_seasons.EndDate().AddTicks(TicksPerDay));
    const auto offer = std::ranges::find_if(
        offers, [&product](const OfferInstance& other)
        { return other.Type() == OfferType::Seasonal && other.StoreProductID() == product; });
    if (offer == offers.end())
        offers.emplace_back(OfferType::Seasonal, product, end, SecondsBetweenShows);
    else
        offer->SetExpiryTime(end); // The player's clock may have gone to winter time since.
}

void OfferManager::UpdateOffers()
{
    const std::string season = Engine::EnumToText(m_seasons.CurrentSeason());
    Offers offers = RIROSave::ActiveOffers.Get();
    std::erase_if(
        offers,
        [&](const OfferInstance& offer)
        {
            const bool isOutOfSeason = offer.Type() == OfferType::Seasonal && offer.StoreProductID() != season;
            const bool isSold = m_store.IsLoaded() && !m_store.Sells(offer.StoreProductID());
            return offer.HasExpired() || isOutOfSeason || isSold;
        });
    SaveAllOffers(offers);
}

void OfferManager::SaveAllOffers(const Offers& offers)
{
    RIROSave::ActiveOffers.Set(offers);
    m_onOffersUpdated.Raise();
}

std::vector<OfferInstance> OfferManager::GetAllOffersOfType(OfferType type) const
{
    Offers offers = RIROSave::ActiveOffers.Get();
    std::erase_if(offers, [type](const OfferInstance& offer) { return offer.Type() != type; });
    return offers;
}

bool OfferManager::TryAutomaticallyShowOffer()
{
    Offers offers = RIROSave::ActiveOffers.Get();
    const auto offer = std::ranges::find_if(
        offers,
        [this](const OfferInstance& active) {
            return !active.HasExpired() && active.ShouldAutomaticallyShow() &&
                   !m_store.IsOrdered(active.StoreProductID());
        });
    if (RIROSave::TotalGamesPlayed.Get() < GamesBeforeOffers || offer == offers.end())
        return false;
    offer->OnAutomaticallyShown();
    SaveAllOffers(offers);
    m_popups.Open(offer->Type() == OfferType::Seasonal ? "SeasonalOfferPopup" : "FTOPopup", *offer);
    return true;
}

void OfferManager::OnPurchased(std::string_view productID)
{
    Offers offers = RIROSave::ActiveOffers.Get();
    if (std::erase_if(offers, [productID](const OfferInstance& offer) { return offer.StoreProductID() == productID; }) >
        0)
        SaveAllOffers(offers);
}

} // namespace Game
