#pragma once

#include "engine/events/Event.h"
#include "game/offers/OfferInstance.h"

#include <vector>

namespace Game
{

class IPopups;
class IStoreCatalogue;
class SeasonConfig;

// What the store offers the player for a while: something in their first days, and something in each season. Every
// change is saved at once.
class OfferManager
{
public:
    // All have to outlive it.
    OfferManager(const SeasonConfig& seasons, const IStoreCatalogue& store, IPopups& popups)
        : m_seasons(seasons),
          m_store(store),
          m_popups(popups)
    {
    }

    // Once the season is known: makes the offers that are due. Another save counts from here on too.
    void Load();
    // Drops those that have ended. For each visit to the main menu.
    void UpdateOffers();

    std::vector<OfferInstance> GetAllOffersOfType(OfferInstance::OfferType type) const;

    // Opens an offer that wants to be seen, one at a time. False when there is none, and for new players.
    bool TryAutomaticallyShowOffer();

    // An offer is over once it was bought.
    void OnPurchased(std::string_view productID);

    Engine::Event<>& OnOffersUpdated() { return m_onOffersUpdated; }

private:
    void InsertFTO();
    void GiveSeasonalOffer();
    void SaveAllOffers();

    const SeasonConfig& m_seasons;
    const IStoreCatalogue& m_store;
    IPopups& m_popups;
    std::vector<OfferInstance> m_activeOffers;
    Engine::Event<> m_onOffersUpdated;
};

} // namespace Game
