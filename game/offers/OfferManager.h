#pragma once

#include "engine/events/Event.h"
#include "game/offers/OfferInstance.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

#include <vector>

namespace Game
{

class IPopups;
class IRemoteConfig;
class IStoreCatalogue;
class SeasonConfig;

// What the store offers the player for a while: something in their first days, and something in each season. The offers
// are in the profile, and nowhere else.
class OfferManager : public Core::ISingletonInitialiser<IRemoteConfig>
{
public:
    // All have to outlive it.
    OfferManager(const SeasonConfig& seasons, const IStoreCatalogue& store, IPopups& popups)
        : m_seasons(seasons),
          m_store(store),
          m_popups(popups)
    {
    }

    // Gives offers, once the remote configuration has told the season, and whenever the player comes back.
    Engine::Task<bool> Initialise(IRemoteConfig& config) override;
    // Those that are due.
    void GiveOffers();
    // Drops those that have ended. For each visit to the main menu.
    void UpdateOffers();

    std::vector<OfferInstance> GetAllOffersOfType(OfferInstance::OfferType type) const;

    // Opens an offer that wants to be seen, one at a time. False when there is none, and for new players.
    bool TryAutomaticallyShowOffer();

    // An offer is over once it was bought.
    void OnPurchased(std::string_view productID);

    Engine::Event<>& OnOffersUpdated() { return m_onOffersUpdated; }

private:
    using Offers = std::vector<OfferInstance>;
    static void InsertFTO(Offers& offers);
    void GiveSeasonalOffer(Offers& offers) const;
    void SaveAllOffers(const Offers& offers);

    const SeasonConfig& m_seasons;
    const IStoreCatalogue& m_store;
    IPopups& m_popups;
    Engine::Event<> m_onOffersUpdated;
    Engine::Subscription<bool> m_returned;
};

} // namespace Game
