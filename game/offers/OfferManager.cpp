#include "game/offers/OfferManager.h"

#include "game/economy/EconomyServices.h"
#include "game/offers/IStoreCatalogue.h"
#include "game/profile/RIROSave.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "game/utils/ServerTime.h"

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

void OfferManager::Load()
{
    m_activeOffers = RIROSave::ActiveOffers.Get();
    if (!RIROSave::FirstTimeOfferReceived.Get())
        InsertFTO();
    GiveSeasonalOffer();
    UpdateOffers();
}

void OfferManager::InsertFTO()
{
    m_activeOffers.emplace_back(
        OfferType::FirstTimeOffer, "FirstTimeOffer", Utils::GetServerTime().AddTicks(7 * TicksPerDay),
        SecondsBetweenShows);
    RIROSave::FirstTimeOfferReceived.Set(true);
}

void OfferManager::GiveSeasonalOffer()
{
    const Season season = m_seasons.CurrentSeason();
    const std::string product = Engine::EnumToText(season);
    const bool isThere = std::ranges::any_of(
        m_activeOffers, [&product](const OfferInstance& offer)
        { return offer.Type() == OfferType::Seasonal && offer.StoreProductID() == product; });
    if (season != Season::None && !isThere)
        m_activeOffers.emplace_back(
            OfferType::Seasonal, product, Utils::ToServerTime(m_seasons.EndDate().AddTicks(TicksPerDay)),
            SecondsBetweenShows);
}

void OfferManager::UpdateOffers()
{
    const std::string season = Engine::EnumToText(m_seasons.CurrentSeason());
    std::erase_if(
        m_activeOffers,
        [&](const OfferInstance& offer)
        {
            const bool isOutOfSeason = offer.Type() == OfferType::Seasonal && offer.StoreProductID() != season;
            const bool isSold = m_store.IsLoaded() && !m_store.Sells(offer.StoreProductID());
            return offer.HasExpired() || isOutOfSeason || isSold;
        });
    SaveAllOffers();
}

void OfferManager::SaveAllOffers()
{
    RIROSave::ActiveOffers.Set(m_activeOffers);
    m_onOffersUpdated.Raise();
}

std::vector<OfferInstance> OfferManager::GetAllOffersOfType(OfferType type) const
{
    std::vector<OfferInstance> offers;
    std::ranges::copy_if(
        m_activeOffers, std::back_inserter(offers),
        [type](const OfferInstance& offer) { return offer.Type() == type; });
    return offers;
}

bool OfferManager::TryAutomaticallyShowOffer()
{
    const auto offer = std::ranges::find_if(
        m_activeOffers,
        [](const OfferInstance& active) { return !active.HasExpired() && active.ShouldAutomaticallyShow(); });
    if (RIROSave::TotalGamesPlayed.Get() < GamesBeforeOffers || offer == m_activeOffers.end())
        return false;
    offer->OnAutomaticallyShown();
    m_popups.Open(offer->Type() == OfferType::Seasonal ? "SeasonalOfferPopup" : "FTOPopup", *offer);
    SaveAllOffers();
    return true;
}

void OfferManager::OnPurchased(std::string_view productID)
{
    if (std::erase_if(
            m_activeOffers, [productID](const OfferInstance& offer) { return offer.StoreProductID() == productID; }) >
        0)
        SaveAllOffers();
}

} // namespace Game
